/*
 * Builds the rows of the receipt list and the message that takes their place when there are none.
 * A row shows number, method, moment, cashier, pieces and total, and offers two actions: opening
 * the receipt and printing it again.
 */
import {
  formatDayAndTime,
  formatLocalIsoDate,
  formatRupiah,
  formatTimeIso,
  kindOfPayment,
  normalizeRecordDate,
  type SafeHtml,
  safeHtml,
  sumBy,
  type TransactionRecord,
} from '../../domain/index.js'
import { controlAttributes } from '../../markup/attributes.js'
import { iconButton } from '../../markup/controls.js'
import { badge, emptyState } from '../../markup/records.js'
import type { ReceiptMethod } from './receipts_rules.js'

export function receiptRow(sale: TransactionRecord): SafeHtml {
  // Both controls share this object, so they are bound to name the same sale.
  const data = { 'trx-id': sale.id }
  // A line without a quantity, or with zero, counts as one piece: quantities of 2 and 0 make 3.
  const pieces = sumBy(sale.items, ({ qty }) => qty || 1)
  return safeHtml`<article class="item">
    <button type="button" class="item-text"${controlAttributes({ title: 'Lihat Nota', click: 'open-receipt-modal', data })}>
      <strong><span class="document-id">${sale.id}</span> ${methodBadge(sale.paymentMethod)}</strong>
      <small>${momentOf(sale)} · ${sale.cashier || 'Kasir'} · ${pieces} item</small>
    </button>
    <div class="item-figure"><output>${formatRupiah(sale.grandTotal)}</output></div>
    ${iconButton('printer', 'Cetak ulang nota', { title: 'Cetak Ulang Struk Thermal', click: 'reprint-transaction', data })}
  </article>`
}

export function noReceipts(pill: ReceiptMethod, search: string): SafeHtml {
  // Without search and filter an empty list means that there are no sales at all. Otherwise the
  // hint names the search text or, lacking one, suggests another filter.
  if (search === '' && pill === 'all') {
    const hint = 'Semua struk penjualan yang selesai akan tampil di sini.'
    return emptyState('Belum ada riwayat transaksi struk', hint, { icon: 'document' })
  }
  const hint = search ? `Tidak ada transaksi yang cocok dengan "${search}".` : 'Coba pilih filter metode bayar lain.'
  return emptyState('Tidak ada struk yang cocok', hint, { icon: 'search' })
}

function methodBadge(method: string): SafeHtml {
  const name = method.toUpperCase()
  const kind = kindOfPayment(method)
  // A plus in the name marks a mixed payment. A cash payment of that sort shows its full name in
  // capitals, where a plain one shows "Tunai".
  if (kind === 'cash') return badge(name.includes('+') ? name : 'Tunai', { tone: 'ok' })
  if (kind === 'kasbon') return badge(name.includes('+') ? 'KASBON+POIN' : 'KASBON', { tone: 'warn' })
  return badge(name, { tone: name.includes('QRIS') ? 'info' : 'plain' })
}

/** The list reaches back over many days, so only today's receipts go by their time alone. */
function momentOf({ time, createdAt, date }: TransactionRecord): string {
  // A stored time is preferred. Failing that, it is taken from createdAt and cut to five
  // characters, as 14:05 from 14:05:30.
  const clock = time || (createdAt && formatTimeIso(createdAt).slice(0, 5))
  const day = normalizeRecordDate(date, createdAt)
  // The day is left out only if there is a clock time to show. A receipt of today without one
  // keeps its day, or the row would have no moment at all.
  return formatDayAndTime(clock && day === formatLocalIsoDate() ? '' : day, clock)
}
