/*
 * Reads a barcode with the device's camera and puts it into an input field. Opening remembers the
 * field's id, shows the dialog and starts the camera after a short delay; the reader then scans
 * until a code arrives. That code closes the dialog, is written into the field as if typed, and
 * sets off the follow-up that belongs to the field. Camera, target id and timer are shared by the
 * whole module, so only one scan runs at a time.
 */
import { deployment, safeHtml } from '../domain/index.js'
import { callGlobal, lookup } from '../globals.js'
import { button } from '../markup/controls.js'
import { loadBarcodeReader } from '../shell/camera/barcode_reader.js'
import { Camera } from '../shell/camera/camera.js'
import { soundEffectsService } from '../shell/device/sound.js'
import { closeModal, isShown, openModal } from '../shell/dialogs/overlays.js'
import { toast } from '../shell/notices/toast.js'
import { byId, optional, renderInto, setShown, writeText } from '../shell/page_elements.js'
import { pos } from '../store/state/pos.js'

export const BARCODE_CAMERA_DIALOG = 'modal-barcode-camera-scanner'

const VIDEO = 'barcode-scanner-video'
const COVER = 'barcode-scanner-loading'
const STATUS = 'barcode-scanner-status'

/** The dialog appears before the browser asks for the camera. */
const START_DELAY_MS = 120
/**
 * Leaves a moment to read the notice before the page is left.
 */
const REDIRECT_DELAY_MS = 800

const REAR = { facingMode: { ideal: 'environment' } }
/**
 * From the most to the least demanding: a rear camera at 1280 by 720, a rear camera of any size,
 * then any camera at all.
 */
const WISHES = [{ ...REAR, width: { ideal: 1280 }, height: { ideal: 720 } }, REAR, true] as const

/** What follows a read, by the field that it was for. */
const FOLLOW_UPS: Readonly<Record<string, (code: string) => void>> = {
  'inventory-search-input': showInInventory,
  'repack-source-search': (code) => callGlobal('filterRepackProducts', 'source', code),
  'repack-target-search': (code) => callGlobal('filterRepackProducts', 'target', code),
  'legacy-repack-target-search': (code) => callGlobal('filterRepackProducts', 'target', code),
  'lpb-product-search': addToGoodsReceipt,
  'legacy-lpb-product-search': addToGoodsReceipt,
}

let camera: Camera | undefined
let targetId = 'product-form-barcode'
let startTimer: ReturnType<typeof setTimeout> | undefined

/** Reads one code into the field with this id, and closes. */
export function openBarcodeCameraScanner(targetInputId = 'product-form-barcode'): void {
  // Checked before anything else changes, so that a page about to be left opens no dialog and
  // keeps its target.
  const secure = secureAddressFor(location, deployment.webUrl)
  if (secure) {
    toast('Akses kamera membutuhkan koneksi aman (HTTPS). Mengalihkan...', 'info', 3000)
    setTimeout(() => location.assign(secure), REDIRECT_DELAY_MS)
    return
  }
  targetId = targetInputId
  // Clears a timer or picture left from an earlier opening, which would otherwise run beside the
  // new one.
  stopBarcodeCamera()
  openModal(BARCODE_CAMERA_DIALOG)
  setShown(COVER, true)
  writeText(STATUS, 'Menyiapkan kamera...')
  startTimer = setTimeout(startInventoryNativeCameraFallback, START_DELAY_MS)
}

/** Where a page that came over plain HTTP, and so gets no camera, has to go. A page on a port of its own may try. */
export function secureAddressFor(page: Location | URL, webUrl: string): string | undefined {
  const isLocal = ['localhost', '127.0.0.1'].includes(page.hostname)
  // A default port is empty in a parsed address. Port 8080 thus gives undefined and the page stays
  // where it is.
  if (page.protocol !== 'http:' || isLocal || !['', '80'].includes(page.port)) return undefined
  return `${webUrl.replace(/\/+$/, '') || `https://${page.hostname}`}${page.pathname}${page.search}${page.hash}`
}

export async function startInventoryNativeCameraFallback(): Promise<void> {
  // The dialog may have been closed during the delay, and then no camera may start.
  if (!isShown(BARCODE_CAMERA_DIALOG)) return
  camera ??= new Camera(byId(VIDEO, HTMLVideoElement))
  setShown(VIDEO, true)
  const start = await camera.start(WISHES)
  // A start that was stopped on its way is no failure, so it leaves the screen alone and begins no
  // scan.
  if (start.status === 'stopped') return
  setShown(COVER, false)
  if (start.status === 'failed') return showFailure(start.error.message)
  writeText(STATUS, 'Arahkan barcode ke kotak kamera...')
  await startBarcodeScannerDetection()
}

/** Reads the running camera's pictures until it stops. */
export async function startBarcodeScannerDetection(): Promise<void> {
  if (await loadBarcodeReader()) await camera?.scan(onInventoryBarcodeScanned)
  else writeText(STATUS, 'Catatan: Browser ini tidak mendukung deteksi barcode kamera otomatis.')
}

export function onInventoryBarcodeScanned(scanned: string): void {
  const code = scanned.trim()
  // A blank read leaves the dialog open.
  if (!code) return
  // First, since a follow-up may move the focus, and nothing behind a dialog can take it.
  closeBarcodeCameraScanner()
  const field = optional(targetId)
  if (field instanceof HTMLInputElement) {
    field.value = code
    // Setting a value from code fires no event, so listeners on the field would miss the new text.
    field.dispatchEvent(new Event('input', { bubbles: true }))
  }
  soundEffectsService.beep()
  // Fields without an entry, such as the default one, get only the text and the beep.
  FOLLOW_UPS[targetId]?.(code)
}

export function closeBarcodeCameraScanner(): void {
  closeModal(BARCODE_CAMERA_DIALOG)
}

/**
 * Covers each stage: the timer if the camera has yet to start, the camera if there is one. It can
 * be called when nothing runs.
 */
export function stopBarcodeCamera(): void {
  clearTimeout(startTimer)
  camera?.stop()
  setShown(VIDEO, false)
}

function showFailure(reason: string): void {
  console.warn('[Camera] Akses kamera gagal:', reason)
  // The retry button leads back to startInventoryNativeCameraFallback, which goes through all the
  // wishes again.
  const retry = button('Coba Lagi', { icon: 'refresh', click: 'start-inventory-camera-fallback' })
  renderInto(STATUS, safeHtml`<strong data-tone="bad">Akses Kamera Gagal:</strong> ${reason} ${retry}`)
  toast(`Gagal mengakses kamera: ${reason}`, 'error')
}

function showInInventory(code: string): void {
  callGlobal('renderInventoryTable')
  // A barcode must match exactly, while an id matches in any letter case.
  if (pos.products.some(({ barcode, id }) => barcode === code || id.toLowerCase() === code.toLowerCase())) return
  toast(`Barcode ${code} belum ada di katalog. Klik Tambah Produk untuk mendaftarkan.`, 'info', 5000)
}

function addToGoodsReceipt(code: string): void {
  // The first of the two global handlers that exists gets the code; with neither, the field alone
  // keeps it.
  const take = lookup('handleLpbBarcodeDetected') ?? lookup('handleLpbProductSearchInput')
  take?.(code)
}
