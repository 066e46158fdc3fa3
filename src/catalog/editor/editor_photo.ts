import { messageOf, sanitizeImageUrl } from '../../domain/index.js'
import { photoPlaceholder } from '../../markup/photo_placeholder.js'
import { takeChosenFile } from '../../shell/files/chosen_file.js'
import { byId, writeText } from '../../shell/page_elements.js'
import { PhotoField } from '../photo_field.js'

const INFO = 'vel-prod-image-info'
const BADGE = 'vel-prod-image-badge'

const photo = new PhotoField({ preview: 'vel-prod-image-preview', data: 'vel-prod-image-data' }, 360)

export function showEditorPhoto(image: string, badge: string, info: string): void {
  photo.show(image, sanitizeImageUrl(image, photoPlaceholder('FOTO')))
  writeText(BADGE, badge)
  writeText(INFO, info)
}

export async function handleVelProductImageUpload(event: Event): Promise<void> {
  const file = takeChosenFile(event)
  if (!file) return
  writeText(INFO, 'Mengompresi gambar otomatis...')
  try {
    const image = await photo.take(file)
    if (!image) return
    writeText(BADGE, `${image.compKb} KB`)
    writeText(INFO, `Tersimpan: ${image.compKb} KB (Hemat ${image.savings}%)`)
  } catch (error) {
    console.warn('Gagal kompresi foto master produk:', error)
    writeText(INFO, `Gagal: ${messageOf(error) || 'Error proses gambar'}`)
  }
}

export function triggerVelProductCamera(): void {
  byId('vel-prod-camera-input').click()
}

export function clearVelProductImage(): void {
  showEditorPhoto('', 'Tanpa Foto', 'Foto dikosongkan (menggunakan icon SVG)')
}
