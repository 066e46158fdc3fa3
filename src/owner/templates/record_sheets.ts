/*
 * Builds four side sheets for looking into records: a sale receipt, a goods receipt, the expenses
 * and the customer debts. The two receipts are only frames around an empty container, while the
 * other two add filters and a table whose body is filled later. Their controls name actions, so
 * choosing a category, a status or a search text asks for a redraw or a new filter and changes
 * nothing here.
 */
import { EXPENSE_CATEGORIES, safeHtml } from '../../domain/index.js'
import { selectField } from '../../markup/controls.js'
import { cardTable } from '../ui/card_table.js'
import { does, onChange, segmentBar } from '../ui/controls.js'
import { sideSheet } from '../ui/side_sheet.js'
import { listSearch } from './section.js'

/**
 * Each key is used twice, in the button's id and in its action data: 'overdue' gives
 * owner-kasbon-filter-overdue and the filter value overdue. The order here is the order of the
 * buttons.
 */
const KASBON_FILTERS = { active: 'Belum Lunas', overdue: 'Jatuh Tempo', paid: 'Lunas', all: 'Semua' }

/**
 * The container is filled for each receipt that is opened, so nothing lasting should be placed
 * inside it.
 */
const saleReceipt = sideSheet({
  id: 'modal-receipt-detail',
  caption: 'STRUK',
  heading: 'Detail Struk Digital',
  body: safeHtml`<div id="receipt-detail-content" class="document"></div>`,
  closeText: safeHtml`Tutup <span class="key-hint">[ESC]</span>`,
})

/**
 * The label is given apart from the heading, because the visible words alone do not name the
 * document.
 */
const goodsReceipt = sideSheet({
  id: 'modal-owner-lpb-detail',
  caption: 'PENERIMAAN BARANG (LPB)',
  heading: 'Rincian Item Masuk Supplier',
  label: 'Rincian Penerimaan Barang (LPB)',
  body: safeHtml`<div id="owner-lpb-detail-content" class="document"></div>`,
})

/**
 * The choices are passed to selectField directly, as EXPENSE_CATEGORIES is already a list of
 * choices and not the keyed texts that listChoice takes. 'all' is put in front as the starting
 * choice, so no category may use that value.
 */
const expenses = sideSheet({
  id: 'modal-owner-expenses',
  caption: 'BIAYA OPERASIONAL (OPEX) · PANTAU',
  heading: 'Rincian Pengeluaran Lain-lain',
  body: safeHtml`<div id="owner-expenses-modal-summary" class="sums"></div>
    <div id="owner-expenses-modal-categories" class="chips"></div>
    ${selectField({
      id: 'owner-expense-category-filter',
      label: 'Kategori:',
      choices: [{ value: 'all', text: 'Semua Kategori' }, ...EXPENSE_CATEGORIES],
      ...onChange('render-owner-expenses'),
    })}
    ${cardTable('owner-expenses-modal-list', ['Kategori', 'Nominal', 'Rincian'], '')}`,
})

/**
 * The status buttons and the search narrow the same list, but by separate actions; a redraw has to
 * respect both.
 */
const debts = sideSheet({
  id: 'modal-owner-kasbon',
  caption: 'PIUTANG PELANGGAN · PANTAU',
  heading: 'Rincian Kasbon & Riwayat Cicilan',
  label: 'Rincian Kasbon dan Piutang',
  body: safeHtml`<div id="owner-kasbon-modal-summary" class="sums"></div>
    ${segmentBar(
      { id: 'owner-kasbon-filters', look: 'segments', label: 'Status kasbon' },
      Object.entries(KASBON_FILTERS).map(([filter, text]) => {
        return { id: `owner-kasbon-filter-${filter}`, text, ...does('set-owner-kasbon-filter', { filter }) }
      }),
    )}
    ${listSearch('owner-kasbon-search', 'Cari nama pelanggan, nomor HP, atau nomor struk...', 'render-owner-kasbon')}
    ${cardTable('owner-kasbon-modal-list', ['Pelanggan', 'Sisa piutang', 'Rincian'], '')}`,
})

/**
 * The sheets stay in the page all the time, so their ids must not be reused by another template.
 */
export const recordSheets = safeHtml`${saleReceipt}${goodsReceipt}${expenses}${debts}`
