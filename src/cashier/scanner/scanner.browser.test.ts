/*
 * Drives the camera scanner and the scanner test dialog in a real page, with getUserMedia mocked
 * to hand out streams of a canvas. Granted streams are collected, so that a test can count the
 * cameras still running after the sheet is gone. No picture is decoded: the tests pass codes to
 * the scanner themselves. Shop, page and the scanner's memory are set up anew before each test.
 */
import { beforeEach, describe, expect, type MockInstance, test, vi } from 'vitest'
import {
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { cartLines, scan } from '../../../test/support/selling.js'
import { gula, kopi, mie, testShop } from '../../../test/support/shop.js'
import { lookup } from '../../globals.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import { scannerModalWidget as scanner } from './scanner_widget.js'

const SHEET = 'modal-pos-camera-scanner'

let streams: MediaStream[]
let askForCamera: MockInstance<MediaDevices['getUserMedia']>

/**
 * A stream stays active until all its tracks have ended, so this falls only when a camera is
 * really stopped.
 */
const liveCameras = () => streams.filter(({ active }) => active).length

function grantCamera(): MediaStream {
  const canvas = document.createElement('canvas')
  // Some browsers refuse to capture a canvas that has no context yet.
  canvas.getContext('2d')
  streams.push(canvas.captureStream())
  // The fallback is there for the type: after the push there is a last stream.
  return streams.at(-1) ?? new MediaStream()
}

async function openCamera(): Promise<void> {
  click('btn-pos-camera-scan')
  // The camera starts asynchronously. Without this wait a test could go on before scanning has
  // begun.
  await expect.poll(() => lookup('posScannerIsScanning')).toBe(true)
}

beforeEach(async () => {
  await testShop({ products: [kopi, gula, mie] })
  mountPage()
  streams = []
  // The tests share one scanner. A code left from the test before could count as a repeat, and a
  // switched camera would stay switched.
  Object.assign(scanner, { lastScannedCode: null, facingMode: 'environment' })
  askForCamera = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => grantCamera())
})

describe('selling by camera', () => {
  test('a code in view counts once a second, another at once; the sheet shows the cart', async () => {
    await openCamera()
    // The code counts at 5.000 and again at 6.200. The readings at 5.400 and 5.999 fall within the
    // second and don't prolong it, or 6.200 would be refused too.
    for (const at of [5_000, 5_400, 5_999, 6_200]) scanner.handleScannedCode(kopi.barcode, at)
    scanner.handleScannedCode(mie.barcode, 6_210)
    // The stepper works on the last code, Mie C. Minus leaves its single piece in place and plus
    // makes it two, which gives 4 pieces with the two of Kopi A.
    click(`#${SHEET} [data-delta="-1"]`)
    click(`#${SHEET} [data-delta="1"]`)
    expect(cartLines()).toEqual(['2 Kopi A', '2 Mie C'])
    expect([textOf('pos-last-scanned-name'), textOf('pos-scanner-pay-btn')]).toEqual([
      'Mie C',
      'Bayar [F12] Rp 17.000 (4 pcs)',
    ])
  })

  test('the stepper stops at the stock', async () => {
    await openCamera()
    scanner.handleScannedCode(gula.barcode)
    click(`#${SHEET} [data-delta="1"]`)
    expect([toastText(), cartLines()]).toEqual(['⚠️ Stok "Gula B" maksimal 1 pcs!', ['1 Gula B']])
  })

  test('a refusal is what stays on the screen', async () => {
    await openCamera()
    scanner.onScanSuccess('404')
    expect([toastText(), isVisible('pos-scan-feedback')]).toEqual([
      '⚠️ Barcode 404 tidak terdaftar di database produk!',
      false,
    ])
  })

  test('with multi-scan off, a read code closes the sheet and a typed one does not', async () => {
    await openCamera()
    click('chk-pos-multi-scan')
    fill('pos-manual-barcode-input', mie.barcode)
    press('Enter')
    expect(isVisible(SHEET)).toBe(true)
    scanner.onScanSuccess(kopi.barcode)
    // Checked without polling, so the camera has to be off as soon as the accepted code is
    // handled.
    expect([cartLines(), isVisible(SHEET), liveCameras()]).toEqual([['1 Mie C', '1 Kopi A'], false, 0])
  })
})

