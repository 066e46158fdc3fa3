/*
 * Puts a photo into the product form from a chosen file or a webcam frame, and tells the progress
 * below the preview. Both ways end in the same PhotoField, which holds the preview and the form's
 * hidden image data, so the photo is stored only when the form is saved. The webcam is tried on
 * wide screens, and where it fails the device's own camera input takes over. The one Camera is
 * shared by opening and stopping.
 */
import { messageOf, type ProductRecord, type SafeHtml, safeHtml } from '../../domain/index.js'
import { productImageUrl } from '../../markup/product_image.js'
import { Camera, hasCameraAccess } from '../../shell/camera/camera.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { takeChosenFile } from '../../shell/files/chosen_file.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, readText, renderInto, setShown, setTone, type Tone } from '../../shell/page_elements.js'
import { getProductThumbnailSvg } from '../../shell/thumbnails.js'
import { PhotoField } from '../photo_field.js'

export const WEBCAM_DIALOG = 'modal-camera-capture'

const PHONES = /Android|iPhone|iPad|iPod|BlackBerry|IEMobile|Opera Mini/i
const NARROWEST_DESKTOP = 768
const FAILED = '⚠️ Gagal mengompresi gambar. Coba file lain.'

const photo = new PhotoField({ preview: 'product-image-preview', data: 'product-form-image-data' }, 400)

/**
 * Made when the webcam is first opened and kept for later openings.
 */
let webcam: Camera | undefined

/**
 * A product without a photo gets a thumbnail as preview but empty data, so that the thumbnail
 * isn't saved as its picture.
 */
export function showProductImage(product: ProductRecord): void {
  photo.show(product.image ?? '', productImageUrl(product))
  if (product.image) tell('💡 Foto Produk Terpasang: Pilih file baru jika ingin mengganti foto produk ini.')
  else tell('💡 Thumbnail Kategori: Produk belum memiliki foto khusus. Menggunakan thumbnail otomatis.')
}

/**
 * The thumbnail follows the category in the form, so the fields must be filled before this is
 * called.
 */
export function clearProductImage(): void {
  photo.show('', getProductThumbnailSvg(readText('product-form-category')))
  tell(
    '💡 Thumbnail Generik: Menggunakan thumbnail kategori otomatis. Unggah foto produk jika ingin menampilkan foto riil.',
  )
}

export async function handleProductImageUpload(event: Event): Promise<void> {
  const file = takeChosenFile(event)
  if (!file) return
  tell('⏳ Sedang mengompresi gambar otomatis...')
  try {
    const image = await photo.take(file)
    if (!image) return
    const sizes = safeHtml`${image.origKb} KB ➔ <strong>${image.compKb} KB</strong>`
    tell(safeHtml`✅ Kompresi Selesai! ${sizes} (Hemat ${image.savings}% kuota)`, 'ok')
  } catch (error) {
    // The form's data isn't reset here: after a failed file the earlier photo is still there and
    // is saved.
    toast(`Gagal memproses gambar: ${messageOf(error)}`, 'error')
    tell(FAILED, 'bad')
  }
}

/** A phone's own camera app takes the better picture. */
export function triggerProductCamera(): void {
  // A window 767 wide uses the device's camera input, one of 768 the webcam, unless the browser
  // names itself as a phone or tablet.
  if (PHONES.test(navigator.userAgent) || window.innerWidth < NARROWEST_DESKTOP) openDeviceCamera()
  else void openProductCameraModal()
}

export async function openProductCameraModal(): Promise<void> {
  openModal(WEBCAM_DIALOG)
  setShown('camera-loading-indicator', true)
  webcam ??= new Camera(byId('camera-stream-video', HTMLVideoElement))
  const start = await webcam.start([{ facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } }])
  // A start that was stopped is no failure, so it must not lead on to the device's camera.
  if (start.status === 'stopped') return
  setShown('camera-loading-indicator', false)
  if (start.status === 'running') return
  const reason = hasCameraAccess() ? start.error.message : 'Perangkat tidak mendukung akses kamera browser langsung.'
  console.warn('Akses WebCam gagal/ditolak:', reason)
  // The webcam dialog is closed first, so that it doesn't stand open behind the camera input.
  closeProductCameraModal()
  openDeviceCamera()
}

export function closeProductCameraModal(): void {
  closeModal(WEBCAM_DIALOG)
}

/**
 * Does nothing before the webcam was first opened. Closing the dialog through
 * closeProductCameraModal doesn't call this directly.
 */
export function stopWebcam(): void {
  webcam?.stop()
}

export async function captureProductPhotoFromWebcam(): Promise<void> {
  const frame = await takeFrame()
  if (!frame) return toast('Gagal memproses frame kamera.', 'error')
  // Closed only once the frame is held, because takeFrame draws from the running video.
  closeProductCameraModal()
  tell('⏳ Sedang mengompresi foto kamera...')
  try {
    const image = await photo.take(frame)
    if (image) tell(`✅ Foto Kamera Siap! ${image.origKb} KB ➔ ${image.compKb} KB (WebP)`, 'ok')
  } catch (error) {
    console.warn('[Camera]', error)
    toast(`Gagal mengompresi foto: ${messageOf(error)}`, 'error')
    tell(FAILED, 'bad')
  }
}

function takeFrame(): Promise<Blob | null> {
  const video = byId('camera-stream-video', HTMLVideoElement)
  const canvas = byId('camera-snapshot-canvas', HTMLCanvasElement)
  // A video that has no picture yet reports a size of 0, and the canvas then takes 640 × 480.
  canvas.width = video.videoWidth || 640
  canvas.height = video.videoHeight || 480
  canvas.getContext('2d')?.drawImage(video, 0, 0, canvas.width, canvas.height)
  // Gives null where the canvas can't be encoded, which the caller reports as a failed frame.
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.9))
}

function openDeviceCamera(): void {
  byId('product-camera-input').click()
}

/**
 * The tone is set with each message, so that a plain one doesn't keep the colour of an earlier
 * failure. Markup has to come as SafeHtml, as the sizes after an upload do.
 */
function tell(status: string | SafeHtml, tone: Tone = 'plain'): void {
  renderInto('image-compression-info', safeHtml`${status}`)
  setTone('image-compression-info', tone)
}
