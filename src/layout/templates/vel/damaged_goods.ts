/*
 * Builds the markup of a dialog for damaged stock, with one pane for writing goods off at the
 * shop's cost, one for returning them to a supplier, and one for history and open claims. The
 * panes are constants evaluated once on import, so a constant used in a template has to be
 * declared above it. They sit in the page together, with the tabs switching between them by
 * element id. Stock, cost and list contents start as placeholders, and buttons carry action names
 * instead of handlers, so ids and action names are the contract with the code that drives the
 * dialog.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { button, numberField, selectField, textField } from '../../../markup/controls.js'
import { closeButton, dialog, partFooter, tabBar } from '../../../markup/dialog.js'
import { icon } from '../../../markup/icons.js'
import { productSearch } from '../../../markup/product_search.js'
import { badge, figureRow, item, notice } from '../../../markup/records.js'

const ID = 'vel-modal-waste'

/**
 * Bare strings with no separate code, unlike COMPENSATIONS below, so the wording is the only thing
 * that identifies a reason. Rewording an entry also changes what a chosen reason can be matched
 * on.
 */
const REASONS = [
  'Kadaluarsa / Expired',
  'Rusak Kemasan / Pecah',
  'Melempem / Bocor Angin',
  'Hancur / Terinjak',
  'Lainnya',
]

/**
 * The value is the code that identifies the choice and the text is only its label, so labels can
 * be reworded while the codes must stay as they are.
 */
const COMPENSATIONS = [
  { value: 'REPLACE_GOODS', text: 'Tukar Barang Baru' },
  { value: 'CREDIT_NOTE', text: 'Potong Faktur / Uang' },
]

/**
 * The prefix keeps the two product cards apart, since both are in the page at once: 'waste' gives
 * waste-product-name, waste-current-stock and waste-current-cost, while 'sup-return' gives
 * sup-return-product-name and so on. It is the same string passed to productSearch in that pane,
 * so change both together. Stock and cost start at zero until a product is picked.
 */
function chosenProduct(prefix: 'waste' | 'sup-return', name: string, mark: SafeHtml): SafeHtml {
  return item({
    picture: icon('package'),
    title: safeHtml`<span id="${prefix}-product-name">${name}</span>`,
    lines: [
      safeHtml`<span id="${prefix}-current-stock">Stok: 0 Bks</span> · <span id="${prefix}-current-cost">HPP: Rp 0</span>`,
    ],
    actions: mark,
  })
}

/**
 * The one pane without the hidden class, so it must stay the pane of the first tab. The simulation
 * rows are written to agree with the starting quantity: value 1 matches '-1 Bks', and the loss
 * reads Rp 0 because no product is chosen yet. Changing the default quantity means changing the
 * stock text too.
 */
const writeOff = safeHtml`<div id="vel-waste-pane-pemusnahan" class="stack">
  <div class="halves goods-form">
    <div class="stack">
      ${notice(
        safeHtml`<strong>Beban kerugian toko (pemusnahan fisik)</strong><br />Barang dibuang / kedaluwarsa. Nilai HPP menjadi beban susut yang mengurangi laba bersih toko.`,
        { tone: 'bad', icon: 'warning' },
      )}
      ${productSearch('waste')}
      ${chosenProduct('waste', 'Pilih Produk Rusak...', badge('BAP Waste', { tone: 'bad' }))}
    </div>
    <div class="stack">
      <div class="columns">
        ${numberField({
          id: 'waste-qty-input',
          label: 'Qty dibuang',
          value: 1,
          input: 'update-vel-waste-calc',
          attributes: { min: 1, inputmode: 'numeric' },
        })}
        ${selectField({ id: 'waste-reason-select', label: 'Alasan kerusakan', choices: REASONS })}
      </div>
      ${textField({
        id: 'waste-notes-input',
        label: 'Keterangan tambahan',
        placeholder: 'Contoh: Ditemukan kempes di rak gondola...',
      })}
      <section class="entry">
        <h3>Dampak buku kas dan laba</h3>
        <div>
          ${figureRow('Stok berkurang', '-1 Bks', { id: 'waste-sim-stock' })}
          ${figureRow('Beban kerugian modal (HPP)', '-Rp 0 (Kerugian Toko)', { id: 'waste-sim-loss' })}
        </div>
      </section>
    </div>
  </div>
  ${partFooter(safeHtml`
    ${closeButton('Batal', ID, 'close-vel-modal')}
    ${button('Simpan dokumen BAP', { tone: 'primary', icon: 'save', click: 'save-vel-waste' })}`)}
</div>`

/**
 * The supplier field finds its suggestions through the list attribute, which must equal the id of
 * the datalist below it. A datalist only suggests, so a name outside it can still be typed. The
 * loss row has no id because its figure is fixed: the distributor bears the cost whatever the
 * quantity, and only the stock row needs updating.
 */
