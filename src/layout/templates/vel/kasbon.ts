/*
 * Builds the dialog for customer debts: three summary tiles, a row of filters, a search field and
 * one list. Filters and search both act on that same list, which starts empty.
 */
import { safeHtml } from '../../../domain/index.js'
import { searchField } from '../../../markup/controls.js'
import { closeButton, closeIcon, dialog, tabBar } from '../../../markup/dialog.js'
import { statTile } from '../../../markup/records.js'

const ID = 'vel-modal-kasbon'

const FILTERS = [
  ['active', 'Belum Lunas'],
  ['overdue', 'Jatuh Tempo'],
  ['paid', 'Lunas'],
  ['all', 'Semua'],
] as const

const totals = safeHtml`<div class="tiles">
  ${statTile('Piutang aktif', 'Rp 0', { id: 'vel-kasbon-kpi-debt' })}
  ${statTile('Jatuh tempo', '0 akun', { id: 'vel-kasbon-kpi-overdue', tone: 'bad' })}
  ${statTile('Lunas hari ini', 'Rp 0', { id: 'vel-kasbon-kpi-paid-today', tone: 'ok' })}
</div>`

/**
 * The filters borrow the tab bar for its look but name no panes to show, because they narrow one
 * list instead of switching content. An entry such as 'overdue' becomes the id
 * vel-kasbon-filter-overdue and is also passed as data, so renaming a key changes both.
 */
const filters = tabBar(
  'kasbon',
  FILTERS.map(([filter, text]) => ({
    text,
    id: `vel-kasbon-filter-${filter}`,
    click: 'kasbon-filter',
    tab: filter,
    data: { filter },
  })),
  'pills',
)

const search = searchField({
  id: 'vel-kasbon-search',
  code: 'number',
  label: 'Cari kasbon',
  placeholder: 'Cari nama pelanggan, nomor WA, atau nomor struk...',
  input: 'kasbon-search',
})

export const kasbonDialog = dialog({
  id: ID,
  layer: 60,
  width: 'list',
  title: 'Kasbon & Piutang',
  subtitle: 'Daftar piutang pelanggan & pencatatan pelunasan',
  headerActions: closeIcon(ID, 'close-vel-modal', 'Tutup modal kasbon'),
  body: safeHtml`${totals}${filters}${search}<div id="vel-kasbon-list" class="list"></div>`,
  footer: closeButton('Tutup', ID, 'close-vel-modal'),
})
