/*
 * Turns a loosely shaped repack row into a complete `RepackRecord`, accepting camelCase and
 * snake_case field names. The costs form a chain: quantity and price of the source give the total,
 * the total over the target quantity gives the unit cost, and the unit cost stands in for a
 * missing applied cost. A figure stored in the row takes precedence over the reckoned one at each
 * link, so the steps must stay in this order. Nothing is saved here and no stock is moved; the
 * caller gets a new record.
 */
import { resolveRecordTimestamps } from '../base/dates.js'
import {
  amountOf,
  buildRecord,
  filledText,
  optionalAmount,
  optionalText,
  positiveAmountOf,
  presentText,
  readCloudSynced,
  readSyncedFlag,
  storeIdOf,
} from '../base/fields.js'
import { generateScopedDocumentId } from '../base/ids.js'
import { toPlainRecord } from '../base/plain_record.js'
import { resolveRecordTerminalSlot } from '../base/terminal.js'

/** Bulk goods (the source) packed into retail goods (the target). */
export interface RepackRecord {
  id: string
  storeId: string
  date: string
  time: string
  sourceProductId: string
  sourceProductName: string
  sourceBarcode: string
  sourceQty: number
  sourceUnit: string
  sourceCostPrice: number
  targetProductId: string
  targetProductName: string
  targetBarcode: string
  targetQty: number
  targetUnit: string
  targetPrice: number
  /**
   * Left out when the row has no such figure, so that a missing old cost can be told from a cost
   * of 0.
   */
  oldTargetCostPrice?: number
  /** The cost per unit that the retail product was given. */
  appliedCostPrice: number
  conversionRatio?: number
  packagingCostPerPcs: number
  totalPackagingCost: number
  totalCost: number
  /** The cost per retail unit of this batch. */
  unitHpp: number
  /** The average cost of the old stock and this batch. */
  weightedHpp?: number
  /** "new", "weighted" or "keep": which cost was applied. */
  hppMode?: string
  userNik?: string
  operator: string
  notes: string
  createdAt: string
  synced: boolean
  cloudSynced?: boolean
}

/**
 * Takes `unknown` because rows come in differing shapes; `toPlainRecord` makes them readable by
 * field name first. `storeId` is handed to `storeIdOf` together with the row, which settles the
 * owner.
 */
export function normalizeRepackRecord(row: unknown, storeId?: unknown): RepackRecord {
  const record = toPlainRecord(row)
  const { date, time, createdAt } = resolveRecordTimestamps(record)
  // Resolved once, because the same store id goes into the record and into the scope of a
  // generated document id.
  const ownStoreId = storeIdOf(record, storeId)
  const sourceQty = positiveAmountOf(record, ['sourceQty', 'source_qty', 'sourceQtyDeducted'])
  const sourceCostPrice = positiveAmountOf(record, ['sourceCostPrice', 'source_cost_price'])
  const targetQty = positiveAmountOf(record, ['targetQty', 'target_qty', 'targetQtyAdded'])
  // The product is only a fallback for a row without a total: 2 bales at 50,000 give 100,000.
  const totalCost = positiveAmountOf(record, ['totalCost', 'total_cost'], sourceQty * sourceCostPrice)
  // Rounded to whole units, so cost times quantity may miss the total slightly: 100,000 / 48 is
  // 2083.33, kept as 2083, and 48 × 2083 is 99,984. Without the check, a target quantity of 0
  // would give Infinity or NaN.
  const batchHpp = targetQty > 0 ? Math.round(totalCost / targetQty) : 0
  // A unit cost stored in the row wins over the reckoned one. Whichever is chosen also becomes
  // `appliedCostPrice` when the row names none, so it has to be settled before the record is
  // built.
  const unitHpp = positiveAmountOf(record, ['unitHpp', 'unit_hpp'], batchHpp)
  return buildRecord<RepackRecord>({
    id: presentText(record, ['id']) || generateScopedDocumentId('RPK', ownStoreId, resolveRecordTerminalSlot(record)),
    storeId: ownStoreId,
    date,
    time,
    sourceProductId: presentText(record, ['sourceProductId', 'source_product_id', 'sourceId', 'source_id']),
    sourceProductName: presentText(
      record,
      ['sourceProductName', 'source_product_name', 'sourceName', 'source_name'],
      'Produk Asal',
    ),
    sourceBarcode: presentText(record, ['sourceBarcode', 'source_barcode']),
    sourceQty,
    sourceUnit: filledText(record, ['sourceUnit', 'source_unit'], 'Bal'),
    sourceCostPrice,
    targetProductId: presentText(record, ['targetProductId', 'target_product_id', 'targetId', 'target_id']),
    targetProductName: presentText(
      record,
      ['targetProductName', 'target_product_name', 'targetName', 'target_name'],
      'Produk Tujuan',
    ),
    targetBarcode: presentText(record, ['targetBarcode', 'target_barcode']),
    targetQty,
    targetUnit: filledText(record, ['targetUnit', 'target_unit'], 'Pcs'),
    targetPrice: positiveAmountOf(record, ['targetPrice', 'target_price']),
    oldTargetCostPrice: optionalAmount(record, 'oldTargetCostPrice', 'old_target_cost_price'),
    appliedCostPrice: positiveAmountOf(
      record,
      ['appliedCostPrice', 'applied_cost_price', 'unitCostTransferred'],
      unitHpp,
    ),
    conversionRatio: optionalAmount(record, 'conversionRatio', 'conversion_ratio'),
    packagingCostPerPcs: amountOf(record, ['packagingCostPerPcs', 'packaging_cost']),
    totalPackagingCost: amountOf(record, ['totalPackagingCost', 'total_packaging_cost']),
    totalCost,
    unitHpp,
    weightedHpp: optionalAmount(record, 'weightedHpp', 'weighted_hpp'),
    hppMode: optionalText(record, 'hppMode', 'hpp_mode'),
    userNik: optionalText(record, 'userNik', 'user_nik'),
    operator: filledText(record, ['operator'], 'Kepala Toko'),
    notes: presentText(record, ['notes', 'note']),
    createdAt,
    synced: readSyncedFlag(record),
    cloudSynced: readCloudSynced(record),
  })
}
