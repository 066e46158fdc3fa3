/*
 * Builds the dialog for receiving goods against a supplier invoice. The form tab reads from top to
 * bottom as the work goes: invoice details, then one product line at a time with cost and
 * quantity, which is added to a draft list. The footer sums the draft and saves it, and a second
 * tab lists earlier receipts. Nothing is calculated here, and the zero totals are starting text.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, numberField, priceField, selectField, textField } from '../../../markup/controls.js'
import { dialog, tabBar } from '../../../markup/dialog.js'
import { productSearch } from '../../../markup/product_search.js'
import { emptyState } from '../../../markup/records.js'

const ID = 'vel-modal-lpb'

/**
 * The value identifies the payment type, while the text adds an explanation for the user and can
 * change without touching the code.
 */
const PAYMENT_TYPES = [
  { value: 'TUNAI', text: 'TUNAI (Lunas Kasir/Toko)' },
  { value: 'KREDIT', text: 'KREDIT / TEMPO (Hutang Dagang)' },
  { value: 'TRANSFER', text: 'TRANSFER BANK (Pusat/Owner)' },
  { value: 'KONSINYASI', text: 'KONSINYASI (Titip Jual)' },
]

/**
 * The datalist id must equal the list attribute of the supplier field, or the suggestions are
 * lost. The note under the payment type reminds the user that an invoice paid from the drawer has
 * to be recorded as a cash withdrawal as well.
 */
const invoice = safeHtml`<div class="halves">
  ${textField({
    id: 'lpb-invoice-no',
    label: 'Nomor faktur supplier',
    placeholder: 'Contoh: INV-10294',
    code: 'number',
  })}
  ${textField({
    id: 'lpb-supplier-name',
    label: 'Supplier / distributor',
    placeholder: 'Pilih / ketik nama supplier...',
    attributes: { list: 'lpb-supplier-suggestions', autocomplete: 'off' },
  })}
  <datalist id="lpb-supplier-suggestions"></datalist>
  ${selectField({
    id: 'lpb-payment-type',
    label: 'Pembayaran faktur',
    choices: PAYMENT_TYPES,
    note: 'Dibayar dari laci? Catat juga di "Tarik Kas / Drop".',
  })}
  ${textField({
    id: 'lpb-note-input',
    label: 'Catatan penerimaan',
    optional: true,
    placeholder: 'Contoh: Tempo 14 hari, sales Pak Budi',
  })}
</div>`

/**
 * The quantity shows 1 as a placeholder, not as a value, so the field is really empty until
 * something is typed. The code behind the add button has to decide what an empty quantity means.
 */
const newLine = safeHtml`<div class="entry">
  ${productSearch('lpb')}
  <div class="entry-line">
    ${priceField({ id: 'lpb-cost-input', label: 'HPP satuan (Rp):', placeholder: 'HPP Satuan' })}
    ${numberField({ id: 'lpb-qty-input', label: 'Qty:', placeholder: '1', attributes: { inputmode: 'numeric' } })}
    ${button('Tambah', { icon: 'add', click: 'add-lpb-item-search' })}
  </div>
</div>`

/**
 * The empty message sits inside the container, so replacing the container's content with draft
 * lines removes it, and emptying the draft means putting it back.
 */
const draft = safeHtml`<section class="stack">
  <div class="heading"><h3>Rincian barang diterima di faktur</h3></div>
  <div id="lpb-draft-container" class="list">
    ${emptyState('Belum ada produk ditambahkan ke faktur penerimaan ini.')}
  </div>
</section>`

const sum = safeHtml`<div class="sum">
  <div><strong id="lpb-summary-sku-info">0 SKU, 0 Total Qty</strong><small>Stok otomatis naik</small></div>
  <output id="lpb-summary-total-val">Rp 0</output>
</div>`

const history = safeHtml`<div id="lpb-tab-content-history" class="stack hidden">
  <div class="heading"><h3>Daftar faktur LPB masuk</h3><small>Stok otomatis terbarui</small></div>
  <div id="lpb-history-container" class="list"></div>
</div>`

/**
 * The footer is a single block named by footerId, and only the form tab lists it, since the totals
 * and save button have no meaning for the history. Cancelling goes through its own action and not
 * the shared close action. The Ctrl+Enter title is just a hint on the button and does not bind the
 * keys.
 */
export const goodsReceiptDialog = dialog({
  id: ID,
  layer: 60,
  onScan: 'pick',
  keptOpenOn: 'backdrop',
  width: 'table',
  title: 'Penerimaan barang (LPB)',
  subtitle: 'Input faktur supplier dan tambah stok',
  tabs: tabBar('lpb', [
    {
      text: 'Input baru',
      id: 'lpb-tab-btn-form',
      click: 'switch-vel-lpb-tab',
      tab: 'form',
      shows: ['lpb-tab-content-form', 'lpb-modal-footer'],
    },
    {
      text: 'Riwayat LPB',
      id: 'lpb-tab-btn-history',
      click: 'switch-vel-lpb-tab',
      tab: 'history',
      shows: ['lpb-tab-content-history'],
    },
  ]),
  body: safeHtml`<div id="lpb-tab-content-form" class="stack split"><div class="stack">${invoice}${newLine}</div>${draft}</div>${history}`,
  footerId: 'lpb-modal-footer',
  footer: safeHtml`${sum}
    ${button('Batal', { click: 'cancel-vel-lpb' })}
    ${button('Simpan dan cetak faktur', { tone: 'primary', icon: 'printer', title: 'Ctrl+Enter', click: 'save-vel-lpb' })}`,
})
