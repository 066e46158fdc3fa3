/*
 * Runs the QRIS controls of the settings tab: which payment block is shown, the preview of the
 * static picture, and the reading of an uploaded one. An upload goes into the picture field and
 * the preview at once, and what its code says is kept in `upload` afterwards. A save fetches that
 * through readingOfUpload, and resetQrisControls forgets it when the form is filled anew.
 */
import type { StoreSettings } from '../../domain/index.js'
import { takeChosenFile } from '../../shell/files/chosen_file.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, readText, setShown, writeFields } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { parseEmvCoQris } from '../qris/emv_qris.js'
import { showInFrame } from '../qris/qris_frame.js'
import { decodeQrisFromImageSource, storablePicture } from '../qris/qris_image.js'

const PICTURE_FIELD = 'setting-qris-image-url'

/** What the last uploaded picture says. It becomes the store's only when that picture is saved. */
let upload: { picture: string; reading: StoreSettings } | undefined

export function onQrisModeChange(): void {
  const mode = readText('setting-qris-mode') || 'MIDTRANS'
  setShown('div-setting-midtrans', mode === 'MIDTRANS')
  setShown('div-setting-static-qris', mode === 'STATIC')
}

export function updateQrisPreview(url = pos.settings.qrisStaticImageUrl): void {
  showInFrame(byId('preview-qris-img'), byId('preview-qris-placeholder'), url)
}

export function updateQrisPreviewFromUrl(): void {
  updateQrisPreview(readText(PICTURE_FIELD))
}

export async function handleQrisImageUpload(event: Event): Promise<void> {
  const file = takeChosenFile(event)
  const picture = file && (await storablePicture(file))
  if (!picture) return
  writeFields({ [PICTURE_FIELD]: picture })
  updateQrisPreview(picture)

  const { qrisString, merchantName, nmid } = parseEmvCoQris(await decodeQrisFromImageSource(file))
  // Decoding is awaited, so the field may hold something else by now. A late reading of a replaced
  // picture is dropped, or its code would be paired with the wrong picture.
  if (readText(PICTURE_FIELD) !== picture) return
  upload = { picture, reading: { qrisString, ...(nmid && { qrisNmid: nmid }) } }
  if (!qrisString) return toast('Gambar QRIS berhasil diunggah!')
  if (merchantName) writeFields({ 'setting-qris-merchant-name': merchantName })
  toast('Gambar & Kode QRIS berhasil dibaca otomatis!')
}

export function readingOfUpload(): StoreSettings {
  // Once the field differs from the uploaded picture, a save gets an empty object and so no code
  // from here.
  return upload?.picture === readText(PICTURE_FIELD) ? upload.reading : {}
}

export function resetQrisControls(): void {
  upload = undefined
  updateQrisPreview()
  onQrisModeChange()
}
