/*
 * Turns a receipt row of uncertain shape into a plain record with fixed field names, and supplies
 * the sums that the receipt model uses as well. The store comes first, because a generated id
 * contains it; the lines come before the totals, which are summed from them when the row brings
 * none. Unlike the model, it keeps a quantity of 0 and cuts negative totals to 0.
 */
import { DOCUMENT_PREFIXES } from '../base/constants.js'
import { resolveRecordTimestamps } from '../base/dates.js'
import {
  amountOf,
  buildRecord,
  filledText,
  nonBlankText,
  optionalAmount,
  optionalText,
  parseRecordList,
  positiveAmountOf,
  presentText,
  readCloudSynced,
  readExisting,
  readSyncedFlag,
  storeIdOf,
  toFiniteNumber,
} from '../base/fields.js'
import { generateScopedDocumentId } from '../base/ids.js'
import { type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import { resolveRecordTerminalSlot } from '../base/terminal.js'

export interface LpbLine {
  /**
   * The line's own id, if it has one; `productId` falls back on the same field of the row.
   */
  id?: string
  productId: string
  barcode: string
  name: string
  unit: string
  qty: number
  /** Per unit. */
  costPrice: number
  /**
   * As given, even when it is 0; otherwise quantity times unit cost. `sumReceivedValue` treats 0
   * as unknown.
   */
  subtotal: number
  /**
   * A null in the row is read as 0, while a row without the field leaves this unset.
   */
  price?: number
  sellPrice?: number
}

export interface LpbRecord {
  id: string
  storeId: string
  date: string
  time: string
  supplierName: string
  /** The supplier's own invoice number. */
  invoiceNo: string
  paymentType: string
  /**
   * In capitals like the payment type, but without a default.
   */
  paymentStatus?: string
  note: string
  operator: string
  items: LpbLine[]
  totalItems: number
  totalQty: number
  totalValue: number
  createdAt: string
  /**
   * Read apart from `cloudSynced`: a row that has only `cloud_synced: true` ends up with false
   * here.
   */
  synced: boolean
  cloudSynced?: boolean
}

export function normalizeLpbRecord(row: unknown, storeId?: unknown): LpbRecord {
  const record = toPlainRecord(row)
  const { date, time, createdAt } = resolveRecordTimestamps(record)
  const ownStoreId = storeIdOf(record, storeId)
  // A row that has nothing but `supplierInvoiceNo` gets a generated id, though that number still
  // becomes its `invoiceNo`.
  const id =
    presentText(record, ['id', 'invoiceNo', 'invoice_no', 'invoiceNumber']) ||
    generateScopedDocumentId(DOCUMENT_PREFIXES.INBOUND_LOGISTICS, ownStoreId, resolveRecordTerminalSlot(record))
  const items = parseRecordList(record.items).map(normalizeLine)
  // Totals in the row win over the sums. The item count is cut to a whole number, 3.9 to 3, while
  // the quantity may keep its fraction.
  return buildRecord<LpbRecord>({
    id,
    storeId: ownStoreId,
    date,
    time,
    supplierName: filledText(record, ['supplierName', 'supplier_name', 'supplier'], 'Supplier Umum'),
    invoiceNo: filledText(record, ['invoiceNo', 'invoice_no', 'invoiceNumber', 'supplierInvoiceNo'], id),
    paymentType: filledText(record, ['paymentType', 'payment_type'], 'TUNAI').toUpperCase(),
    paymentStatus: optionalText(record, 'paymentStatus', 'payment_status')?.toUpperCase(),
    note: presentText(record, ['note', 'notes']),
    operator: filledText(record, ['operator', 'cashier'], 'Operator Gudang'),
    items,
    totalItems: Math.trunc(positiveAmountOf(record, ['totalItems', 'total_items'], items.length)),
    totalQty: positiveAmountOf(record, ['totalQty', 'total_qty'], sumReceivedQty(items)),
    totalValue: positiveAmountOf(
      record,
      ['totalValue', 'total_value', 'totalAmount', 'total_cost'],
      sumReceivedValue(items),
    ),
    createdAt,
    synced: readSyncedFlag(record),
    cloudSynced: readCloudSynced(record),
  })
}

/** Voided goods are entered anew within so many days, or never. */
export const DAYS_TO_ENTER_ANEW = 3

/** How the note of a movement begins that belongs to a receipt's void, also in the backend. Its quantity follows. */
export function receiptVoidNote(receiptId: string): string {
  // The open bracket closes off the id: the note for INV-1 is no beginning of the note for INV-10.
  return `Pembatalan LPB ${receiptId} (`
}

/**
 * Without lines the sum is 0. Quantities are added whatever their units.
 */
export function sumReceivedQty(lines: readonly Pick<LpbLine, 'qty'>[]): number {
  return lines.reduce((sum, line) => sum + line.qty, 0)
}

export function sumReceivedValue(lines: readonly Pick<LpbLine, 'qty' | 'costPrice' | 'subtotal'>[]): number {
  // A subtotal of 0 gives way to quantity times cost: lines of 10,000 and of 0 with 2 × 500 add up
  // to 11,000.
  return lines.reduce((sum, line) => sum + (line.subtotal || line.qty * line.costPrice), 0)
}

/**
 * Differs from the model's `readLine` in the default name and in having no minimum of one piece,
 * so both readers must be considered when a field changes.
 */
function normalizeLine(line: PlainRecord): LpbLine {
  const qty = positiveAmountOf(line, ['qty', 'quantity'])
  const costPrice = positiveAmountOf(line, ['costPrice', 'cost_price', 'cost', 'hpp'])
  return buildRecord<LpbLine>({
    id: nonBlankText(line.id),
    productId: presentText(line, ['productId', 'product_id', 'id']),
    barcode: presentText(line, ['barcode']),
    name: filledText(line, ['name', 'productName', 'product_name'], 'Produk'),
    unit: filledText(line, ['unit'], 'pcs'),
    qty,
    costPrice,
    subtotal: amountOf(line, ['subtotal'], qty * costPrice),
    price: readExisting(line, 'price', (price) => toFiniteNumber(price)),
    sellPrice: optionalAmount(line, 'sellPrice', 'sell_price'),
  })
}
