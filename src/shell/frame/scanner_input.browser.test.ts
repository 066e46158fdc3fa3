import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { enterCode } from '../scanner_buffer.js'
import { ScannerInput } from './scanner_input.js'

const KOPI = { id: 'PRD-Kopi', barcode: '8992775210115', wholesaleBarcode: '', barcodeDus: '18992775210112' }
const SHORT = { id: 'PRD-Es', barcode: '899', wholesaleBarcode: '' }

const processScannedBarcode = vi.fn()
const handleScannerTestResult = vi.fn()
const settings = { scannerAutoEnter: true }
let scanner: ScannerInput
let search: HTMLInputElement

const readKey = (event: KeyboardEvent) => scanner.readKey(event)

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  settings.scannerAutoEnter = true
  vi.stubGlobal('pos', { settings, products: [KOPI, SHORT] })
  vi.stubGlobal('processScannedBarcode', processScannedBarcode)
  vi.stubGlobal('handleScannerTestResult', handleScannerTestResult)
  document.body.innerHTML = `
    <section id="tab-pos"><input id="pos-barcode-search"><input id="cash"><button>Bayar</button></section>
    <div id="modal-scanner-test" class="fixed inset-0 hidden"><input id="scanner-test-input"></div>
    <div id="modal-pos-camera-scanner" class="fixed inset-0 hidden"></div>
    <div id="modal-receipt" class="fixed inset-0 hidden"></div>`
  search = field('pos-barcode-search')
  scanner = new ScannerInput()
  scanner.listenToSearch()
  scanner.listenToTest()
  window.addEventListener('keydown', readKey)
})

afterEach(() => {
  window.removeEventListener('keydown', readKey)
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const field = (id: string) => document.getElementById(id) as HTMLInputElement

function press(key: string, target: HTMLElement): KeyboardEvent {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
  target.dispatchEvent(event)
  return event
}

function write(text: string, target: HTMLInputElement): void {
  target.value += text
  target.dispatchEvent(new Event('input', { bubbles: true }))
}

/** As fast as a scanner. */
function scan(code: string, target: HTMLElement = document.body): void {
  for (const key of code) {
    press(key, target)
    if (target instanceof HTMLInputElement) write(key, target)
  }
}

describe('one scan counts once', () => {
  test('without a field, and its Enter presses no button', () => {
    const button = document.querySelector('button') as HTMLButtonElement
    scan(KOPI.barcode, button)
    expect(press('Enter', button).defaultPrevented).toBe(true)
    vi.runAllTimers()
    expect(processScannedBarcode.mock.calls).toEqual([[KOPI.barcode]])
  })

  test('in the search field, whose own Enter takes it first', () => {
    search.addEventListener('keydown', ({ key }) => {
      if (key !== 'Enter') return
      enterCode(search.value)
      search.value = ''
      search.blur()
    })
    scan(KOPI.barcode, search)
    press('Enter', search)
    vi.runAllTimers()
    expect(processScannedBarcode.mock.calls).toEqual([[KOPI.barcode]])
  })

  test.each([
    ['without a field', () => document.body],
    ['in the search field', () => search],
  ])('%s, from a scanner that sends no Enter', (_where, target) => {
    scan(KOPI.barcode, target())
    expect(processScannedBarcode).not.toHaveBeenCalled()
    vi.runAllTimers()
    press('Enter', target())
    expect(processScannedBarcode.mock.calls).toEqual([[KOPI.barcode]])
  })

  test('behind a search that was left in the field', () => {
    search.value = 'kop'
    scan(KOPI.barcode, search)
    press('Enter', search)
    expect(processScannedBarcode.mock.calls).toEqual([[KOPI.barcode]])
  })
})

test.each([
  ['a product id in other letters', 'prd-kopi', 1, 1],
  ['a short code, once the field is quiet', '899', 0, 1],
  ['a name', 'kopi', 0, 0],
])('typed into the search: %s', (_what, text, atOnce, inTheEnd) => {
  write(text, search)
  expect(processScannedBarcode).toHaveBeenCalledTimes(atOnce)
  vi.runAllTimers()
  expect(processScannedBarcode).toHaveBeenCalledTimes(inTheEnd)
})

test('nothing is entered by itself when the setting is off', () => {
  settings.scannerAutoEnter = false
  scan(KOPI.barcode)
  scan(KOPI.barcode, search)
  vi.runAllTimers()
  expect(processScannedBarcode).not.toHaveBeenCalled()
})

test('keys typed into another field belong to it', () => {
  scan('50000', field('cash'))
  expect(press('Enter', field('cash')).defaultPrevented).toBe(false)
  vi.runAllTimers()
  expect(processScannedBarcode).not.toHaveBeenCalled()
})

describe('below an overlay', () => {
  test.each([
    ['modal-receipt', 0],
    ['modal-pos-camera-scanner', 1],
  ])('%s', (overlay, sales) => {
    field(overlay).classList.remove('hidden')
    scan(KOPI.barcode)
    press('Enter', document.body)
    expect(processScannedBarcode).toHaveBeenCalledTimes(sales)
  })

  test('the scanner test gets the code, with the speed of a scanner and without one for fingers', () => {
    field('modal-scanner-test').classList.remove('hidden')
    const input = field('scanner-test-input')
    scan(KOPI.barcode, input)
    press('Enter', input)
    write('12345', input)
    press('Enter', input)
    vi.runAllTimers()
    expect(handleScannerTestResult.mock.calls).toEqual([
      [KOPI.barcode, expect.any(Number)],
      ['12345', 0],
    ])
    expect(processScannedBarcode).not.toHaveBeenCalled()
  })
})
