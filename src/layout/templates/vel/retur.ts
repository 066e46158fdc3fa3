/*
 * Builds the dialog for returning goods from an earlier sale, with a form tab and a history tab.
 * The form goes from receipt number to item choice to reason, and the footer shows the resulting
 * refund beside the button that processes it. The footer belongs to the form tab, so amounts and
 * button go away with it. Items, recent receipts and history rows are placed later into containers
 * found by id.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, type Choice, fieldGroup, searchField, selectField, textField } from '../../../markup/controls.js'
import { closeButton, dialog, tabBar } from '../../../markup/dialog.js'
import { card, figureCaption, tableFrame } from '../../../markup/records.js'

const ID = 'vel-modal-retur'

/**
 * Value and text are separate so the wording on screen can change without changing the recorded
 * reason. The first entry shows this: the screen speaks of leaking or stale packs, the value of
 * damaged packaging or a factory defect.
 */
const REASONS: readonly Choice[] = [
  { value: 'Kemasan Rusak / Cacat Pabrik', text: 'Kemasan Bocor / Melempem (Cacat Pabrik)' },
  { value: 'Salah Ambil Varian Rasa oleh Pembeli', text: 'Salah Ambil Varian Rasa oleh Pembeli' },
  { value: 'Salah Input Qty Kasir', text: 'Salah Input Qty Kasir' },
  { value: 'Kadaluarsa / Expired', text: 'Produk Kadaluarsa' },
  { value: 'Lain-lain', text: 'Lain-lain' },
]

/**
 * Enter in the field and the search button name the same action, so both look up the receipt
 * alike. The recent receipts offer a way to choose without typing. The item list holds a hint
 * until a receipt is found, and a rendering of items has to replace it.
 */
const form = safeHtml`<div id="vel-retur-tab-content-form" class="stack">
  ${textField({
    id: 'vel-retur-invoice-input',
    label: 'Nomor struk pembeli',
    placeholder: 'Masukkan ID struk TRX-...',
    enter: 'search-vel-transaction-retur',
    code: 'number',
    attributes: { autocomplete: 'off' },
    actions: button('Cari', { tone: 'quiet', icon: 'search', click: 'search-vel-transaction-retur' }),
  })}
  ${fieldGroup('Struk terakhir:', safeHtml`<div id="vel-retur-recent-chips" class="recent-sales"></div>`)}
  ${card(
    safeHtml`<div id="vel-retur-items-container" class="list">
      <small class="field-note">Masukkan nomor struk transaksi atau pilih struk terakhir di atas.</small>
    </div>`,
    { heading: 'Pilih barang yang diretur' },
  )}
  ${selectField({ id: 'vel-retur-reason', label: 'Alasan retur / komplain', choices: REASONS })}
</div>`

/**
 * Two amounts are kept apart: the value of the goods and the cash handed back. They may differ,
 * and the empty `vel-retur-refund-terms` span leaves room beside the first to explain why. If
 * goods worth 50000 are returned and 10000 of that was never paid, the cash figure would be 40000.
 * Both start at `Rp 0`.
 */
const sum = safeHtml`<small class="sum-terms">
  Nilai barang <span id="vel-retur-total-refund">Rp 0</span><span id="vel-retur-refund-terms"></span>
</small>
<div class="sum">
  <div><strong>Uang kembali ke konsumen</strong><small>Stok otomatis kembali</small></div>
  <output id="vel-retur-cash-refund">Rp 0</output>
</div>`

/**
 * Search acts on each input, while the reload button names the render action directly. The table
 * is given five headings, so rows put into `vel-retur-history-tbody` need five cells in the same
 * order.
 */
const history = safeHtml`<div id="vel-retur-tab-content-history" class="stack hidden">
  <div class="search-line">
    ${searchField({
      id: 'vel-retur-history-search',
      code: 'number',
      label: 'Cari riwayat retur',
      placeholder: 'Cari nomor retur / invoice asal...',
      input: 'search-vel-retur-history',
    })}
    ${button('Muat ulang', { icon: 'refresh', click: 'render-returns-history' })}
  </div>
  ${tableFrame(
    ['No. retur', 'Waktu', 'No. struk asal', figureCaption('Total refund'), 'Aksi'],
    'vel-retur-history-tbody',
    'Belum ada riwayat retur',
  )}
</div>`

/**
 * Stays open on a backdrop click, so a return half filled in is not lost by accident. `footerId`
 * repeats the id listed under the form tab's `shows`; the history tab omits it, so refund sum and
 * process button are tied to the form.
 */
export const returDialog = dialog({
  id: ID,
  layer: 60,
  keptOpenOn: 'backdrop',
  width: 'table',
  title: 'Retur belanja',
  subtitle: 'Pengembalian barang dan uang kembali',
  tabs: tabBar('retur', [
    {
      text: 'Form retur baru',
      id: 'vel-retur-tab-btn-form',
      click: 'switch-vel-retur-tab',
      tab: 'form',
      shows: ['vel-retur-tab-content-form', 'vel-retur-footer-form'],
    },
    {
      text: 'Riwayat retur',
      id: 'vel-retur-tab-btn-history',
      click: 'switch-vel-retur-tab',
      tab: 'history',
      shows: ['vel-retur-tab-content-history'],
    },
  ]),
  body: safeHtml`${form}${history}`,
  footerId: 'vel-retur-footer-form',
  footer: safeHtml`${sum}
    ${closeButton('Batal', ID, 'close-vel-modal')}
    ${button('Proses retur dan cetak nota', { tone: 'primary', icon: 'printer', click: 'process-vel-retur' })}`,
})
