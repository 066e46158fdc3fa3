/*
 * Keeps the photo part of the product form in step: the preview, the badge and the line of
 * information below it. A picture comes either from the form's data field when the form is filled,
 * or from a chosen file that is compressed first.
 */
import { messageOf, sanitizeImageUrl } from '../../domain/index.js'
import { photoPlaceholder } from '../../markup/photo_placeholder.js'
import { takeChosenFile } from '../../shell/files/chosen_file.js'
import { byId, readText, writeText } from '../../shell/page_elements.js'
import { PhotoField } from '../photo_field.js'

const INFO = 'vel-prod-image-info'
const BADGE = 'vel-prod-image-badge'

const photo = new PhotoField({ preview: 'vel-prod-image-preview', data: 'vel-prod-image-data' }, 360)

/** The photo that the form was filled with, perhaps from a draft. */
export function showFilledPhoto(): void {
  const image = readText('vel-prod-image-data')
  // A picture in the field wins even without an id, so a new product restored with its photo shows
  // it; the id only decides which text an empty photo gets.
  if (image) showEditorPhoto(image, 'Ada Foto', 'Foto produk tersimpan')
  else if (readText('vel-prod-id')) showEditorPhoto('', 'Tanpa Foto', 'Belum ada foto produk (menggunakan ikon SVG)')
  else showEditorPhoto('', 'Hemat Storage', 'Ukuran gambar dioptimalkan otomatis maks ~20 KB')
}

function showEditorPhoto(image: string, badge: string, info: string): void {
  // The picture goes in as it is, and beside it the address for the preview, with a placeholder to
  // fall back on.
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
    // A failed compression changes only this line; the badge keeps its former text.
    writeText(INFO, `Gagal: ${messageOf(error) || 'Error proses gambar'}`)
  }
}

export function triggerVelProductCamera(): void {
  byId('vel-prod-camera-input').click()
}

export function clearVelProductImage(): void {
  showEditorPhoto('', 'Tanpa Foto', 'Foto dikosongkan (menggunakan icon SVG)')
}
