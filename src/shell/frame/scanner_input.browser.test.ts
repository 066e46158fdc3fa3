/*
 * Types codes into the page key by key and counts what arrives at two global entry points, one for
 * the till and one for the scanner test. Timers are faked: the keys of a scan come without a
 * pause, and silence is made by moving the clock on. Every test gets the same three products,
 * whose codes are chosen to be long, short, or the beginning of another.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { mountPage, press } from '../../../test/support/page.js'
import { product, testShop } from '../../../test/support/shop.js'
import { StartStages } from '../../store/state/loading/start_stages.js'
import { pos } from '../../store/state/pos.js'
import { closeModal, openModal } from '../dialogs/overlays.js'
import { byId } from '../page_elements.js'

/**
 * The second code starts with 1, so the first isn't the beginning of it and may be taken without
 * waiting for more digits.
 */
const KOPI = product('Kopi', { barcode: '8992775210115', barcodeDus: '18992775210112' })
const SHORT = product('Es', { barcode: '777' })
/**
 * Ambiguous when typed by hand: a whole barcode, and also the first four digits of 8992775210115.
 */
const BEGINNING = product('Teh', { barcode: '8992' })

const processScannedBarcode = vi.fn()
const handleScannerTestResult = vi.fn()
let search: HTMLInputElement

beforeEach(async () => {
  await testShop({ products: [KOPI, SHORT, BEGINNING] })
  mountPage()
  vi.useFakeTimers()
  vi.stubGlobal('processScannedBarcode', processScannedBarcode.mockClear())
  vi.stubGlobal('handleScannerTestResult', handleScannerTestResult.mockClear())
  search = byId('pos-barcode-search', HTMLInputElement)
  // Forgets the keys of the test before.
  pressOn('Enter', document.body)
  // Whatever that Enter has set off doesn't count for the test.
  vi.clearAllMocks()
})

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/**
 * Well past the 130 and 180 ms of silence that end a code.
 */
const fallQuiet = () => vi.advanceTimersByTime(1_000)

function pressOn(key: string, target: HTMLElement): KeyboardEvent {
  // The body doesn't take the focus from a field, so the field has to give it up first.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  target.focus()
  return press(key)
}

function write(text: string, target: HTMLInputElement): void {
  target.value += text
  target.dispatchEvent(new Event('input', { bubbles: true }))
}

/** Types as fast as a scanner: the clock stands still. */
function scan(code: string, target: HTMLElement = document.body): void {
  for (const key of code) {
    // The key comes before the text, as in a browser: whoever reads the field's input compares it
    // with the keys heard so far.
    pressOn(key, target)
    if (target instanceof HTMLInputElement) write(key, target)
  }
}

describe('one scan counts once', () => {
  test('without a field, and its Enter presses no button', () => {
    const button = byId('btn-open-vel-drawer')
    scan(KOPI.barcode, button)
    expect(pressOn('Enter', button).defaultPrevented).toBe(true)
    fallQuiet()
    expect(processScannedBarcode.mock.calls).toEqual([[KOPI.barcode]])
  })

  test('in the search field, whose own Enter takes it first', () => {
    scan(KOPI.barcode, search)
    pressOn('Enter', search)
    // The wait that the last digit began must now find nothing left to take.
    fallQuiet()
    expect(processScannedBarcode.mock.calls).toEqual([[KOPI.barcode]])
  })

  test.each([
    ['without a field', () => document.body],
    ['in the search field', () => search],
  ])('%s, from a scanner that sends no Enter', (_where, target) => {
    scan(KOPI.barcode, target())
    expect(processScannedBarcode).not.toHaveBeenCalled()
    fallQuiet()
    // An Enter that comes after the silence must not enter the code a second time.
    pressOn('Enter', target())
    expect(processScannedBarcode.mock.calls).toEqual([[KOPI.barcode]])
  })

  test('behind a search that was left in the field', () => {
    // The scan makes this kop8992775210115, which is no product's code; only the scanned part may
    // be entered.
    search.value = 'kop'
    scan(KOPI.barcode, search)
    pressOn('Enter', search)
    expect(processScannedBarcode.mock.calls).toEqual([[KOPI.barcode]])
  })
})

// The numbers are the calls right after typing and after the silence. 777 has fewer than the four
// characters that are taken at once, so it goes from 0 to 1. 8992 stays at 0, because a longer
// code may still follow.
test.each([
  ['a product id in other letters', KOPI.id.toLowerCase(), 1, 1],
  ['a short code, once the field is quiet', '777', 0, 1],
  ['a code that a longer one begins with', '8992', 0, 0],
  ['a name', 'kopi', 0, 0],
])('typed into the search: %s', (_what, text, atOnce, inTheEnd) => {
  write(text, search)
  expect(processScannedBarcode).toHaveBeenCalledTimes(atOnce)
  fallQuiet()
  expect(processScannedBarcode).toHaveBeenCalledTimes(inTheEnd)
})

test('nothing is entered by itself when the setting is off', () => {
  pos.settings.scannerAutoEnter = false
  scan(KOPI.barcode)
  scan(KOPI.barcode, search)
  fallQuiet()
  expect(processScannedBarcode).not.toHaveBeenCalled()
})

test('keys typed into another field belong to it', () => {
  openModal('vel-modal-cashdrop')
  const notes = byId('vel-cashdrop-notes')
  // An amount that is long enough to look like a code, but stands in a field that isn't the
  // scanner's.
  scan('50000', notes)
  expect(pressOn('Enter', notes).defaultPrevented).toBe(false)
  closeModal('vel-modal-cashdrop')
  fallQuiet()
  expect(processScannedBarcode).not.toHaveBeenCalled()
})

test('scans just after the start wait for the whole catalogue, and keep their order', async () => {
  const { products } = pos
  // The state of a till whose products are still on their way: an empty list, and stages of which
  // none has ended.
  Object.assign(pos, { products: [], loaded: new StartStages() })
  scan(SHORT.barcode)
  pressOn('Enter', document.body)
  // The first scan ended by Enter, this one by silence in a field; both must wait in the same
  // line.
  scan(KOPI.barcode, search)
  fallQuiet()
  expect(processScannedBarcode).not.toHaveBeenCalled()
  // Filled before the stage ends, since the waiting scans are looked up as soon as it does.
  pos.products = products
  pos.loaded.end('all')
  await pos.loaded.all
  expect(processScannedBarcode.mock.calls).toEqual([[SHORT.barcode], [KOPI.barcode]])
})

describe('below an overlay', () => {
  // The number is how many scans get through: none while paying, one over a receipt or the camera.
  test.each([
    ['modal-checkout', 0],
    ['modal-receipt', 1],
    ['modal-pos-camera-scanner', 1],
  ])('%s', (overlay, sales) => {
    openModal(overlay)
    scan(KOPI.barcode)
    pressOn('Enter', document.body)
    expect(processScannedBarcode).toHaveBeenCalledTimes(sales)
  })

  test('the scanner test gets the code, with the speed of a scanner and without one for fingers', () => {
    openModal('modal-scanner-test')
    const input = byId('scanner-test-input', HTMLInputElement)
    scan(KOPI.barcode, input)
    pressOn('Enter', input)
    // Sends text without keys, so there is no speed to measure and 0 is reported.
    write('12345', input)
    pressOn('Enter', input)
    fallQuiet()
    expect(handleScannerTestResult.mock.calls).toEqual([
      [KOPI.barcode, expect.any(Number)],
      ['12345', 0],
    ])
    expect(processScannedBarcode).not.toHaveBeenCalled()
  })
})
