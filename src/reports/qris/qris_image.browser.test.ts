import { encode } from 'uqr'
import { expect, test } from 'vitest'
import { decodeQrisFromImageSource } from './qris_image.js'

/** As dense as a bank's codes are; the decoder finds this one in small drawings only. */
const PAYLOAD =
  '00020101021126650013ID.BANKUJI.WWW01189360050300000812740214123456789012340303UMI51440014ID.CO.QRIS.WWW0215ID202003456891210303UMI5204541153033605802ID5909TOKO SARI6006SLEMAN61055528162070703A016304ABCD'

/** A white poster with the code in its middle. */
function poster(width: number, height: number, codeWidth: number): string {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error('No canvas.')
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, width, height)
  pen.fillStyle = '#000'
  const { data } = encode(PAYLOAD, { ecc: 'M', border: 0 })
  pen.translate((width - codeWidth) / 2, (height - codeWidth) / 2)
  pen.scale(codeWidth / data.length, codeWidth / data.length)
  for (const [y, row] of data.entries())
    for (const [x, isDark] of row.entries()) if (isDark) pen.fillRect(x, y, 1.02, 1.02)
  return canvas.toDataURL()
}

test.each([
  [700, 990, 462],
  [1000, 1000, 900],
])("reads the code in a bank's poster of %i × %i", async (...size) => {
  expect(await decodeQrisFromImageSource(poster(...size))).toBe(PAYLOAD)
})
