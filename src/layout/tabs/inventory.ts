/*
 * Builds the markup of the product catalogue tab: a search line with a sort choice, a toolbar, the
 * product table, an empty state and a bar for selected products. The pieces are assembled once,
 * when the module loads, and the table body starts without products. Behaviour is attached by
 * name: controls carry action names and data, and the ids mark the places that are filled or
 * changed later.
 */
import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { controlAttributes } from '../../markup/attributes.js'
import { button, type Choice, iconButton, searchField, selectField } from '../../markup/controls.js'
import { emptyState, figureCaption, plainTableFrame } from '../../markup/records.js'

/**
 * Each value joins a column and a direction. The columns name, price and stock are the same ones
 * that the sort buttons in the table head use, so the two must be kept in step.
 */
const SORT_KEYS: readonly Choice[] = [
  { value: 'name-asc', text: 'Nama (A - Z)' },
  { value: 'name-desc', text: 'Nama (Z - A)' },
  { value: 'price-desc', text: 'Harga (Termahal - Termurah)' },
  { value: 'price-asc', text: 'Harga (Termurah - Termahal)' },
  { value: 'stock-desc', text: 'Stok (Terbanyak - Paling Sedikit)' },
  { value: 'stock-asc', text: 'Stok (Paling Sedikit - Terbanyak)' },
]

/**
 * Shared by the field and both of its buttons, which name it as their target; a change of the id
 * here reaches all three.
 */
const SEARCH = 'inventory-search-input'

/**
 * Clearing the field names render-inventory as the step to follow, so the button that shows the
 * whole catalogue asks for a new table as well as an empty field.
 */
const search = searchField({
  id: SEARCH,
  label: 'Cari produk',
  placeholder: 'Cari produk / barcode...',
  input: 'debounce-inventory-search',
  actions: safeHtml`
    ${iconButton('list', 'Lihat Seluruh Produk Toko', {
      click: 'clear-target-input',
      data: { 'target-id': SEARCH, 'after-clear': 'render-inventory', focus: true },
    })}
    ${iconButton('camera', 'Scan Barcode Kemasan dengan Kamera HP / Laptop', {
      click: 'open-barcode-scanner',
      data: { 'target-id': SEARCH },
    })}`,
})

/**
 * Stock count, goods receipt and repacking share one action and differ in the dialog id that they
 * pass along.
 */
const tools = safeHtml`<div class="toolbar">
  ${button('Tambah Produk', { tone: 'primary', icon: 'add', click: 'open-product-modal' })}
  ${button('Impor Produk', { icon: 'spreadsheet', click: 'open-import-modal' })}
  ${button('Cetak Label', { icon: 'tag', click: 'open-batch-print', data: { mode: 'shelf' } })}
  ${button('SO Toko', { icon: 'checklist', click: 'open-vel-modal', data: { 'modal-id': 'vel-modal-so' } })}
  ${button('Mutasi LPB', { icon: 'truck', click: 'open-vel-modal', data: { 'modal-id': 'vel-modal-lpb' } })}
  ${button('Repacking', { icon: 'package-open', click: 'open-vel-modal', data: { 'modal-id': 'vel-modal-repack' } })}
</div>`

/**
 * Has no visible caption, so the label is what tells a screen reader what the box does.
 */
const selectAll = safeHtml`<input type="checkbox"${controlAttributes({
  id: 'inventory-select-all',
  title: 'Pilih Semua Produk',
  label: 'Pilih Semua Produk',
  change: 'toggle-select-all-inventory',
})} />`

/** The arrow of the column that orders the table is tinted. */
function sortable(caption: string, column: string, sorted = false): SafeHtml {
  // The column goes into both the hook and the icon's id: 'price' gives the data sort-col=price
  // and the id sort-icon-price, by which the arrow can be found.
  const hooks = controlAttributes({ click: 'toggle-inventory-sort', data: { 'sort-col': column } })
  return safeHtml`<button type="button" class="sort-button"${hooks}>${caption} <span id="sort-icon-${column}" data-tone="${sorted ? 'brand' : 'plain'}">${sorted ? '▲' : '↕'}</span></button>`
}

/**
 * The name column starts out marked as sorted upwards, in line with name-asc, the first entry of
 * the sort choice. The captions set the order of the columns, so rows put into
 * inventory-table-body need seven cells in this order.
 */
const products = plainTableFrame(
  [
    selectAll,
    'No',
    sortable('Nama Produk & Barcode', 'name', true),
    figureCaption('Harga Beli'),
    figureCaption(sortable('Harga Jual', 'price')),
    figureCaption(sortable('Stok', 'stock')),
    'Aksi',
  ],
  'inventory-table-body',
)

/** Narrow screens leave out the marked word. */
const batchBar = safeHtml`<div id="inventory-batch-bar" class="batch-bar hidden">
  <output id="inventory-batch-count">0 produk dipilih</output>
  ${button(safeHtml`<span class="wide-only">Cetak </span>Label Harga`, {
    icon: 'tag',
    click: 'open-batch-print',
    data: { mode: 'shelf' },
  })}
  ${button(safeHtml`<span class="wide-only">Cetak </span>Stiker Barcode`, {
    icon: 'barcode',
    click: 'open-batch-print',
    data: { mode: 'sticker' },
  })}
  ${button(safeHtml`Hapus<span class="wide-only"> Terpilih</span>`, {
    tone: 'danger',
    icon: 'delete',
    title: 'Hapus Semua Produk yang Dipilih',
    click: 'execute-batch-delete-products',
  })}
  ${button('Batal', { tone: 'quiet', title: 'Batalkan Pilihan', click: 'clear-inventory-selection' })}
</div>`

/**
 * Starts hidden, like the batch bar inside it. The pieces used here are constants read at load
 * time and have to be declared above this point.
 */
export const inventoryTab = safeHtml`<section id="tab-inventory" class="tab-page hidden">
  <header class="tab-heading">
    <h2>Katalog Seluruh Produk Toko</h2>
    <p>Daftar lengkap seluruh produk toko siap transaksi kasir.</p>
  </header>
  <div class="search-line">
    ${search}
    ${selectField({ id: 'inventory-sort-select', label: 'Sortir:', choices: SORT_KEYS, change: 'inventory-sort' })}
  </div>
  ${tools}
  ${products}
  ${emptyState('Produk tidak ditemukan', 'Ubah pencarian atau tambah produk.')}
  ${batchBar}
</section>`
