/*
 * Builds the dialog for recording small shop expenses, with an entry form on one tab and the day's
 * total and list on the other. The form collects a source of funds, a category, an amount and a
 * required note. Source and preset amounts are buttons that pass their value along as data with
 * the action.
 */
import { EXPENSE_CATEGORIES, safeHtml } from '../../../domain/index.js'
import { button, fieldGroup, keys, moneyField, selectField, textField } from '../../../markup/controls.js'
import { closeButton, dialog, footerPart, tabBar } from '../../../markup/dialog.js'
import { notice, statTile } from '../../../markup/records.js'

const ID = 'vel-modal-expense'

/**
 * The label is for reading and the number is what the button hands over, so '25rb' sends 25000.
 * The const assertion keeps the entries as pairs, which lets the form unpack them with their types
 * intact.
 */
const PRESETS = [
  ['25rb', 25_000],
  ['50rb', 50_000],
  ['100rb', 100_000],
  ['200rb', 200_000],
] as const

/**
 * The two buttons act as one choice, so exactly one starts pressed. The drawer is the default, and
 * any change of default has to flip both flags.
 */
const source = fieldGroup(
  'Sumber dana pengeluaran',
  keys(
    2,
    button('Laci Kasir', {
      id: 'vel-expense-src-drawer',
      note: 'Potong uang Klerk',
      pressed: true,
      click: 'set-vel-expense-source',
      data: { source: 'DRAWER' },
    }),
    button('Kas Owner / Transfer', {
      id: 'vel-expense-src-owner',
      note: 'Tidak ubah laci kasir',
      pressed: false,
      click: 'set-vel-expense-source',
      data: { source: 'OWNER' },
    }),
  ),
)

/**
 * The 4 given to keys is written by hand and equals the number of presets, so adding one to
 * PRESETS calls for another look at it.
 */
const form = safeHtml`<div id="expense-tab-content-input" class="stack">
  ${notice(
    safeHtml`<strong>Wajib PIN Owner / Kepala Toko</strong>
      <p>Sumber <b>Laci Kasir</b> mengurangi <b>Laba Bersih</b> dan target uang setor saat Klerk Shift. Sumber <b>Kas Owner</b> hanya dicatat.</p>`,
    { tone: 'warn', icon: 'shield' },
  )}
  ${source}
  <div class="columns">
    ${selectField({
      id: 'vel-expense-category',
      label: 'Kategori biaya',
      choices: EXPENSE_CATEGORIES,
    })}
    ${moneyField({ id: 'vel-expense-amount', label: 'Nominal pengeluaran', placeholder: '50000' })}
  </div>
  ${keys(4, ...PRESETS.map(([text, amount]) => button(text, { click: 'set-vel-expense-preset', data: { amount } })))}
  ${textField({
    id: 'vel-expense-notes',
    label: 'Keterangan / keperluan',
    required: true,
    placeholder: 'Contoh: Beli 2 pak kresek & 5 roll kertas struk',
  })}
</div>`

/**
 * The total's foot is an empty span with its own id, so the split of the total can be filled in
 * separately from the figure.
 */
const history = safeHtml`<div id="expense-tab-content-history" class="stack hidden">
  ${statTile('Total pengeluaran hari ini', 'Rp 0', {
    id: 'vel-expense-today-total',
    foot: safeHtml`<span id="vel-expense-today-split"></span>`,
  })}
  <div id="expense-history-container" class="list"></div>
</div>`

/**
 * The form and its footer start visible while the history and its footer start hidden, matching
 * the order of the tabs. The dialog asks to be kept open on a backdrop click, as it holds typed
 * input.
 */
export const expenseDialog = dialog({
  id: ID,
  layer: 60,
  keptOpenOn: 'backdrop',
  title: 'Pengeluaran lain-lain',
  subtitle: 'Biaya operasional toko',
  tabs: tabBar('expense', [
    {
      text: 'Catat pengeluaran',
      id: 'expense-tab-btn-input',
      click: 'switch-vel-expense-tab',
      tab: 'input',
      shows: ['expense-tab-content-input', 'expense-modal-footer'],
    },
    {
      text: 'Riwayat biaya',
      id: 'expense-tab-btn-history',
      click: 'switch-vel-expense-tab',
      tab: 'history',
      shows: ['expense-tab-content-history', 'expense-history-footer'],
    },
  ]),
  body: safeHtml`${form}${history}`,
  footer: safeHtml`
    ${footerPart(
      'expense-modal-footer',
      safeHtml`${closeButton('Batal', ID, 'close-vel-modal')}
      ${button('Simpan pengeluaran', { tone: 'primary', icon: 'save', click: 'save-vel-expense' })}`,
    )}
    ${footerPart('expense-history-footer', closeButton('Tutup', ID, 'close-vel-modal'), { hidden: true })}`,
})
