/*
 * Builds the label printing dialog as one static block of markup. Mode keys, paper settings and a
 * product picker share one column, and the preview container stands beside them. The fragments are
 * constants evaluated in order while the module loads, so each must be declared before the
 * template that embeds it. User input leaves as action names, while the empty lists, the counters
 * and the preview have ids through which they can be filled.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { button, keys, numberField, searchField, selectField } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { badge } from '../../../markup/records.js'

const ID = 'modal-print-label'

/**
 * The two keys send the same action and differ in data.mode. Shelf starts pressed, which matches
 * the initial text Cetak Label Harga on the Bluetooth button; changing the starting mode means
 * changing both.
 */
const modes = keys(
  2,
  button('Mode 1: Label harga', {
    id: 'btn-mode-shelf',
    note: 'Label harga (harga dan barcode)',
    pressed: true,
    click: 'switch-label-mode',
    data: { mode: 'shelf' },
  }),
  button('Mode 2: Stiker barcode', {
    id: 'btn-mode-sticker',
    note: 'Stiker barcode (tanpa harga)',
    pressed: false,
    click: 'switch-label-mode',
    data: { mode: 'sticker' },
  }),
)

/**
 * No entry is marked as chosen, so a native select starts on the first one, thermal-58; reordering
 * the list changes the default paper.
 */
const FORMATS = [
  { value: 'thermal-58', text: 'Thermal roll 58 mm (kertas struk)' },
  { value: 'thermal-80', text: 'Thermal roll 80 mm (kertas struk lebar)' },
  { value: 'sticker-50x30', text: 'Stiker roll 50x30 mm (direct thermal)' },
  { value: 'a4-grid', text: 'Kertas HVS / A4 grid (24 label)' },
]

/**
 * copiesButton(5) gives a key reading 5x that sends copies 5, so text and data come from one
 * number and cannot drift apart.
 */
function copiesButton(copies: number): SafeHtml {
  return button(`${copies}x`, { tone: 'quiet', click: 'set-label-copies', data: { copies } })
}

const paper = safeHtml`<div class="stack">
  ${selectField({
    id: 'label-print-format',
    label: 'Format printer / kertas',
    choices: FORMATS,
    change: 'label-format-change',
  })}
  ${numberField({
    id: 'label-print-copies',
    label: 'Jumlah salinan per produk',
    value: 1,
    change: 'render-label-preview',
    attributes: { min: 1, max: 500, inputmode: 'numeric' },
    actions: safeHtml`${copiesButton(5)}${copiesButton(10)}`,
  })}
</div>`

/**
 * The close key sends the toggle action with state false, whereas the opening button in products
 * sends the same action with no state.
 */
const picker = safeHtml`<div id="label-product-picker-panel" class="card hidden">
  ${searchField({
    id: 'label-picker-search',
    label: 'Cari produk',
    placeholder: 'Ketik nama produk / barcode...',
    input: 'filter-label-product-picker',
    actions: button('Scan', {
      tone: 'quiet',
      icon: 'camera',
      title: 'Scan Barcode Kamera untuk Cari & Pilih Produk',
      click: 'trigger-logistics-camera-scan',
      data: { context: 'label' },
    }),
  })}
  <div id="label-picker-product-list" class="list picker-list"></div>
  ${button('Tutup daftar', { click: 'toggle-label-product-picker', data: { state: false } })}
</div>`

/**
 * aria-expanded starts false because the panel in picker starts hidden, and aria-controls must
 * repeat that panel's id.
 */
const products = safeHtml`<section class="stack">
  <div class="heading">
    <h3>Pilihan produk</h3>
    <div class="btn-group">
      ${button('Semua', { click: 'select-all-labels-printing' })}
      ${button('Ada stok', { click: 'select-instock-labels-printing' })}
      ${button('Reset', { tone: 'quiet', click: 'clear-labels-selection' })}
    </div>
  </div>
  <button type="button" id="btn-toggle-label-picker" class="btn picker-toggle" data-tone="plain"
    aria-expanded="false" aria-controls="label-product-picker-panel" data-pos-action="toggle-label-product-picker">
    <span id="label-print-products-summary">0 produk dipilih</span><span id="label-picker-btn-text">Pilih produk</span>
  </button>
  ${picker}
</section>`

const preview = safeHtml`<section class="entry">
  <h3>Pratinjau realtime (skala 1:1)</h3>
  <div id="label-preview-container"></div>
</section>`

/**
 * The Bluetooth button's caption sits in a span with its own id, so the text can be swapped
 * without replacing the whole button.
 */
export const labelsDialog = dialog({
  id: ID,
  layer: 70,
  onScan: 'pick',
  keptOpenOn: 'backdrop',
  width: 'table',
  modalBackdrop: true,
  noPrint: true,
  title: safeHtml`Cetak harga dan barcode ${badge('Dual-Mode', { tone: 'brand' })}`,
  subtitle: 'Label harga minimarket (~3,8 cm) dan stiker barcode kemasan',
  body: safeHtml`<div class="label-work"><div class="stack">${modes}${paper}${products}</div>${preview}</div>`,
  footer: safeHtml`
    <p class="footer-status">Total: <output id="label-print-total-count">0</output> label</p>
    ${closeButton('Batal', ID, 'close-modal')}
    ${button('PDF / sistem', {
      icon: 'document',
      title: 'Buka dialog cetak sistem Android/PC atau simpan PDF',
      click: 'execute-print-labels-system',
    })}
    ${button(safeHtml`<span id="btn-label-raster-text">Cetak Label Harga</span>`, {
      id: 'btn-print-labels-bluetooth',
      tone: 'primary',
      icon: 'printer',
      title: 'Cetak label harga / barcode langsung ke printer Bluetooth (Standar Minimarket ~3.8cm)',
      click: 'execute-print-labels-bluetooth',
    })}`,
})
