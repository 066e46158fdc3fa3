/*
 * Draws the scanner sheet and keeps no state of its own beyond the timer of the banner. The widget
 * calls in with the mode, the switch position or a number of pieces, while the cart figures are
 * read afresh from the stores at each drawing. Whoever changes the cart or the mode therefore has
 * to ask for a new drawing.
 */
import { findProduct, formatRupiah } from '../../domain/index.js'
import { productImageUrl } from '../../markup/product_image.js'
import { debounce } from '../../shell/debounce.js'
import { byId, setShown, setTone, writeFields, writeText } from '../../shell/page_elements.js'
import { posStore } from '../../store/live/cart_store.js'
import { pos } from '../../store/state/pos.js'

const BANNER_MS = 900

/**
 * Each call starts the wait anew: with a second scan 500 ms after the first, the banner goes 1400
 * ms after the first and doesn't blink between them.
 */
const hideBannerSoon = debounce(() => setShown('pos-scan-feedback', false), BANNER_MS)

/** With a title the sheet reads one code for another dialog; without one it sells. */
export function drawScannerMode(fillTitle: string | null): void {
  const sells = fillTitle === null
  writeText('pos-camera-scanner-title', fillTitle ?? 'Pemindai Barcode Kamera')
  writeText(
    'pos-camera-scanner-subtitle',
    sells ? 'Arahkan kamera ke barcode kemasan produk' : 'Arahkan kamera ke barcode produk untuk mengisi otomatis',
  )
  writeText('pos-camera-mode-badge', sells ? 'POS' : 'VEL')
  setTone('pos-camera-mode-badge', sells ? 'brand' : 'plain')
  writeText('pos-scanner-close-btn', sells ? 'Batal' : 'Tutup Pemindai')
  for (const id of ['pos-scanner-multiscan-card', 'pos-last-scanned-card', 'pos-scanner-pay-btn']) setShown(id, sells)
  setShown('pos-scan-feedback', false)
}

export function drawMultiScan(isOn: boolean): void {
  writeFields({ 'chk-pos-multi-scan': isOn })
  writeText(
    'pos-scanner-status-text',
    isOn ? 'MODE MULTI-SCAN AKTIF • SIAP PINDAI BERUNTUN' : 'MODE SINGLE-SCAN • TUTUP OTOMATIS SAAT TERPINDAI',
  )
}

/** The sheet covers the cart, so it shows the sum, and the last line: the one that its stepper changes. */
export function drawScannedCart(): void {
  const { grandTotal, totalQty } = posStore.getTotals()
  writeText('pos-scanner-live-total', formatRupiah(grandTotal))
  writeText('pos-scanner-live-count', `(${totalQty} pcs)`)

  // An empty cart gives undefined here, and each field below then falls back to its placeholder. A
  // row whose product isn't found still shows its own name, price and quantity.
  const row = posStore.items.at(-1)
  const product = row && findProduct(pos.products, row.productId, row.barcode)
  byId('pos-last-scanned-thumb', HTMLImageElement).src = productImageUrl(product ?? { name: '', category: '' })
  writeText('pos-last-scanned-name', row?.name ?? 'Belum ada produk yang discan')
  // An empty barcode shows the dash too, which ?? would let through as blank text.
  writeText('pos-last-scanned-barcode', row?.barcode || '-')
  writeText('pos-last-scanned-cat', product?.category ?? 'Umum')
  writeText('pos-last-scanned-price', formatRupiah(row?.appliedPrice))
  writeText('pos-last-scanned-stock', product?.stock ?? '-')
  writeText('pos-last-scanned-unit', row?.unit ?? 'Pcs')
  writeText('pos-last-scanned-qty', row?.qty ?? 1)
}

export function showAddedBanner(pieces: number): void {
  writeText('pos-scan-feedback-text', `+${pieces} Produk Berhasil Masuk`)
  setShown('pos-scan-feedback', true)
  hideBannerSoon()
}
