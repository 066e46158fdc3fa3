/*
 * Draws a payment code and reads it back from a canvas, so the picture is judged by what a reader
 * gets from it.
 */
import { expect, test } from 'vitest'
import { sanitizeImageUrl } from '../domain/index.js'
import { readQrCode } from '../shell/camera/barcode_reader.js'
import { qrCodeImage } from './qr_code.js'

const QRIS =
  '00020101021151370014ID.CO.QRIS.WWW0215ID10202198765055204541153033605802ID5909TOKO MAJU6007BANDUNG6304ABCD'

test('a payment code of 200 pixels can be read back', async () => {
  const image = new Image()
  image.src = sanitizeImageUrl(qrCodeImage(QRIS))
  await image.decode()
  const canvas = Object.assign(document.createElement('canvas'), { width: 200, height: 200 })
  canvas.getContext('2d')?.drawImage(image, 0, 0, 200, 200)
  expect(await readQrCode(canvas)).toBe(QRIS)
})

test('a text that is too long has no picture', () => {
  // Over ten thousand characters are more than the largest QR code holds.
  expect(qrCodeImage(QRIS.repeat(100))).toBe('')
})
