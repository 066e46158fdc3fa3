/*
 * Builds the HTML of the return dialog, its history table and the reports tab from sales and
 * return records. The builders give back SafeHtml and leave it to their callers to put it on the
 * page. Clicks and changes aren't handled here: a control carries the name of its action and data
 * attributes, such as a sale number or what remains of a line. What may still come back is worked
 * out anew from the earlier returns at each drawing, so a drawn line goes stale once another
 * return is saved.
 */
import {
  formatDayAndTime,
  formatLocalIsoDate,
  formatRupiah,
  joinSafeHtml,
  type ReturnRecord,
  type SafeHtml,
  safeHtml,
  type TransactionLine,
  type TransactionRecord,
} from '../../domain/index.js'
import { controlAttributes } from '../../markup/attributes.js'
import { button, iconButton } from '../../markup/controls.js'
import { maskedMoney } from '../../markup/masked_money.js'
import { badge, emptyState } from '../../markup/records.js'
import { hasRight } from '../../shell/rights.js'
import { lineKey, saleNumber, standingOf } from './return_rules.js'

const NAMED_GOODS = 2

/**
 * Built while the module loads. That works because note is a hoisted function declaration; as a
 * const arrow at the end it would throw here.
 */
export const NO_SALE_CHOSEN = note('Masukkan nomor struk transaksi atau pilih struk terakhir di atas.')

export function saleNotFound(number: string): SafeHtml {
  return note(`Transaksi #${number} tidak ditemukan di riwayat penjualan lokal.`)
}

export function recentSaleChips(sales: readonly TransactionRecord[]): SafeHtml {
  if (sales.length === 0) return note('Belum ada riwayat transaksi')
  // Blanks the day of a sale made today by the local calendar; older sales keep theirs.
  const dayOf = ({ date }: TransactionRecord) => (date === formatLocalIsoDate() ? '' : date)
  // The number shown and the one in trx-id both come from saleNumber, and findTransactionForRetur
  // can match that as a whole number.
  const chip = (sale: TransactionRecord) =>
    button(`#${saleNumber(sale)} · ${formatRupiah(sale.grandTotal)}`, {
      note: `${formatDayAndTime(dayOf(sale), sale.time)} · ${firstGoods(sale)}`,
      click: 'select-vel-retur-recent-trx',
      data: { 'trx-id': saleNumber(sale) },
    })
  return joinSafeHtml(sales.map(chip))
}

/** By which a customer without a receipt is found. */
function firstGoods({ items }: TransactionRecord): string {
  const names = items.slice(0, NAMED_GOODS).map(({ name }) => name)
  // Counts lines, not pieces: a sale of four lines shows two names and "+2", one of two lines no
  // count.
  const rest = items.length - names.length
  return names.join(', ') + (rest > 0 ? ` +${rest}` : '')
}

/**
 * Expects the earlier returns of this sale alone, since standingOf compares goods and not sale
 * numbers. The index is the line's place in the sale and goes into element ids and idx, so the
 * order must stay that of the sale.
 */
export function saleLines({ items }: TransactionRecord, earlier: readonly ReturnRecord[]): SafeHtml {
  if (items.length === 0) return note('Transaksi ini tidak memiliki rincian item produk.')
  return joinSafeHtml(items.map((line, index) => saleLine(line, index, earlier)))
}

/** What lies between the price of the goods and the cash to hand out. */
export function refundTerms(gross: number, planned: ReturnRecord | undefined): SafeHtml {
  // Without a plan the refund equals the gross, so no term appears and the result is empty.
  const { totalRefund = gross, kasbonCreditAmount = 0 } = planned ?? {}
  // A gross of 20.000 and a refund of 18.000 give -2.000. Rounding first keeps a fraction below
  // half a Rupiah from showing as a term of zero.
  const adjustment = Math.round(totalRefund - gross)
  const terms = [
    // One sum: with a discount, points and tax in one sale, neither name alone is true.
    adjustment !== 0 && `Potongan & pajak ${adjustment < 0 ? '-' : '+'}${formatRupiah(Math.abs(adjustment))}`,
    kasbonCreditAmount > 0 && `Potong kasbon -${formatRupiah(kasbonCreditAmount)}`,
  ]
  return joinSafeHtml(terms.filter(Boolean).map((term) => safeHtml` · <span class="unbroken">${term}</span>`))
}

export function returnHistoryRows(returns: readonly ReturnRecord[], filter: string): SafeHtml {
  if (returns.length > 0) return joinSafeHtml(returns.map(historyRow))
  // A filter of blanks counts as none, so the "not found" text needs a real search word.
  const nothing = filter.trim()
    ? emptyState('Riwayat retur tidak ditemukan', `Belum ada riwayat retur untuk "${filter}"`, { icon: 'search' })
    : emptyState('Belum ada riwayat retur', 'Semua transaksi retur konsumen akan tercatat di sini.', { icon: 'return' })
  return safeHtml`<tr><td colspan="5">${nothing}</td></tr>`
}

