import { readFileAsDataUrl } from './read_file.js'

export interface CompressedImage {
  dataUrl: string
  origKb: string
  compKb: string
  /** In percent. */
  savings: number
  width: number
  height: number
}

const BYTES_PER_BASE64_CHARACTER = 0.75

/** Shrinks a photo until it can live inside a record. Rejects with what to tell the user. */
export async function compressImageFile(file: unknown, maxSide = 400, quality = 0.75): Promise<CompressedImage> {
  if (!(file instanceof Blob)) throw new Error('File bukan gambar yang valid')
  const image = await loadImage(await readFileAsDataUrl(file))
  const scale = Math.min(1, maxSide / Math.max(image.width, image.height))
  const scaled = (side: number) => Math.max(1, Math.round(side * scale))
  const [width, height] = [scaled(image.width), scaled(image.height)]

  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error('Gagal mendapatkan 2D context canvas')
  // JPEG would turn what is transparent black.
  pen.fillStyle = '#ffffff'
  pen.fillRect(0, 0, width, height)
  pen.drawImage(image, 0, 0, width, height)

  // A browser that can't write WebP answers a PNG.
  const webp = canvas.toDataURL('image/webp', quality)
  const dataUrl = webp.startsWith('data:image/webp') ? webp : canvas.toDataURL('image/jpeg', quality)
  const bytes = dataUrl.length * BYTES_PER_BASE64_CHARACTER
  const savings = Math.max(0, Math.round((1 - bytes / (file.size || 1)) * 100))
  return { dataUrl, origKb: kilobytes(file.size), compKb: kilobytes(bytes), savings, width, height }
}

export function loadImage(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image()
    // Without it, a canvas gives back no pixel of another host's picture.
    if (!/^(data|blob):/.test(address)) image.crossOrigin = 'anonymous'
    image.onload = () => resolve(image)
    image.onerror = () => reject(new Error('Gagal memuat gambar'))
    image.src = address
  })
}

function kilobytes(bytes: number): string {
  return (bytes / 1024).toFixed(1)
}
