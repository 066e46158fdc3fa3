/*
 * Shows what a scanner has read, with the matching product and its price, as a trial without a
 * sale. The state lives in the page's fields alone: opening clears them, and each reading fills
 * the result and readies the input for the next.
 */
import { formatRupiah } from '../../domain/index.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import {
  byId,
  focusField,
  focusOnOpening,
  setShown,
  setTone,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { giveScanFeedback } from './scan_feedback.js'

const DIALOG = 'modal-scanner-test'
const INPUT = 'scanner-test-input'
const RESULT = 'scanner-test-result-box'

export function openScannerTestModal(): void {
  openModal(DIALOG)
  writeFields({ [INPUT]: '' })
  setShown(RESULT, false)
  focusOnOpening(INPUT)
}

/** Shows what a keyboard scanner has read, and how quickly. Nothing goes into the cart. */
export function handleScannerTestResult(scanned: string, intervalMs = 0): void {
  const code = scanned.trim()
  const holders = pos.products.filter(({ barcode, id }) => barcode === code || id.toLowerCase() === code.toLowerCase())
  // When several products share the code, an active one goes first. An inactive one is still shown
  // and not reported as unknown.
  const product = holders.find(({ isActive }) => isActive) ?? holders[0]
  writeText('scanner-test-code', code)
  // An interval of 0, also the default, gets a text without a speed.
  writeText(
    'scanner-test-speed',
    intervalMs > 0 ? `${intervalMs} ms (Hardware Scanner Cepat)` : 'Terbaca Valid (HID Keyboard)',
  )
  writeText('scanner-test-product', product?.name ?? '(Belum terdaftar di katalog produk toko)')
  setTone('scanner-test-product', product ? 'plain' : 'warn')
  writeText('scanner-test-price', product ? formatRupiah(product.priceA) : '-')
  setShown(RESULT, true)
  giveScanFeedback()
  // Emptied and focused again, so that the next code isn't appended to this one.
  writeFields({ [INPUT]: '' })
  focusField(INPUT)
  byId(RESULT).scrollIntoView({ block: 'nearest' })
}
