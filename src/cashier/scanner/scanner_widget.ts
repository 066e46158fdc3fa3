/*
 * Runs the camera sheet from opening to closing and passes on the codes that it reads or that are
 * typed. Opening fixes the mode and starts the camera. A camera code goes through the repeat
 * check, feedback and listeners before it reaches the cart or the callback, while a typed one goes
 * there directly. Starting and restarting wait several times, and each stop raises a counter that
 * they compare after a wait, so that an outdated start ends without touching the page. Closing
 * clears the callback, so the mode has to be read before a code is handed on.
 */
import { attempt } from '../../attempt.js'
import { callGlobal } from '../../globals.js'
import { loadBarcodeReader } from '../../shell/camera/barcode_reader.js'
import { Camera, hasCameraAccess, listCameras } from '../../shell/camera/camera.js'
import { closeModal, isShown, onOverlayHidden, onOverlayOpened, openModal } from '../../shell/dialogs/overlays.js'
import { refuseAloud } from '../../shell/notices/refuse_aloud.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, isChecked, readText, setPressed, setShown, writeFields } from '../../shell/page_elements.js'
import { isTillCovered, onScan, whenProductsAreIn } from '../../shell/scans/enter_code.js'
import { posStore } from '../../store/live/cart_store.js'
import { pos } from '../../store/state/pos.js'
import { refusalToChange } from '../cart/product_lookup.js'
import { giveScanFeedback } from './scan_feedback.js'
import { cameraWishes, type Facing, otherFacing, scanBox } from './scanner_rules.js'
import { handleScannerTestResult, openScannerTestModal } from './scanner_test_dialog.js'
import { drawMultiScan, drawScannedCart, drawScannerMode, showAddedBanner } from './scanner_view.js'

const SHEET = 'modal-pos-camera-scanner'
const VIEW = 'pos-camera-scanner-reader'
const COVER = 'pos-camera-scanner-loading'
const TORCH = 'btn-pos-scanner-torch'
const MANUAL = 'pos-manual-barcode-input'

const SAME_CODE_PAUSE_MS = 1_000
/** A phone needs a moment to let go of one camera before it gives another. */
const RESTART_MS = 250
const FALLBACK_RESTART_MS = 150

export type CodeReceiver = (code: string) => unknown

/** The camera as a scanner. It sells what it reads, or reads one code for the dialog that opened it with a callback. */
export class ScannerModalWidget {
  /**
   * Set before the camera has started, so that a stop during the start can reach it. Only
   * isScanning says that the picture is running.
   */
  cameraReader: Camera | null = null
  isScanning = false
  isOpen = false
  isMultiScan = true
  facingMode: Facing = 'environment'
  /**
   * Together with lastScanTime this is the whole memory for repeats. Closing the sheet doesn't
   * clear it, so the pause also holds across a quick reopening.
   */
  lastScannedCode: string | null = null
  lastScanTime = 0
  readonly scanListeners = new Set<CodeReceiver>()
  isTorchActive = false
  customScanCallback: CodeReceiver | null = null
  customModeTitle: string | null = null
  /**
   * Turns away a second switch while the first one is still in its pauses.
   */
  _isSwitchingCamera = false
  /**
   * Taken from the camera that really started and offered again at the next start. Closing forgets
   * it.
   */
  _activeCameraId: string | null = null
  _activeContainerId = VIEW

  readonly triggerFeedback = giveScanFeedback
  readonly openScannerTestModal = openScannerTestModal
  readonly handleScannerTestResult = handleScannerTestResult

  /** Counts the stops, so that a start which is still waiting can tell that it is no longer wanted. */
  #stops = 0

