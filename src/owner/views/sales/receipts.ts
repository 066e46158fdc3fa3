/*
 * Draws the searchable list of sales, a page at a time, and opens the receipt of the one that is
 * clicked. Each draw filters and searches anew and keeps the whole result in receiptListRows; a
 * button carries both its index in that array and its sale's id. Loading more only widens the page
 * and draws again, so the same path serves first draws, searches and longer lists.
 */
import { type SafeHtml, safeHtml, type TransactionRecord } from '../../../domain/index.js'
import { type MoreRows, Paging } from '../../../markup/paging.js'
import { badge } from '../../../markup/records.js'
import { filters, getFilteredTransactions } from '../../data/filters.js'
import { formatRupiah } from '../../data/formats.js'
import { dashboardData } from '../../data/state.js'
import { creditTermsOf } from '../../figures/debts.js'
import { getPaymentBadgeMeta } from '../../figures/payment_badge.js'
import {
  buildProductCostMap,
  getTrxNetProfit,
  getTrxPayable,
  getTrxPointDiscount,
  type ProductCostMap,
} from '../../figures/sale_money.js'
import { cardRow, cardRows, dotted, moreRow, toned } from '../../ui/card_table.js'
import { does, moreLink } from '../../ui/controls.js'
import { renderRows } from '../../ui/render_rows.js'
import { matching, readSearch } from '../../ui/search.js'
import { viewReceiptDetail } from './digital_receipt.js'
import { cashierOnShift, profitText, receiptNumberOf, withTerminal } from './sale_texts.js'

/**
 * Outlives a single draw, so a redraw with the same date, till and search keeps the rows that were
 * already unfolded.
 */
const paging = new Paging()
/** All that the last search found, drawn or not; the buttons know their sale by its place here. */
let receiptListRows: readonly TransactionRecord[] = []

export function renderLiveTransactionsTable(): void {
  const search = readSearch('owner-tx-search')
  // Must come before pageOf, or a new search would be drawn at the length the old one had been
  // unfolded to.
  paging.resetWhenChanged(filters.dateFilter, filters.terminalFilter, search)
  receiptListRows = matching(getFilteredTransactions(), search, (sale) => [
    receiptNumberOf(sale),
    sale.cashier,
    sale.items.map(({ name }) => name).join(' '),
  ])

  // A page starts at the first row found, so a row's index on the page is also its index in
  // receiptListRows.
  const page = paging.pageOf(receiptListRows)
  // Built once for each draw and shared by its rows, instead of going through the products again
  // for every sale.
  const costs = buildProductCostMap(dashboardData.products)
  const draw = (sale: TransactionRecord, index: number) => saleRow(sale, index, costs)
  renderRows(
    'live-transactions-tbody',
    safeHtml`${cardRows(page.rows, draw, 'Belum ada transaksi pada periode ini.')}${moreRow(page, 'load-more-live-tx', { noun: 'transaksi' })}`,
  )
}

export function loadMoreLiveTransactions(more?: MoreRows): void {
  paging.showMore(more)
  renderLiveTransactionsTable()
}

/** The id outweighs the place, which another sale may have taken since the button was drawn. */
export function viewReceiptDetailByRef(index: number | null, id: string | null): void {
  // A null index becomes -1, which no array holds, so atPlace is then undefined.
  const atPlace = receiptListRows[index ?? -1]
  const isMeant = (sale: TransactionRecord) => sale.id === id
  // Without an id the place alone decides. Otherwise the search goes from the place to the found
  // rows, then to all transactions, which reaches a sale that the filters now hide. If the id is
  // nowhere, the sale at the place is shown, or nothing if the place is empty too.
  if (!id || (atPlace && isMeant(atPlace))) viewReceiptDetail(atPlace)
  else viewReceiptDetail(receiptListRows.find(isMeant) ?? dashboardData.transactions.find(isMeant) ?? atPlace)
}

function saleRow(sale: TransactionRecord, index: number, costs: ProductCostMap): SafeHtml {
  const { label, tone } = getPaymentBadgeMeta(sale.paymentMethod)
  const profit = getTrxNetProfit(sale, costs)
  // Used twice below, for the link and spread into the card, so a click on the row does the same
  // as one on its button.
  const opens = does('view-receipt-detail', { 'trx-index': index, 'trx-id': sale.id })
  return cardRow({
    title: withTerminal(receiptNumberOf(sale), sale),
    lines: [dotted(sale.date || '-', sale.time, cashierOnShift(sale.cashier, sale.shift))],
    figure: formatRupiah(getTrxPayable(sale)),
    figureNote: badge(label, { tone }),
    details: [
      ...paymentNotes(sale),
      dotted(describeItems(sale), toned(`Laba ${profitText(profit)}`, profit < 0 ? 'bad' : 'ok')),
    ],
    action: moreLink('Rincian', opens),
    ...opens,
  })
}

/** What of the total wasn't paid in money. */
function paymentNotes(sale: TransactionRecord): SafeHtml[] {
  // For a payable total of 85.000 with 25.000 paid down, the notes read "DP Rp 25.000 · Sisa Rp
  // 60.000", after the points if some were used.
  const points = getTrxPointDiscount(sale)
  const credit = creditTermsOf(sale)
  const notes = points > 0 ? [toned(`Poin -${formatRupiah(points)}`, 'warn')] : []
  if (!credit) return notes
  const rest = `Sisa ${formatRupiah(credit.remaining)}`
  const terms =
    credit.dp > 0 ? toned(`DP ${formatRupiah(credit.dp)} · ${rest}`, 'plain') : toned(`Tanpa DP · ${rest}`, 'bad')
  return [...notes, terms]
}

/**
 * Counts lines, not pieces: twenty of one product are "1 item", while three different lines give
 * the first name, cut at 26 characters, and "(+2)".
 */
function describeItems({ items }: TransactionRecord): string {
  const [first, ...others] = items
  if (!first) return 'Rincian Belanja'
  return `${items.length} item: ${first.name.slice(0, 26)}${others.length > 0 ? ` (+${others.length})` : ''}`
}
