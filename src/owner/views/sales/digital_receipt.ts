/*
 * Shows one sale as a receipt in a side sheet, with the store's heading, the lines sold, the sums
 * and the estimated profit. The row is normalized once, and the blocks of the receipt then draw
 * from that one sale. Only the heading looks beyond it, to this device's storage and the
 * dashboard's settings. The content is rendered before the sheet opens, so the sheet never opens
 * on the receipt viewed before.
 */
import {
  normalizeDetailedSale,
  normalizeStoreId,
  type PlainRecord,
  parseRecordList,
  presentText,
  type SafeHtml,
  STORAGE_KEYS,
  safeHtml,
  sanitizeStoreName,
  type TransactionLine,
  type TransactionRecord,
  toPlainRecord,
} from '../../../domain/index.js'
import { figureRow } from '../../../markup/records.js'
import { renderInto } from '../../../shell/page_elements.js'
import { readJson, readStorageItem } from '../../../store/disk/key_value.js'
import { UNNAMED_STORE } from '../../access/store_identity.js'
import { formatAngka, formatIndoDate, formatRupiah } from '../../data/formats.js'
import { dashboardData } from '../../data/state.js'
import { creditTermsOf } from '../../figures/debts.js'
import { getPaymentBadgeMeta } from '../../figures/payment_badge.js'
import { getTrxNetProfit, getTrxPayable, getTrxPointDiscount } from '../../figures/sale_money.js'
import { toned, when } from '../../ui/card_table.js'
import { documentLine, openSideSheet } from '../../ui/side_sheet.js'
import { cashierOnShift, profitText, receiptNumberOf } from './sale_texts.js'

/** The sale as its customer got it, and what it earned. Published, so it takes a backend's row too. */
export function viewReceiptDetail(row: unknown): void {
  // A list place that holds no sale arrives here as undefined; nothing is drawn and no sheet
  // opens.
  if (!row) return
  const record = toPlainRecord(row)
  // The spread makes a copy, so replacing the items leaves the caller's row as it was.
  const sale = normalizeDetailedSale({ ...record, items: parseRecordList(record.items) })
  const profit = getTrxNetProfit(sale)
  renderInto(
    'receipt-detail-content',
    safeHtml`${storeHeader(sale)}${saleFacts(sale)}
      ${sale.items.length > 0 ? safeHtml`<div>${sale.items.map(soldLine)}</div>` : ''}
      <div>${totals(sale)}${creditLines(sale)}</div>
      <div>${figureRow('Estimasi Laba Bersih', toned(profitText(profit), profit < 0 ? 'bad' : 'info'))}</div>`,
  )
  openSideSheet('modal-receipt-detail')
}

function storeHeader({ storeId, storeName, storeTagline }: TransactionRecord): SafeHtml {
  const till = tillSettingsOf(storeId)
  // An empty name counts as none, so the search goes on from the sale's own name to the one stored
  // under its store id, and then to the till's settings.
  const name = storeName || readStorageItem(STORAGE_KEYS.OWNER_STORE_NAME_PREFIX + storeId) || till.storeName
  const ofSettings = presentText(
    dashboardData.settings,
    ['storeTagline', 'store_tagline'],
    presentText(till, ['storeTagline']),
  )
  // Unlike the name, a tagline saved with the sale as an empty text stands: only null or undefined
  // falls back to the settings. What is blank after trimming prints no line.
  const tagline = (storeTagline ?? ofSettings).trim()
  return safeHtml`<header>
    <h3>${sanitizeStoreName(name, UNNAMED_STORE).toUpperCase()}</h3>
    ${tagline ? safeHtml`<em>${tagline}</em>` : ''}<small>Bukti Struk Transaksi Kasir</small>
  </header>`
}

/** This device may be the till of another store, whose name must not head this receipt. */
function tillSettingsOf(storeId: string): PlainRecord {
  const settings = toPlainRecord(readJson(STORAGE_KEYS.SETTINGS))
  // The settings are dropped only when both ids are known and differ. If either is empty after
  // normalizing, nothing speaks against the till and its settings are used.
  const [own, wanted] = [settings.storeId, storeId].map(normalizeStoreId)
  return own && wanted && own !== wanted ? {} : settings
}

function saleFacts(sale: TransactionRecord): SafeHtml {
  const { detailLabel, tone } = getPaymentBadgeMeta(sale.paymentMethod)
  return safeHtml`<div>
    ${figureRow('No Struk', receiptNumberOf(sale))}${figureRow('Waktu', when(sale))}
    ${figureRow('Kasir', cashierOnShift(sale.cashier, sale.shift))}${figureRow('Metode', toned(detailLabel, tone))}
  </div>`
}

function soldLine({ name, qty, price }: TransactionLine): SafeHtml {
  return documentLine(name, `${qty} x ${formatAngka(price)}`, formatAngka(price * qty))
}

function totals(sale: TransactionRecord): SafeHtml {
  // With a subtotal of 100.000, a promo of 5.000 and points worth 10.000, the rows end in 85.000
  // to pay. A subtotal of zero is replaced by the grand total.
  const { subtotal, grandTotal, discountAmount, pointsRedeemed } = sale
  const points = getTrxPointDiscount(sale)
  // A deduction of zero gives an empty text instead of a row, so a plain sale shows just its
  // subtotal and total.
  const less = (label: string, amount: number) => (amount > 0 ? figureRow(label, `-${formatRupiah(amount)}`) : '')
  return safeHtml`${figureRow('Subtotal', formatRupiah(subtotal || grandTotal))}${less('Diskon Promo', discountAmount)}
    ${less(pointsRedeemed > 0 ? `Tukar Poin (${formatAngka(pointsRedeemed)} Poin)` : 'Tukar Poin', points)}
    ${figureRow(points > 0 ? 'TOTAL DIBAYAR' : 'TOTAL BAYAR', formatRupiah(getTrxPayable(sale)), { strong: true })}`
}

/**
 * A sale without credit terms adds nothing below its total. The due date gets a row only if the
 * terms carry one.
 */
function creditLines(sale: TransactionRecord): SafeHtml | '' {
  const credit = creditTermsOf(sale)
  if (!credit) return ''
  return safeHtml`${figureRow('DP Tunai (Masuk Kas)', formatRupiah(credit.dp))}
    ${figureRow('Sisa Piutang Kasbon', toned(formatRupiah(credit.remaining), 'bad'))}
    ${credit.dueDate ? figureRow('Jatuh Tempo', formatIndoDate(credit.dueDate)) : ''}`
}
