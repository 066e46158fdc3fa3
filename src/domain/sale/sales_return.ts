import { resolveRecordTimestamps } from '../base/dates.js'
import {
  amountOf,
  buildRecord,
  filledText,
  nonBlankText,
  optionalPositiveAmount,
  optionalText,
  parseRecordList,
  positiveAmountOf,
  presentText,
  readCloudSynced,
  readExisting,
  readSyncedFlag,
  storeIdOf,
  toPositiveAmount,
  toTrimmedText,
} from '../base/fields.js'
import { generateMillisecondId } from '../base/ids.js'
import { type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import { sumBy } from '../base/sum_by.js'
import { resolveRecordTerminalSlot } from '../base/terminal.js'

export interface ReturnLine {
  id?: string
  productId: string
  barcode: string
  name: string
  unit: string
  qty: number
  /** The refund per unit. */
  price: number
  costPrice?: number
  subtotal: number
  /** What the refund gives back of a tax on top of the price. */
  tax?: number
}

export interface ReturnRecord {
  id: string
  storeId: string
  /** The sale that the goods come from. */
  originalTrxId: string
  originalInvoiceId?: string
  invoiceNumber?: string
  originalPaymentMethod?: string
  /** TUNAI: cash back. KASBON_CREDIT: taken off the customer's open store credit. */
  refundMethod: string
  date: string
  time: string
  cashier: string
  cashierNik?: string
  /** Who took the return, when somebody else has taken their shift over. */
  previousCashierNik?: string
  authorizedBy?: string
  terminal: string
  terminalSlot: string
  shift: string
  /** Names the shift whose closing has to count it. Missing on older records. */
  shiftOpenedAt?: string
  reason: string
  totalRefund: number
  cashRefundAmount?: number
  kasbonCreditAmount?: number
  restocked: boolean
  items: ReturnLine[]
  timestamp?: number | string
  createdAt: string
  synced: boolean
  /** The shift closing that counted this return. */
  klerkId?: string
  cloudSynced?: boolean
}

/** What a refund takes from the profit, before the cost of goods that are back on the shelf: tax was never the shop's. */
export function refundWithoutTax({ totalRefund, items }: Pick<ReturnRecord, 'totalRefund' | 'items'>): number {
  return totalRefund - Math.round(sumBy(items, ({ tax = 0 }) => tax))
}

/**
 * What the payment says that a refund has made on its sale's debt. Other tills know by it what of a refund was no cash:
 * by another wording, all of it would be.
 */
export function creditNote(returnId: string): string {
  return `Potong piutang dari Retur ${returnId}`
}

export function normalizeReturnRecord(row: unknown, storeId?: unknown): ReturnRecord {
  const record = toPlainRecord(row)
  const { date, time, createdAt } = resolveRecordTimestamps(record)
  const terminalSlot = resolveRecordTerminalSlot(record)
  const originalTrxId = presentText(record, [
    'originalTrxId',
    'original_trx_id',
    'originalInvoiceId',
    'original_invoice_id',
    'originalInvoice',
    'original_invoice',
  ])
  const items = parseRecordList(record.items).map(normalizeLine)
  const totalRefund = positiveAmountOf(
    record,
    ['totalRefund', 'total_refund', 'refundAmount', 'grandTotal', 'grand_total'],
    items.reduce((sum, line) => sum + line.subtotal, 0),
  )
  return buildRecord<ReturnRecord>({
    id: presentText(record, ['id']) || generateMillisecondId('RET'),
    storeId: storeIdOf(record, storeId),
    originalTrxId,
    originalInvoiceId: optionalText(record, 'originalInvoiceId', 'original_invoice_id') ?? nonBlankText(originalTrxId),
    invoiceNumber: optionalText(record, 'invoiceNumber', 'invoice_number'),
    originalPaymentMethod: optionalText(record, 'originalPaymentMethod', 'original_payment_method')?.toUpperCase(),
    refundMethod: (optionalText(record, 'refundMethod', 'refund_method') ?? 'TUNAI').toUpperCase(),
    date,
    time,
    cashier: filledText(record, ['cashier', 'cashierName', 'cashier_name'], 'Kasir'),
    cashierNik: optionalText(record, 'cashierNik', 'cashier_nik'),
    previousCashierNik: nonBlankText(record.previousCashierNik),
    authorizedBy: optionalText(record, 'authorizedBy', 'authorized_by'),
    terminal: filledText(record, ['terminal', 'terminal_id'], terminalSlot),
    terminalSlot,
    shift: filledText(record, ['shift'], 'Shift 1'),
    shiftOpenedAt: nonBlankText(record.shiftOpenedAt),
    reason: presentText(record, ['reason']),
    totalRefund,
    cashRefundAmount: readExisting(record, 'cashRefundAmount', (amount) => toPositiveAmount(amount, totalRefund)),
    kasbonCreditAmount: readExisting(record, 'kasbonCreditAmount', (amount) => toPositiveAmount(amount)),
    restocked: record.restocked !== false,
    items,
    timestamp: readExisting(record, 'timestamp', (stamp) => (typeof stamp === 'number' ? stamp : toTrimmedText(stamp))),
    createdAt,
    synced: readSyncedFlag(record),
    klerkId: optionalText(record, 'klerkId', 'klerk_id'),
    cloudSynced: readCloudSynced(record),
  })
}

function normalizeLine(line: PlainRecord): ReturnLine {
  const qty = positiveAmountOf(line, ['qty', 'returnQty'])
  const price = positiveAmountOf(line, ['price', 'unitPrice'])
  return buildRecord<ReturnLine>({
    id: nonBlankText(line.id),
    productId: presentText(line, ['productId', 'product_id', 'id']),
    barcode: presentText(line, ['barcode']),
    name: filledText(line, ['name', 'productName'], 'Produk'),
    unit: filledText(line, ['unit'], 'pcs'),
    qty,
    price,
    costPrice: optionalPositiveAmount(line, 'costPrice', 'cost_price', 'buyPrice'),
    subtotal: amountOf(line, ['subtotal', 'refundSubtotal'], qty * price),
    tax: optionalPositiveAmount(line, 'tax'),
  })
}