  /** No camera goes on reading unseen, nor under a payment whose amount it would change. */
  mount(): void {
    // The sheet can also be hidden by other means than close, and the camera has to stop then as
    // well.
    onOverlayHidden(SHEET, () => this.close())
    onOverlayOpened('modal-checkout', () => this.close())
    onScan(SHEET, (code) => this.#takeTyped(code))
    // A closed sheet skips the drawing; open draws once itself to catch up.
    posStore.subscribe(() => {
      if (this.isOpen) drawScannedCart()
    })
  }

  /**
   * A function as target receives the codes, a string names the element that takes the video, and
   * nothing at all means selling in the usual place. The title counts only together with a
   * function.
   */
  open(target?: string | CodeReceiver, title?: string): void {
    const receiver = typeof target === 'function' ? target : null
    this.customScanCallback = receiver
    this.customModeTitle = receiver && (title || 'Scan Barcode Produk')
    this._activeContainerId = (typeof target === 'string' && target) || VIEW
    this.isOpen = true
    // The switch is read only for selling. With a receiver this is false, whatever the checkbox
    // says.
    this.isMultiScan = !receiver && isChecked('chk-pos-multi-scan')
    this._applyScannerModeUI()
    drawScannedCart()
    writeFields({ [MANUAL]: '' })
    byId(SHEET).dataset.onScan = receiver ? 'pick' : 'sell'
    openModal(SHEET)
    void this.startScanning()
  }

  /**
   * Hiding the sheet leads back here through the handler from mount. State and camera are cleared
   * first, and the check of isShown keeps the second round from hiding it again.
   */
  async close(): Promise<void> {
    this.isOpen = false
    this.customScanCallback = null
    this.customModeTitle = null
    this._activeCameraId = null
    this._stopCameraStreamOnly()
    if (isShown(SHEET)) closeModal(SHEET)
    this._applyScannerModeUI()
  }

  stopScanning(): Promise<void> {
    return this.close()
  }

  /** Without a camera the sheet stays open, for codes that are typed. */
  async startScanning(containerId = this._activeContainerId): Promise<boolean> {
    // Comes before the container is changed, because the old video is looked up by the old
    // container's id.
    this._stopCameraStreamOnly()
    this._activeContainerId = containerId
    // Read after the stop above, which has itself raised the counter. From here on, a different
    // value means that someone else has stopped or started.
    const stops = this.#stops
    setShown(COVER, true)
    // Both are loaded side by side, and without camera access the list is simply empty.
    const [canRead, cameras] = await Promise.all([loadBarcodeReader(), hasCameraAccess() ? listCameras() : []])
    // Leaves the cover alone, since it may by now belong to a newer start.
    if (stops !== this.#stops) return false
    if (!canRead) {
      setShown(COVER, false)
      toast('Library kamera scanner belum siap', 'warning')
      return false
    }

    const camera = new Camera(byId(containerId).appendChild(document.createElement('video')))
    this.cameraReader = camera
    // The facing mode is read only now, so a switch made while the reader was loading still takes
    // effect.
    const start = await camera.start(cameraWishes(this.facingMode, cameras, this._activeCameraId))
    // The stop that raised the counter has already reached this camera through cameraReader.
    if (stops !== this.#stops) return false
    setShown(COVER, false)
    if (start.status === 'failed') {
      this._stopCameraStreamOnly()
      console.warn('[ScannerModal] Gagal membuka stream kamera:', start.error)
      toast('Kamera tidak dapat diakses atau izin ditolak', 'error')
      return false
    }
    this.isScanning = true
    this._activeCameraId = camera.deviceId ?? null
    // Not awaited: the start reports success while the reading goes on.
    void camera.scan((code) => this.onScanSuccess(code), scanBox)
    return true
  }

  /**
   * Releases the camera but leaves the sheet, its mode and the callback as they are, which lets a
   * restart go on in the same mode. It may be called with no camera running.
   */
  _stopCameraStreamOnly(): void {
    this.#stops++
    this.cameraReader?.stop()
    this.cameraReader = null
    this.isScanning = false
    this.isTorchActive = false
    setPressed(TORCH, false)
    // Looks in the usual place and in the current container. When both are the same element, the
    // selector still gives each video once.
    for (const video of document.querySelectorAll(`#${VIEW} > video, [id="${this._activeContainerId}"] > video`))
      video.remove()
  }

  _applyScannerModeUI(): void {
    drawScannerMode(this.customModeTitle)
  }

  onScanSuccess(code: string): boolean {
    // A refused scan may have opened a dialog, such as the shift's; the code in view must not reopen it every second.
    if (!this.customScanCallback && isTillCovered()) return false
    // Decided before the code is handed on, because the receiver may close or reopen the sheet and
    // so change both values.
    const readsOnlyOne = !this.isMultiScan || this.customScanCallback !== null
    const isHandled = this.handleScannedCode(code)
    if (isHandled && readsOnlyOne) void this.close()
    return isHandled
  }

  /** A barcode that is held into the picture is read in every frame, and counts once a second. */
  handleScannedCode(scanned: string, now = Date.now()): boolean {
    const code = scanned.trim()
    // With a code accepted at 0 ms, a read at 400 ms is dropped and one at 1000 ms counts again. A
    // dropped read doesn't move lastScanTime, or a code held still would count only once. Only the
    // latest code is remembered, so A, B, A within a second are three scans.
    if (!code || (code === this.lastScannedCode && now - this.lastScanTime < SAME_CODE_PAUSE_MS)) return false
    this.lastScannedCode = code
    this.lastScanTime = now
    this.triggerFeedback()
    for (const listener of this.scanListeners) void attempt('[ScannerModal] Listener error:', () => listener(code))
    // Before the code is handed on: only the newest toast shows, and a refusal must be the one that stays.
    toast(this.customScanCallback ? `Barcode terdeteksi: ${code}` : `Barcode: ${code}`)
    this.#handOn(code)
    return true
  }

  /** Answers the function that ends the listening. */
  onScan(listener: CodeReceiver): () => void {
    if (typeof listener === 'function') this.scanListeners.add(listener)
    return () => this.scanListeners.delete(listener)
  }

  handlePosManualBarcodeInput(): void {
    const code = readText(MANUAL)
    if (!code) return
    writeFields({ [MANUAL]: '' })
    this.#takeTyped(code)
  }

  async toggleTorch(): Promise<boolean> {
    if (!this.cameraReader || !this.isScanning) {
      toast('Kamera belum aktif.', 'info')
      return false
    }
    const isWanted = !this.isTorchActive
    const isSwitched = await this.cameraReader.setTorch(isWanted)
    if (!isSwitched) toast('Fitur lampu senter tidak didukung oleh kamera/browser ini.', 'info')
    // The camera may have been stopped during the wait. Without the second look at isScanning, the
    // button would show a light on a camera that is gone.
    this.isTorchActive = isSwitched && isWanted && this.isScanning
    setPressed(TORCH, this.isTorchActive)
    return this.isTorchActive
  }

  /**
   * Answers the facing that is in force at the end, which is the old one when the other camera
   * didn't start and the sheet is still open.
   */
  async switchCamera(): Promise<Facing> {
    if (this._isSwitchingCamera) return this.facingMode
    this._isSwitchingCamera = true
    try {
      this.toggleCameraFacing()
      // Without a running reader only the wish changes, for the next start to use. A restart that
      // fails because the sheet was closed meanwhile must not try the old camera, hence the check
      // of isOpen.
      if (this.cameraReader && !(await this.#restartAfter(RESTART_MS)) && this.isOpen) {
        this.toggleCameraFacing()
        await this.#restartAfter(FALLBACK_RESTART_MS)
      }
      return this.facingMode
    } finally {
      this._isSwitchingCamera = false
    }
  }

  toggleCameraFacing(): Facing {
    this.facingMode = otherFacing(this.facingMode)
    return this.facingMode
  }

  toggleMultiScan(isOn: boolean): boolean {
    this.isMultiScan = isOn
    drawMultiScan(isOn)
    toast(
      isOn
        ? 'Mode Multi-Scan aktif (kamera tetap terbuka).'
        : 'Mode Single-Scan aktif (kamera otomatis tertutup setelah scan).',
      'info',
    )
    return isOn
  }

  /**
   * Works on the same last row that drawScannedCart shows. An empty cart gives index -1, no row,
   * and so no change.
   */
  changePosLastScannedQty(delta = 1): void {
    const index = posStore.items.length - 1
    const last = posStore.items[index]
    if (!last) return
    // The stepper can't remove the row: quantity 1 with delta -1 stays 1.
    const qty = Math.max(1, last.qty + delta)
    // Only an increase can be refused; lowering skips the check.
    const refusal = delta > 0 && refusalToChange(last, qty, pos.products)
    if (refusal) refuseAloud(refusal)
    else posStore.updateItemQty(index, qty)
  }

  /**
   * The sheet is closed first, so that no further code can change the amount once paying begins.
   */
  async finishPosScanningAndPay(): Promise<void> {
    await this.close()
    callGlobal('handleMainPayClick')
  }

  /**
   * Typed codes skip the repeat pause, so the same code may be entered twice in a row. They also
   * leave the sheet open in single-scan selling, and close it only when a callback was waiting.
   */
  #takeTyped(code: string): void {
    const readsOnlyOne = this.customScanCallback !== null
    this.#handOn(code)
    if (readsOnlyOne) void this.close()
  }

  #handOn(code: string): void {
    const receiver = this.customScanCallback
    if (receiver) void attempt('[ScannerModal] Custom VEL scan callback error:', () => receiver(code))
    else whenProductsAreIn(() => sell(code))
  }

  /**
   * Stops at once and starts after the pause. It answers false both for a failed start and for one
   * that was overtaken by another stop during the pause.
   */
  async #restartAfter(pauseMs: number): Promise<boolean> {
    setShown(COVER, true)
    this._stopCameraStreamOnly()
    const stops = this.#stops
    await new Promise((resume) => setTimeout(resume, pauseMs))
    return stops === this.#stops && this.startScanning()
  }
}

/**
 * The called function's answer isn't used: the pieces are counted from the cart itself. From 3
 * before to 5 after, the banner says +2, and a refused code leaves the total equal and shows none.
 */
function sell(code: string): void {
  const before = posStore.getTotals().totalQty
  callGlobal('processScannedBarcode', code)
  const added = posStore.getTotals().totalQty - before
  if (added > 0) showAddedBanner(added)
}

export const scannerModalWidget = new ScannerModalWidget()
