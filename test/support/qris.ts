import { qrCodeImage } from '../../src/markup/qr_code.js'
import { loadImage } from '../../src/shell/files/image_compression.js'

export const QRIS_PAYLOAD =
  '00020101021151370014ID.CO.QRIS.WWW0215ID10202198765055204541153033605802ID5909TOKO MAJU6007BANDUNG6304ABCD'

/** A square photo with the store's code in its middle. The grain around it makes the file as heavy as a phone's. */
export async function qrisPhoto(side: number): Promise<File> {
  const canvas = new OffscreenCanvas(side, side)
  const pen = canvas.getContext('2d')
  const grain = new ImageData(side, side)
  for (let at = 0, seed = 1; at < grain.data.length; at++) {
    seed = (seed * 48_271) % 2_147_483_647
    grain.data[at] = at % 4 === 3 ? 255 : 240 + (seed % 16)
  }
  pen?.putImageData(grain, 0, 0)
  pen?.drawImage(await loadImage(qrCodeImage(QRIS_PAYLOAD)), side / 4, side / 4, side / 2, side / 2)
  return new File([await canvas.convertToBlob()], 'qris.png', { type: 'image/png' })
}
