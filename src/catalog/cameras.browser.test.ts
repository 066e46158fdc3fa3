/*
 * Runs the barcode camera and the webcam of the product form in a real browser page, with
 * getUserMedia replaced by filmed canvases. Each stream handed out is remembered, so that a test
 * can tell whether a camera was left on. The last test needs no camera and checks only the address
 * a page is sent to.
 */
import { beforeEach, expect, type MockInstance, test, vi } from 'vitest'
import { EAN_13, EAN_13_BARS } from '../../test/support/barcodes.js'
import { click, fieldValue, isVisible, mountPage, press, textOf, toastText } from '../../test/support/page.js'
import { owner, testShop } from '../../test/support/shop.js'
import { switchTab } from '../shell/frame/tabs.js'
import { BARCODE_CAMERA_DIALOG, openBarcodeCameraScanner, secureAddressFor } from './barcode_camera.js'
import { openProductModal } from './form/product_form_dialog.js'
import { openProductCameraModal } from './form/product_photo.js'

let streams: MediaStream[]
let askForCamera: MockInstance<MediaDevices['getUserMedia']>

/**
 * A stream counts as live while one of its tracks still runs, so zero means that each camera was
 * let go.
 */
const liveCameras = () => streams.filter(({ active }) => active).length

function film(bars: string): MediaStream {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error('No canvas.')
  const stream = canvas.captureStream()
  pen.fillStyle = 'white'
  pen.fillRect(0, 0, 640, 480)
  pen.fillStyle = 'black'
  // Each 1 becomes a black bar 4 pixels wide. The 95 modules of an EAN-13 reach from 130 to 510,
  // which leaves 130 white pixels on either side for the reader to find the edges.
  for (const [at, bar] of [...bars].entries()) if (bar === '1') pen.fillRect(130 + at * 4, 140, 4, 200)
  streams.push(stream)
  return stream
}

beforeEach(async () => {
  await testShop({ user: owner })
  mountPage()
  streams = []
  // By default the camera films a blank white picture, so it keeps running and no code ends the
  // scan.
  askForCamera = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => film(''))
})

test('after a refusal and a second try, a code is read into its field, and the camera goes off', async () => {
  askForCamera.mockRejectedValue(new Error('Ditolak'))
  switchTab('tab-inventory')
  click('[data-pos-action="open-barcode-scanner"]')
  await expect.poll(toastText).toBe('Gagal mengakses kamera: Ditolak')
  // One request for each entry in WISHES, as a refusal of one leads on to the next.
  expect(askForCamera).toHaveBeenCalledTimes(3)

  askForCamera.mockImplementation(async () => film(EAN_13_BARS))
  click('[data-pos-action="start-inventory-camera-fallback"]')
  await expect.poll(() => fieldValue('inventory-search-input')).toBe(EAN_13)
  expect(toastText()).toContain(`Barcode ${EAN_13} belum ada di katalog.`)
  // Reading a code must both close the dialog and release the camera.
  expect([isVisible(BARCODE_CAMERA_DIALOG), liveCameras()]).toEqual([false, 0])
})

test.each([
  ['barcode camera', () => openBarcodeCameraScanner()],
  ['webcam', openProductCameraModal],
])('Escape turns the %s off', async (_, open) => {
  await open()
  // Waits until the camera really runs; otherwise the zero below would hold before Escape had done
  // anything.
  await expect.poll(liveCameras).toBe(1)
  press('Escape')
  await expect.poll(liveCameras).toBe(0)
})

test('a frame of the webcam becomes the form’s photo', async () => {
  openProductModal()
  await openProductCameraModal()
  click('[data-pos-action="capture-product-photo"]')
  await expect.poll(() => textOf('image-compression-info')).toContain('Foto Kamera Siap!')
  // The first 15 characters are just the data type of the picture, whose content differs between
  // browsers.
  expect([fieldValue('product-form-image-data').slice(0, 15), liveCameras()]).toEqual(['data:image/webp', 0])
})

// Only the first page moves, keeping path, query and hash. The others have a port of their own,
// are local, or came over HTTPS already.
test.each([
  ['http://192.168.1.5/kasir?from=vel#a', 'https://toko.example/kasir?from=vel#a'],
  ['http://192.168.1.5:8080/', undefined],
  ['http://localhost/', undefined],
  ['https://192.168.1.5/', undefined],
])('for the camera, the page at %s moves to %s', (page, secure) => {
  expect(secureAddressFor(new URL(page), 'https://toko.example/')).toBe(secure)
})
