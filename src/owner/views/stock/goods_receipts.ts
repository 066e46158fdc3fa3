/*
 * Lists the goods received from suppliers and shows the lines of one on request. The list goes by
 * its own search and range of days, and each row carries its receipt's id, by which the details
 * are looked up again among all receipts. Row and details take their wording from textsOf and
 * their value from valueOfReceipt, so both say the same of a receipt.
 */
import {
  formatRupiahSimple,
  isCancelledRecord,
  type LpbLine,
  type LpbRecord,
  type SafeHtml,
  safeHtml,
  sumReceivedQty,
} from '../../../domain/index.js'
import { badge, figureRow } from '../../../markup/records.js'
import { byId, optional, refuse, renderInto, setShown, writeText } from '../../../shell/page_elements.js'
import { formatRupiah } from '../../data/formats.js'
import { dashboardData } from '../../data/state.js'
import { valueOfReceipt } from '../../figures/document_values.js'
import { cardRow, dotted, toned } from '../../ui/card_table.js'
import { does, moreLink } from '../../ui/controls.js'
import { renderLongList } from '../../ui/long_list.js'
import { documentLine, openSideSheet } from '../../ui/side_sheet.js'
import { findDocuments, readDocumentSearch } from './document_search.js'

const NO_LINES = safeHtml`<p class="empty">Tidak ada rincian item tersimpan pada dokumen LPB ini.</p>`

/**
 * Kept apart from the drawing, so that other callers get the same receipts the table is based on.
 */
export function getFilteredLpbRecords(): LpbRecord[] {
  const wordsOf = ({ id, supplierName, invoiceNo, operator }: LpbRecord) => [id, supplierName, invoiceNo, operator]
  return findDocuments(dashboardData.lpbRecords, readDocumentSearch('lpb'), wordsOf)
}

export function renderOwnerLpbTable(): void {
  const receipts = getFilteredLpbRecords()
  writeText('lpb-history-badge', `${receipts.length} Dokumen LPB`)
  // The choices are the search text and both days, so the list can tell a new question from a mere
  // redraw.
  renderLongList('lpb-history-tbody', {
    items: receipts,
    draw: receiptRow,
    noun: 'dokumen',
    empty: 'Belum ada dokumen penerimaan barang (LPB) supplier pada periode ini.',
    choices: readDocumentSearch('lpb'),
  })
}

export function showOwnerLpbDetailInline(id: string): void {
  // Looks through all receipts rather than the filtered ones, so a row still opens after the
  // filter has moved on.
  const receipt = dashboardData.lpbRecords.find((each) => each.id === id)
  if (!receipt) return refuse('Data LPB tidak ditemukan!')
  // A page that is mounted without its sheets shows the lines below the list.
  const content = optional('owner-lpb-detail-content')
  // Filled before it is shown, in the sheet if the page has one and otherwise in the block under
  // the list.
  renderInto(content ?? byId('lpb-detail-inline-body'), receiptDetail(receipt))
  if (content) openSideSheet('modal-owner-lpb-detail')
  else setShown('lpb-detail-inline', true)
}

function receiptRow(receipt: LpbRecord): SafeHtml {
  const { supplier, invoice, date, payment, operator } = textsOf(receipt)
  const { id, items, totalItems, totalQty } = receipt
  const value = formatRupiah(valueOfReceipt(receipt))
  // A cancelled receipt stays in the list, but with its value struck through and its payment badge
  // replaced by "DIBATALKAN".
  const isCancelled = isCancelledRecord(receipt)
  const opens = does('show-lpb-detail', { 'lpb-id': id })
  // A total of zero counts as not recorded and is added up from the lines; the number of SKUs
  // below falls back to the count of lines in the same way.
  const quantity = formatRupiahSimple(totalQty || sumReceivedQty(items))
  // The data is written out here because the row needs the button's attributes and the faded mark
  // together.
  return cardRow({
    title: id || '-',
    lines: [dotted(supplier, `Faktur ${invoice}`, date)],
    figure: isCancelled ? toned(safeHtml`<s>${value}</s>`, 'bad') : toned(value, 'ok'),
    figureNote: isCancelled
      ? badge('DIBATALKAN', { tone: 'bad' })
      : badge(payment, { tone: isPaid(payment) ? 'ok' : 'warn' }),
    details: [dotted(`${totalItems || items.length} SKU`, `${quantity} pcs`, operator)],
    action: moreLink('Detail', opens),
    data: { ...opens.data, faded: isCancelled },
  })
}

function receiptDetail(receipt: LpbRecord): SafeHtml {
  const { supplier, invoice, date, payment, operator } = textsOf(receipt)
  return safeHtml`<div>
      ${figureRow('No. LPB', receipt.id)}${figureRow('Supplier', supplier)}${figureRow('No. Faktur', invoice)}
      ${figureRow('Tanggal & Pembayaran', dotted(date, payment))}${figureRow('Operator', operator)}
    </div>
    <div>${receipt.items.length > 0 ? receipt.items.map(receivedLine) : NO_LINES}</div>
    <div>${figureRow('Total Nilai LPB', formatRupiah(valueOfReceipt(receipt)), { strong: true, tone: 'ok' })}</div>`
}

/**
 * A line of 12 at a cost of 4.500 ends in 54.000; the amount is worked out here and not read from
 * the record.
 */
function receivedLine({ name, qty, costPrice }: LpbLine): SafeHtml {
  return documentLine(name, `${formatRupiahSimple(qty)} × ${formatRupiah(costPrice)}`, formatRupiah(costPrice * qty))
}

/** "BELUM LUNAS" says the opposite of the word in it. */
function isPaid(payment: string): boolean {
  // "Tunai" and "LUNAS" pass, "BELUM LUNAS" fails the second test, and a text with none of the
  // three words fails the first. Case makes no difference.
  return /tunai|cash|lunas/i.test(payment) && !/belum/i.test(payment)
}

/**
 * Empty texts fall back like absent ones. The payment status goes before the type, and with
 * neither the receipt reads "Tunai", which isPaid then takes as paid.
 */
function textsOf(receipt: LpbRecord) {
  return {
    supplier: receipt.supplierName || 'Supplier Umum',
    invoice: receipt.invoiceNo || '-',
    date: receipt.date || '-',
    payment: receipt.paymentStatus || receipt.paymentType || 'Tunai',
    operator: receipt.operator || 'Admin',
  }
}
