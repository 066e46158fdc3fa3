/*
 * Turns loosely shaped stock mutation rows into `StockMutationRecord`s and decides which of them
 * are manual adjustments. The normaliser first settles id, type, note and reason, then passes
 * those four to `isManualAdjustmentMutation`, whose answer may replace the stored type with
 * ADJUST. The check cleans its input itself, so it can also be called on a raw row. Both are free
 * of side effects on stored data.
 */
import { resolveRecordTimestamps } from '../base/dates.js'
import {
  amountOf,
  buildRecord,
  filledText,
  nonBlankText,
  optionalAmount,
  optionalText,
  parseJsonText,
  presentText,
  readCloudSynced,
  readSyncedFlag,
  storeIdOf,
  toTrimmedText,
} from '../base/fields.js'
import { generateMillisecondId } from '../base/ids.js'
import { isPlainObject, type PlainRecord, toPlainRecord } from '../base/plain_record.js'

/**
 * The type of a record stays a plain string, so a `switch` over these names still needs a default
 * branch.
 */
export type StockMutationType =
  | 'OUT_SALE'
  | 'RETURN_SALE'
  | 'IN_SUPPLIER'
  | 'SO_PLUS'
  | 'SO_MINUS'
  | 'SO_ADJUSTMENT'
  | 'OUT_DAMAGE'
  | 'OUT_SUPPLIER_RETURN'
  | 'IN_SUPPLIER_REPLACEMENT'
  | 'OUT_REPACK'
  | 'IN_REPACK'
  | 'ADJUST'

export interface StockMutationRecord {
  id: string
  storeId: string
  date: string
  time: string
  timestamp: string
  /** A `StockMutationType`, a money row of the same table, or a type of an older version. */
  type: string
  productId: string
  productName: string
  barcode: string
  qty: number
  costPrice: number
  sellPrice: number
  note: string
  reason: string
  operator: string
  lpbId?: string
  supplierName?: string
  invoiceNo?: string
  subtotalRupiah?: number
  /**
   * This and the other optional amounts are left out when the row lacks them, whereas `qty` and
   * the prices are present in every record.
   */
  totalLoss?: number
  totalCostDiff?: number
  totalSellDiff?: number
  soData?: PlainRecord
  createdAt: string
  synced: boolean
  cloudSynced?: boolean
}

export function normalizeStockMutationRecord(row: unknown, storeId?: unknown): StockMutationRecord {
  const record = toPlainRecord(row)
  const { date, time, createdAt } = resolveRecordTimestamps(record)
  // Kept apart from the generated replacement below, so the adjustment check sees only an id that
  // the row really carried.
  const id = toTrimmedText(record.id)
  const note = presentText(record, ['note', 'reason'])
  // Note and reason fill in for each other. This affects the type too: an SO_MINUS row with the
  // note "Batal LPB 7" and no reason gets that text as its reason, and so becomes ADJUST.
  const reason = nonBlankText(record.reason) ?? note
  const type = filledText(record, ['type'], 'ADJUST').toUpperCase()
  // The detail may arrive as JSON text. The result is checked for being a plain object before use,
  // since JSON such as `[1]` parses well but has no named fields.
  const soData = parseJsonText(record.soData)
  return buildRecord<StockMutationRecord>({
    id: id || generateMillisecondId('MUT'),
    storeId: storeIdOf(record, storeId),
    date,
    time,
    timestamp: nonBlankText(record.timestamp) ?? createdAt,
    type: isManualAdjustmentMutation({ id, type, note, reason }) ? 'ADJUST' : type,
    productId: presentText(record, ['productId', 'product_id']),
    productName: presentText(record, ['productName', 'product_name', 'name']),
    barcode: presentText(record, ['barcode']),
    qty: amountOf(record, ['qty']),
    costPrice: amountOf(record, ['costPrice', 'cost_price', 'cost']),
    sellPrice: amountOf(record, ['sellPrice', 'sell_price', 'price']),
    note,
    reason,
    operator: filledText(record, ['operator'], 'Admin Toko'),
    lpbId: optionalText(record, 'lpbId', 'lpb_id'),
    supplierName: optionalText(record, 'supplierName', 'supplier_name'),
    invoiceNo: optionalText(record, 'invoiceNo', 'invoice_no'),
    subtotalRupiah: optionalAmount(record, 'subtotalRupiah', 'subtotal_rupiah'),
    totalLoss: optionalAmount(record, 'totalLoss', 'total_loss'),
    totalCostDiff: optionalAmount(record, 'totalCostDiff', 'total_cost_diff'),
    totalSellDiff: optionalAmount(record, 'totalSellDiff', 'total_sell_diff'),
    soData: isPlainObject(soData) ? soData : undefined,
    createdAt,
    synced: readSyncedFlag(record),
    cloudSynced: readCloudSynced(record),
  })
}

/** A correction or a reversed goods receipt; earlier versions stored these under the types of a stock opname. */
export function isManualAdjustmentMutation(mutation: unknown): boolean {
  const { id, type, note, reason } = toPlainRecord(mutation)
  // Trimmed and upper-cased here as well, because callers may pass raw rows: "so_plus" has to
  // match.
  const kind = toTrimmedText(type).toUpperCase()
  if (kind === 'ADJUST' || kind === 'ADJUSTMENT') return true
  // The wording is looked at for these two types alone. A sale whose note happens to begin like a
  // correction keeps its type.
  if (kind !== 'SO_PLUS' && kind !== 'SO_MINUS') return false
  const [noteText, reasonText] = [note, reason].map((text) => toTrimmedText(text).toLowerCase())
  // Prefixes are compared in lower case, matching the texts above. The correction prefix counts in
  // either field, but "pembatalan lpb " only in the note and "batal lpb " only in the reason. A
  // plain opname difference such as "selisih opname" meets none of them and stays SO_MINUS.
  return (
    toTrimmedText(id).toUpperCase().startsWith('MUT-VOID-') ||
    [noteText, reasonText].some((text) => text?.startsWith('koreksi stok manual (')) ||
    noteText?.startsWith('pembatalan lpb ') === true ||
    reasonText?.startsWith('batal lpb ') === true
  )
}
