/*
 * Builds the table rows and bars of the reports tab as safe HTML from records that were already
 * selected. Text from records goes through the `safeHtml` template, and nested pieces are made
 * with it too, so markup and data stay apart. Money is masked for users without the right to
 * financial figures, which means that rows must be rendered again when the user changes. Buttons
 * carry only an action name and a record id.
 */
import {
  formatDayAndTime,
  formatRupiah,
  formatRupiahSimple,
  formatRupiahWithPlus,
  isCancelledRecord,
  joinSafeHtml,
  kindOfPayment,
  type LpbRecord,
  type PaymentKind,
  type SafeHtml,
  type StockMutationRecord,
  safeHtml,
  signedQuantity,
  type TransactionRecord,
} from '../../domain/index.js'
import { button } from '../../markup/controls.js'
import { mask, maskedMoney } from '../../markup/masked_money.js'
import { badge, figureRow, type Tone } from '../../markup/records.js'
import { hasRight } from '../../shell/rights.js'
import type { BestSeller } from '../best_sellers.js'

const METHOD_TONES: Partial<Record<PaymentKind, Tone>> = { cash: 'ok', points: 'warn' }
/**
 * Terms that are not listed here get the `warn` tone in the receipt row.
 */
const TERMS_TONES = new Map<string, Tone>([
  ['TUNAI', 'ok'],
  ['TRANSFER', 'info'],
])

export function bestSellerBars(sellers: readonly BestSeller[]): SafeHtml {
  // The first seller sets the full width, so the list must come sorted by quantity, highest first;
  // otherwise bars would exceed 100%. With 40 and 10 pieces the second bar is 25% wide. The 1
  // avoids a division by zero when the list is empty or starts with 0.
  const most = sellers[0]?.qty || 1
  const bar = ({ name, qty, revenue }: BestSeller, index: number) => {
    const sold = safeHtml`${formatRupiahSimple(qty)} pcs (${maskedMoney(revenue, 'Nominal penjualan disensor')})`
    return safeHtml`<div>${figureRow(`#${index + 1} ${name}`, sold)}
      <div class="share" data-tone="brand"><div style="width: ${Math.round((qty / most) * 100)}%"></div></div>
    </div>`
  }
  return joinSafeHtml(sellers.map(bar))
}

/**
 * The right is read once for the points and the profit, while `maskedMoney` guards the amount
 * paid. The points line is left out altogether without the right, since its discount is a money
 * figure too.
 */
export function renderReportTransactionRow(sale: TransactionRecord): SafeHtml {
  const showsMoney = hasRight('VIEW_FINANCIALS')
  const { id, payableAmount, pointDiscount, profit, paymentMethod } = sale
  const goods = sale.items.map(({ name, qty }) => `${name} (${qty})`).join(', ')
  const points =
    showsMoney && pointDiscount > 0 ? safeHtml`<br /><small>Poin -${formatRupiah(pointDiscount)}</small>` : ''
  // The three buttons share this id, which tells their handlers which sale to print, show or
  // return.
  const data = { 'trx-id': id }
  return safeHtml`<tr>
    <td class="document-id">${id}</td>
    ${momentCell(sale)}
    <td>${sale.cashier}</td>
    <td title="${goods}"><span class="two-lines">${goods}</span></td>
    <td data-figure>${maskedMoney(payableAmount, 'Nominal total bayar disensor untuk kasir')}${points}</td>
    <td data-figure>${showsMoney ? formatRupiahWithPlus(profit) : mask('Laba bersih disensor untuk kasir')}</td>
    <td>${badge((paymentMethod || 'cash').toUpperCase(), { tone: METHOD_TONES[kindOfPayment(paymentMethod)] ?? 'info' })}</td>
    <td><div class="item-actions">
      ${button('Cetak', { title: 'Cetak Ulang Struk Langsung ke Printer Thermal', click: 'reprint-transaction', data })}
      ${button('Struk', { title: 'Lihat & Pratinjau Struk Penjualan', click: 'open-receipt-modal', data })}
      ${button('Retur', { title: 'Retur Barang dengan No. Struk Ini', click: 'open-retur-modal', data })}
    </div></td>
  </tr>`
}

export function goodsReceiptRows(receipts: readonly LpbRecord[]): SafeHtml {
  if (receipts.length > 0) return joinSafeHtml(receipts.map(goodsReceiptRow))
  // The 8 matches the number of cells in `goodsReceiptRow`; a column added there has to be counted
  // here as well.
  return safeHtml`<tr><td colspan="8">Belum ada data penerimaan barang (LPB) pada periode filter ini.</td></tr>`
}

export function opnameRow(movement: StockMutationRecord): SafeHtml {
  // The stored quantity gets its direction from the movement type. The badge and the printed
  // pieces both use this one signed value, so they can't contradict each other.
  const difference = signedQuantity(movement.type, movement.qty)
  return safeHtml`<tr>
    <td class="document-id">${movement.id}</td>
    ${momentCell(movement)}
    <td>${movement.productName}<br /><small>${movement.barcode || movement.productId}</small></td>
    <td>${differenceBadge(difference)}</td>
    <td data-figure>${signedPieces(difference)}</td>
    <td>${movement.note || movement.reason || '-'}</td>
    <td>${movement.operator}</td>
  </tr>`
}

/**
 * Only the plus is added here, because a negative number brings its own minus. Zero is shown as +0
 * pcs.
 */
export function signedPieces(pieces: number): string {
  return `${pieces >= 0 ? '+' : ''}${formatRupiahSimple(pieces)} pcs`
}

function goodsReceiptRow(receipt: LpbRecord): SafeHtml {
  const { id, paymentType, totalItems, items, totalQty, totalValue } = receipt
  const isVoid = isCancelledRecord(receipt)
  // A cancelled receipt stays in the list, marked by a badge and by `data-void`, which is written
  // as the text true or false.
  return safeHtml`<tr data-void="${String(isVoid)}">
    <td class="document-id">${id} ${isVoid ? badge('DIBATALKAN', { tone: 'bad' }) : ''}</td>
    ${momentCell(receipt)}
    <td>${receipt.supplierName || '-'}</td>
    <td>${receipt.invoiceNo || '-'}</td>
    <td>${badge(paymentType, { tone: TERMS_TONES.get(paymentType) ?? 'warn' })}</td>
    <td class="unbroken">${totalItems || items.length} SKU / ${totalQty} pcs</td>
    <td data-figure data-total>${maskedMoney(totalValue, 'Nominal LPB disensor untuk kasir')}</td>
    <td>${button('Lihat / Cetak', {
      title: 'Lihat rincian item & cetak struk LPB',
      click: 'show-lpb-detail-modal',
      data: { 'lpb-id': id },
    })}</td>
  </tr>`
}

function differenceBadge(difference: number): SafeHtml {
  if (difference === 0) return badge('Sesuai', { tone: 'ok' })
  return difference > 0 ? badge('Lebih', { tone: 'info' }) : badge('Kurang', { tone: 'bad' })
}

/**
 * An empty date makes the formatter give the time alone, so day and time can stand on separate
 * lines.
 */
function momentCell({ date, time }: { date: string; time: string }): SafeHtml {
  return safeHtml`<td class="unbroken">${formatDayAndTime(date)}<br /><small>${formatDayAndTime('', time)}</small></td>`
}