test('for another dialog it reads one code, and is the till’s own again afterwards', async () => {
  const receive = vi.fn()
  openModal('vel-modal-lpb')
  scanner.open(receive, 'Scan Barcode LPB (Faktur Masuk)')
  expect([textOf(`#${SHEET} h2`), textOf('pos-scanner-cart-bar')]).toEqual([
    'Scan Barcode LPB (Faktur Masuk) VEL',
    'Tutup Pemindai',
  ])
  scanner.onScanSuccess(kopi.barcode)
  expect([receive.mock.calls, toastText()]).toEqual([[[kopi.barcode]], 'Barcode terdeteksi: 899001'])
  // The code went to the receiver and not into the cart. With the callback cleared, the next
  // opening sells again.
  expect([cartLines(), isVisible(SHEET), scanner.customScanCallback]).toEqual([[], false, null])
  expect(element('pos-camera-mode-badge').textContent).toBe('POS')
})

describe('the camera goes off', () => {
  // One case merely sets the class that hides the sheet, so the scanner has to notice the hiding
  // itself and can't rely on its own close.
  test.each([
    ['with "Batal"', () => click('pos-scanner-close-btn')],
    ['with Escape', () => press('Escape')],
    ['with a click beside the sheet', () => element(SHEET).click()],
    ['when the sheet is hidden by any other hand', () => element(SHEET).classList.add('hidden')],
    ['under the checkout', () => openModal('modal-checkout')],
  ])('%s', async (_, leave) => {
    await openCamera()
    leave()
    await expect.poll(liveCameras).toBe(0)
    expect([isVisible(SHEET), scanner.isOpen]).toEqual([false, false])
  })

  test('when it is granted after the sheet has closed', async () => {
    let grant = () => {}
    // The request stays pending until grant is called, like a permission prompt that nobody has
    // answered yet.
    askForCamera.mockReturnValue(
      new Promise((resolve) => {
        grant = () => resolve(grantCamera())
      }),
    )
    click('btn-pos-camera-scan')
    // Escape must come after the camera was asked for, or there would be no late grant to test.
    await expect.poll(() => askForCamera.mock.calls.length).toBe(1)
    press('Escape')
    grant()
    // grant has just created a live stream, so the count starts at 1 and falls only when the
    // unwanted camera is stopped.
    await expect.poll(liveCameras).toBe(0)
    expect(scanner.isScanning).toBe(false)
  })

  test('for good when the sheet closes during a switch', async () => {
    await openCamera()
    // Not awaited yet, so that Escape falls into the middle of the switch. The single stream at
    // the end shows that no second camera was started.
    const switching = scanner.switchCamera()
    press('Escape')
    await switching
    expect([streams.length, liveCameras()]).toEqual([1, 0])
  })
})

test('a switch to a camera that the device lacks returns to the one it has', async () => {
  await openCamera()
  askForCamera.mockImplementation(async (wish) => {
    // Any wish that doesn't name the rear camera fails, as on a device that has no other.
    if (JSON.stringify(wish).includes('environment')) return grantCamera()
    throw new DOMException('', 'OverconstrainedError')
  })
  expect([await scanner.switchCamera(), liveCameras()]).toEqual(['environment', 1])
  // The track of a canvas has no torch, which stands for a camera without a lamp.
  expect([await scanner.toggleTorch(), toastText()]).toEqual([
    false,
    'Fitur lampu senter tidak didukung oleh kamera/browser ini.',
  ])
})

test('without a camera the sheet stays open for typed codes', async () => {
  askForCamera.mockRejectedValue(new DOMException('Permission denied', 'NotAllowedError'))
  click('btn-pos-camera-scan')
  await expect.poll(toastText).toBe('Kamera tidak dapat diakses atau izin ditolak')
  expect([isVisible(SHEET), isVisible('pos-camera-scanner-loading')]).toEqual([true, false])
  click('btn-pos-scanner-torch')
  expect(toastText()).toBe('Kamera belum aktif.')
})

test('the scanner test tells what a code is, and sells nothing', () => {
  const result = () => ['code', 'product', 'price'].map((part) => textOf(`scanner-test-${part}`))
  press('F11')
  // An id is found whatever its case, and the code is shown as it was read.
  scan(kopi.id.toLowerCase())
  expect(result()).toEqual([kopi.id.toLowerCase(), 'Kopi A', 'Rp 5.000'])
  scan('404')
  expect(result()).toEqual(['404', '(Belum terdaftar di katalog produk toko)', '-'])
  expect([cartLines(), fieldValue('scanner-test-input'), document.activeElement?.id]).toEqual([
    [],
    '',
    'scanner-test-input',
  ])
  press('Escape')
  // A second opening must not show the result of the first.
  press('F11')
  expect(isVisible('scanner-test-result-box')).toBe(false)
})
