/*
 * Builds a three-tab dialog for stock movements: entering a multi-line goods receipt, browsing
 * earlier receipts, and recording damaged or lost goods. The first panel starts visible and the
 * other two hidden. In the entry panel, data runs from the supplier and invoice fields, through a
 * chosen product with quantity and cost, into a draft table, and then to the save buttons in the
 * footer. Tables and totals start empty or at zero, and their ids are the points where values go
 * in.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, dateField, numberField, priceField, selectField, textField } from '../../../markup/controls.js'
import { closeIcon, dialog, tabBar } from '../../../markup/dialog.js'
import { cameraSearch } from '../../../markup/product_search.js'
import { figureCaption, tableFrame } from '../../../markup/records.js'

const ID = 'modal-mutations'

/**
 * KREDIT comes first and nothing is marked as chosen, so a native select starts on credit.
 */
const PAYMENT_TYPES = [
  { value: 'KREDIT', text: 'Kredit / Tempo' },
  { value: 'TUNAI', text: 'Tunai / Cash' },
  { value: 'TRANSFER', text: 'Transfer Bank' },
]

/**
 * The supplier stays free text: the list attribute ties it to the datalist by id, which offers
 * suggestions without limiting what can be typed. The datalist starts empty, and typing sends the
 * action that refreshes it.
 */
const invoice = safeHtml`<section class="stack">
  <h3>Informasi Dokumen LPB</h3>
  <div class="halves">
    ${textField({
      id: 'legacy-lpb-supplier-name',
      label: 'Nama Supplier',
      required: true,
      placeholder: 'Cth: CV Sumber Makmur',
      input: 'refresh-lpb-supplier-list',
      attributes: { list: 'lpb-suppliers-list', autocomplete: 'off' },
    })}
    <datalist id="lpb-suppliers-list"></datalist>
    ${textField({
      id: 'legacy-lpb-invoice-no',
      label: 'No. Faktur / Invoice',
      placeholder: 'Cth: INV/2026/09/001',
      code: 'number',
    })}
    ${selectField({ id: 'legacy-lpb-payment-type', label: 'Jenis Pembayaran', choices: PAYMENT_TYPES })}
    ${textField({
      id: 'lpb-note',
      label: 'Catatan',
      optional: true,
      placeholder: 'Catatan pengiriman, kondisi barang, dll.',
    })}
  </div>
</section>`

/**
 * The chosen product is held in a hidden id input and shown in a strip that starts hidden, apart
 * from the search text. Enter on the quantity sends focus-select-lpb-hpp, while Enter on the cost
 * sends the same add-lpb-draft-item as the button, so a line can be added from the keyboard.
 * Quantity starts at its minimum of 1, and a cost of 0 is within range.
 */
const newLine = safeHtml`<section class="entry">
  <div class="heading"><h3>+ Tambah Item ke LPB</h3><small>Ketik nama / scan barcode / pakai kamera</small></div>
  ${cameraSearch('legacy-lpb-product-search')}
  <input type="hidden" id="lpb-selected-product-id" />
  <div id="lpb-selected-product-info" class="strip hidden" data-tone="ok">
    <strong id="lpb-selected-product-label"></strong>
    ${button('Batal Pilih', { tone: 'quiet', click: 'clear-lpb-product-selection' })}
  </div>
  <div class="entry-line">
    ${numberField({
      id: 'lpb-item-qty',
      label: 'Qty Terima',
      required: true,
      value: 1,
      enter: 'focus-select-lpb-hpp',
      attributes: { min: 1, inputmode: 'numeric' },
    })}
    ${priceField({
      id: 'lpb-item-hpp',
      label: 'HPP Masuk / Beli (Rp/pcs)',
      required: true,
      value: 0,
      enter: 'add-lpb-draft-item',
      attributes: { min: 0, step: 100 },
    })}
    ${button('+ Tambah', { click: 'add-lpb-draft-item' })}
  </div>
</section>`

/**
 * Rows put into lpb-draft-table-body need five cells in this order; figureCaption is used for the
 * three number columns.
 */
const LINE_CAPTIONS = ['Produk', figureCaption('Qty'), figureCaption('HPP/pcs'), figureCaption('Subtotal'), 'Hapus']

const draft = safeHtml`<section class="stack">
  <div class="heading"><h3>Keranjang LPB (Draft)</h3><small id="lpb-draft-summary"></small></div>
  ${tableFrame(LINE_CAPTIONS, 'lpb-draft-table-body', 'Belum ada item. Tambahkan produk di atas.')}
</section>`

