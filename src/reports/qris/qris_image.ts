import { messageOf, sanitizeImageUrl } from '../../domain/index.js'
import { readQrCode } from '../../shell/camera/barcode_reader.js'
import { compressImageFile, loadImage } from '../../shell/files/image_compression.js'
import { readFileAsDataUrl } from '../../shell/files/read_file.js'
import { toast } from '../../shell/notices/toast.js'

/** In fractions of the picture. A bank's poster has its code in the middle, between logos. */
const CROPS = [
  { x: 0, y: 0, width: 1, height: 1, filter: 'none' },
  { x: 0.08, y: 0.16, width: 0.84, height: 0.68, filter: 'none' },
  { x: 0.14, y: 0.22, width: 0.72, height: 0.56, filter: 'contrast(180%) grayscale(100%)' },
]

const SHORTEST_SIDE = 64
const LONGEST_SIDE = 900
/** The decoder misses many a code that is large and dense, and finds it in a smaller drawing. */
const READING_SIDES = [LONGEST_SIDE, 300, 230]
const MOST_ENLARGEMENT = 1.5
const SMALL_FILE_BYTES = 150_000

/** The text of the QR code in a picture, given by its address or as a file; null whatever goes wrong. */
export async function decodeQrisFromImageSource(source: unknown): Promise<string | null> {
  try {
    const address = source instanceof Blob ? await readFileAsDataUrl(source) : source
    if (typeof address !== 'string' || address === '') return null
    const image = await loadImage(address)
    for (const longestSide of READING_SIDES) {
      for (const crop of CROPS) {
        const payload = await readQrCode(drawCrop(image, crop, longestSide))
        if (payload) return payload
      }
    }
  } catch (error) {
    console.warn('[QRIS] Gambar tidak dapat dibaca:', error)
  }
  return null
}

/**
 * The picture as the settings keep it: a phone's photo would fill the key-value store by itself. Null, with the reason
 * on the screen, for a file that can't be kept.
 */
export async function storablePicture(file: File): Promise<string | null> {
  if (!file.type.startsWith('image/')) {
    toast('Format file harus berupa gambar (JPG, PNG, WebP)!', 'warning')
    return null
  }
  try {
    const original = file.size <= SMALL_FILE_BYTES && sanitizeImageUrl(await readFileAsDataUrl(file))
    return original || (await compressImageFile(file, LONGEST_SIDE, 0.85)).dataUrl
  } catch (error) {
    toast(messageOf(error), 'error')
    return null
  }
}

function drawCrop(image: HTMLImageElement, crop: (typeof CROPS)[number], longestSide: number): HTMLCanvasElement {
  const [left, top] = [Math.floor(image.width * crop.x), Math.floor(image.height * crop.y)]
  const width = Math.max(SHORTEST_SIDE, Math.floor(image.width * crop.width))
  const height = Math.max(SHORTEST_SIDE, Math.floor(image.height * crop.height))
  const scale = Math.min(MOST_ENLARGEMENT, longestSide / Math.max(width, height))
  const scaled = (side: number) => Math.max(SHORTEST_SIDE, Math.round(side * scale))

  const canvas = Object.assign(document.createElement('canvas'), { width: scaled(width), height: scaled(height) })
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  if (!pen) return canvas
  // To a reader, what is transparent is black.
  pen.fillStyle = '#ffffff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.filter = crop.filter
  pen.drawImage(image, left, top, width, height, 0, 0, canvas.width, canvas.height)
  return canvas
}