const supplierReturn = safeHtml`<div id="vel-waste-pane-retur" class="stack hidden">
  <div class="halves goods-form">
    <div class="stack">
      ${notice(
        safeHtml`<strong>Klaim distributor (toko tidak rugi)</strong><br />Barang diserahkan ke sales supplier. Laba toko tidak berkurang karena toko menerima ganti barang baru atau potong faktur.`,
        { tone: 'ok', icon: 'shield' },
      )}
      ${textField({
        id: 'sup-return-supplier-name',
        label: 'Nama supplier / distributor tujuan',
        placeholder: 'Contoh: PT Sumber Pangan / CV Jaya',
        attributes: { list: 'sup-return-suppliers-datalist', autocomplete: 'off' },
      })}
      <datalist id="sup-return-suppliers-datalist"></datalist>
      ${productSearch('sup-return')}
      ${chosenProduct('sup-return', 'Pilih Produk Retur...', badge('Klaim Supplier', { tone: 'ok' }))}
    </div>
    <div class="stack">
      <div class="columns">
        ${numberField({
          id: 'sup-return-qty-input',
          label: 'Qty diretur',
          value: 1,
          input: 'update-vel-sup-return-calc',
          attributes: { min: 1, inputmode: 'numeric' },
        })}
        ${selectField({ id: 'sup-return-compensation-select', label: 'Bentuk kompensasi', choices: COMPENSATIONS })}
      </div>
      ${textField({
        id: 'sup-return-notes-input',
        label: 'Keterangan / alasan retur',
        placeholder: 'Contoh: Cacat kemasan dari pabrik / segel bocor...',
      })}
      <section class="entry">
        <h3>Status buku kas dan inventori</h3>
        <div>
          ${figureRow('Stok keluar sementara', '-1 Bks (Menunggu Penggantian)', { id: 'sup-return-sim-stock' })}
          ${figureRow('Beban kerugian toko', 'Rp 0 (100% Ditanggung Distributor)')}
        </div>
      </section>
    </div>
  </div>
  ${partFooter(safeHtml`
    ${closeButton('Batal', ID, 'close-vel-modal')}
    ${button('Buat surat retur supplier', { tone: 'primary', icon: 'return', click: 'save-vel-supplier-return' })}`)}
</div>`

/**
 * A second tab bar nested inside a pane. The tab name 'klaim' occurs at both levels, so the inner
 * bar has its own action and its own ids: waste-subpane-klaim is the list of claims, while
 * vel-waste-pane-klaim is this whole pane. Mixing them up would hide the surrounding pane instead
 * of switching the list.
 */
const claims = safeHtml`<div id="vel-waste-pane-klaim" class="stack hidden">
  ${tabBar(
    'waste-history',
    [
      {
        text: 'Klaim retur supplier',
        id: 'waste-subtab-btn-klaim',
        click: 'switch-vel-waste-history-subtab',
        tab: 'klaim',
        data: { subtab: 'klaim' },
        shows: ['waste-subpane-klaim'],
      },
      {
        text: 'Riwayat pemusnahan BAP',
        id: 'waste-subtab-btn-bap',
        click: 'switch-vel-waste-history-subtab',
        tab: 'bap',
        data: { subtab: 'bap' },
        shows: ['waste-subpane-bap'],
      },
    ],
    'pills',
  )}
  <div id="waste-subpane-klaim" class="stack">
    <p class="field-note">Saat sales distributor mengantarkan barang pengganti baru, tekan tombol Terima barang pengganti di bawah agar stok otomatis bertambah.</p>
    <div id="sup-return-claims-list" class="list"></div>
  </div>
  <div id="waste-subpane-bap" class="stack hidden">
    <p class="field-note">Daftar dokumen Berita Acara Pemusnahan (BAP Waste) barang rusak/expired yang telah dipotong dari stok toko.</p>
    <div id="waste-bap-history-list" class="list"></div>
  </div>
  ${partFooter(closeButton('Tutup', ID, 'close-vel-modal'))}
</div>`

/**
 * There is no shared footer here, because the panes bring their own through partFooter and the
 * buttons therefore change along with the pane. The ids under shows must match the pane ids above.
 * The badge in the third tab starts hidden at 0, so no count is displayed before there is one to
 * report.
 */
export const damagedGoodsDialog = dialog({
  id: ID,
  layer: 60,
  onScan: 'pick',
  width: 'table',
  title: 'Barang rusak (BAP)',
  subtitle: 'Pemusnahan toko dan klaim distributor',
  tabs: tabBar('waste', [
    {
      text: 'Pemusnahan',
      id: 'vel-waste-tab-pemusnahan',
      click: 'switch-vel-waste-tab',
      tab: 'pemusnahan',
      shows: ['vel-waste-pane-pemusnahan'],
    },
    {
      text: 'Retur supplier',
      id: 'vel-waste-tab-retur',
      click: 'switch-vel-waste-tab',
      tab: 'retur',
      shows: ['vel-waste-pane-retur'],
    },
    {
      text: safeHtml`Riwayat dan klaim ${badge('0', { id: 'vel-waste-pending-badge', tone: 'brand', hidden: true })}`,
      id: 'vel-waste-tab-klaim',
      click: 'switch-vel-waste-tab',
      tab: 'klaim',
      shows: ['vel-waste-pane-klaim'],
    },
  ]),
  body: safeHtml`${writeOff}${supplierReturn}${claims}`,
})