const HISTORY_CAPTIONS = [
  'No. LPB',
  'Tanggal',
  'Supplier',
  'No. Faktur',
  figureCaption('SKU'),
  figureCaption('Total Qty'),
  figureCaption('Total Nilai'),
  'Aksi',
]

/**
 * The supplier and both dates send the same render-lpb-history, so its handler has to read all
 * three fields by id to combine them.
 */
const history = safeHtml`<div id="lpb-tab-2" class="stack hidden">
  <div class="columns">
    ${textField({
      id: 'lpb-filter-supplier',
      label: 'Filter Supplier',
      placeholder: 'Cari nama supplier...',
      input: 'render-lpb-history',
    })}
    ${dateField({ id: 'lpb-filter-date-from', label: 'Dari Tanggal', change: 'render-lpb-history' })}
    ${dateField({ id: 'lpb-filter-date-to', label: 'Sampai Tanggal', change: 'render-lpb-history' })}
  </div>
  ${tableFrame(HISTORY_CAPTIONS, 'lpb-history-table-body', 'Belum ada riwayat LPB.')}
</div>`

/**
 * The product select starts with no choices and has to be filled before a record can name a
 * product.
 */
const damagedGoods = safeHtml`<div id="lpb-tab-3" class="stack split hidden">
  <section class="entry">
    <h3>Catat Barang Rusak / Expired / Hilang</h3>
    ${selectField({ id: 'mut-product-select', label: 'Pilih Produk', choices: [] })}
    <div class="columns">
      ${numberField({ id: 'mut-qty', label: 'Jumlah (Qty)', value: 1, attributes: { min: 1, inputmode: 'numeric' } })}
      ${textField({
        id: 'mut-note',
        label: 'Keterangan / Alasan',
        placeholder: 'Cth: Expired bulan ini, kemasan rusak, dll.',
      })}
    </div>
    <div class="form-end">
      ${button('Catat Barang Rusak', { tone: 'primary', icon: 'package-less', click: 'save-stock-mutation', once: true })}
    </div>
  </section>
  <section class="stack">
    <h3>Riwayat Log Barang Rusak / Keluar</h3>
    ${tableFrame(
      ['Waktu', 'Nama Produk', 'Jenis', figureCaption('Qty'), 'Keterangan', 'Petugas'],
      'mutations-table-body',
      'Belum ada catatan barang rusak.',
    )}
  </section>
</div>`

/**
 * The ids under shows must match the panel ids in the body. Both save buttons send
 * process-save-lpb and differ in data.print. The draft totals and these buttons lie in the footer,
 * outside the three panels, so the shows lists do not cover them.
 */
export const olderGoodsReceiptDialog = dialog({
  id: ID,
  layer: 60,
  onScan: 'pick',
  width: 'table',
  modalBackdrop: true,
  noPrint: true,
  title: 'Penerimaan & Mutasi Barang',
  subtitle: 'Input faktur LPB multi-item, riwayat supplier, dan catatan barang rusak',
  headerActions: closeIcon(ID, 'close-modal', 'Tutup mutasi barang'),
  tabs: tabBar('older-lpb', [
    { text: 'LPB Baru', id: 'lpb-tab-1-btn', click: 'switch-lpb-tab', tab: '1', shows: ['lpb-tab-1'] },
    { text: 'Riwayat LPB', id: 'lpb-tab-2-btn', click: 'switch-lpb-tab', tab: '2', shows: ['lpb-tab-2'] },
    { text: 'Barang Rusak', id: 'lpb-tab-3-btn', click: 'switch-lpb-tab', tab: '3', shows: ['lpb-tab-3'] },
  ]),
  body: safeHtml`<div id="lpb-tab-1" class="stack split"><div class="stack">${invoice}${newLine}</div>${draft}</div>${history}${damagedGoods}`,
  footer: safeHtml`
    <div id="lpb-draft-totals" class="footer-status running-totals">
      <span>SKU: <output id="lpb-total-sku">0</output></span>
      <span>Qty: <output id="lpb-total-qty">0</output></span>
      <span>Total: <output id="lpb-total-rp">Rp 0</output></span>
    </div>
    ${button('Simpan LPB', { icon: 'save', click: 'process-save-lpb', data: { print: false } })}
    ${button('Simpan & Cetak', {
      tone: 'primary',
      icon: 'printer',
      click: 'process-save-lpb',
      data: { print: true },
    })}`,
})