/** The rows of the reports tab. */
export function returnReportRows(returns: readonly ReturnRecord[]): SafeHtml {
  return joinSafeHtml(returns.map(reportRow))
}

/**
 * With ten sold and seven back, the box is open, the text adds "(Sisa: 3)" and the stepper ends at
 * 3. With ten back, the box is disabled, the article faded, and a badge "10/10" replaces the
 * stepper.
 */
function saleLine(line: TransactionLine, index: number, earlier: readonly ReturnRecord[]): SafeHtml {
  const { sold, returned, remaining } = standingOf(line, earlier)
  const isOpen = remaining > 0
  const id = `vel-retur-check-${index}`
  // Shared by the box, both step buttons and the field, so an event from any of them brings the
  // price and the limit along.
  const data = { idx: index, 'product-id': lineKey(line), 'unit-price': line.price, 'max-qty': remaining }
  const box = controlAttributes(isOpen ? { id, change: 'toggle-vel-retur-item', data } : { id, disabled: true })
  const rest = isOpen && returned > 0 ? ` (Sisa: ${remaining})` : ''
  // The lower bound gives way when less than one is left: for 0.25 kg remaining, value, min and
  // max are all 0.25, in line with clampQuantity.
  const stepper = safeHtml`<div class="stepper">
    ${iconButton('less', 'Kurangi jumlah', { click: 'step-vel-retur-qty', data: { ...data, delta: -1 } })}
    <input type="number" inputmode="numeric" value="${Math.min(1, remaining)}" min="${Math.min(1, remaining)}"
      max="${remaining}"${controlAttributes({
        id: `vel-retur-qty-${index}`,
        label: `Jumlah retur ${line.name}`,
        input: 'vel-retur-qty-input',
        data,
      })} />
    ${iconButton('add', 'Tambah jumlah', { click: 'step-vel-retur-qty', data: { ...data, delta: 1 } })}
  </div>`
  return safeHtml`<article class="item"${controlAttributes({ data: { faded: !isOpen } })}>
    <label class="item-choice">
      <input type="checkbox"${box} />
      <span class="item-text">
        <strong>${line.name}</strong>
        <small>${sold} ${line.unit || 'pcs'} × ${formatRupiah(line.price)}${rest}</small>
      </span>
    </label>
    ${isOpen ? stepper : badge(`Sudah Diretur (${returned}/${sold})`)}
  </article>`
}

function historyRow(record: ReturnRecord): SafeHtml {
  return safeHtml`<tr>
    <td class="document-id">${record.id}</td>
    <td class="unbroken">${formatDayAndTime(record.date, record.time)}</td>
    <td class="document-id">${originalSale(record)}</td>
    <td data-figure>-${formatRupiah(record.totalRefund)}</td>
    <td>${reprintButton(record)}</td>
  </tr>`
}

function reportRow(record: ReturnRecord): SafeHtml {
  // The minus sign is left out without the right to see financials, so it doesn't stand before
  // what maskedMoney gives.
  return safeHtml`<tr>
    <td class="document-id">${record.id}</td>
    <td class="document-id">${originalSale(record)}</td>
    <td class="unbroken">${formatDayAndTime(record.date, record.time)}</td>
    <td>${record.reason || '-'}</td>
    <td data-figure>${hasRight('VIEW_FINANCIALS') ? '-' : ''}${maskedMoney(record.totalRefund)}</td>
    <td>${badge(refundRoad(record))}</td>
    <td>${record.cashier}</td>
    <td>${reprintButton(record)}</td>
  </tr>`
}

/**
 * offsetAgainstDebt sets KASBON_CREDIT when no cash remains. A credit beside another method
 * therefore means both: 30.000 with 10.000 credited reads "Tunai + potong kasbon".
 */
function refundRoad({ refundMethod, kasbonCreditAmount }: ReturnRecord): string {
  if (refundMethod === 'KASBON_CREDIT') return 'Potong kasbon'
  return kasbonCreditAmount ? 'Tunai + potong kasbon' : 'Tunai'
}

/**
 * Empty strings fall through as well. A return planned with neither a sale nor a typed number
 * carries its own id as invoice number, and that is what shows here.
 */
function originalSale({ invoiceNumber, originalInvoiceId, originalTrxId }: ReturnRecord): string {
  return invoiceNumber || originalInvoiceId || originalTrxId || '-'
}

function reprintButton({ id }: ReturnRecord): SafeHtml {
  return iconButton('printer', 'Cetak ulang nota', {
    title: 'Cetak Ulang Nota Retur',
    click: 'reprint-vel-retur',
    data: { 'retur-id': id },
  })
}

function note(text: string): SafeHtml {
  return safeHtml`<small class="field-note">${text}</small>`
}
