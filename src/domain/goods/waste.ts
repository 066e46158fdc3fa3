/*
 * Turns a loosely shaped write-off row into a complete `WasteRecord`, with defaults for the texts
 * it lacks and a loss reckoned from quantity and cost when none is stored. Quantity and cost price
 * are read first because they serve both as fields and as the basis of that loss.
 */
import { resolveRecordTimestamps } from '../base/dates.js'
import {
  buildRecord,
  filledText,
  optionalText,
  positiveAmountOf,
  presentText,
  readCloudSynced,
  readSyncedFlag,
  storeIdOf,
} from '../base/fields.js'
import { generateMillisecondId } from '../base/ids.js'
import { toPlainRecord } from '../base/plain_record.js'

export interface WasteRecord {
  id: string
  storeId: string
  date: string
  time: string
  createdAt: string
  productId: string
  productName: string
  barcode: string
  qty: number
  unit: string
  costPrice: number
  /**
   * The loss at cost price, not at the selling price, when it is reckoned here.
   */
  totalLoss: number
  reason: string
  notes?: string
  operator: string
  authorizedBy?: string
  synced: boolean
  cloudSynced?: boolean
}

/**
 * A row without an id gets a fresh one on each call, so normalising the same row twice yields two
 * different ids. Keep the first result if the id has to stay stable.
 */
export function normalizeWasteRecord(row: unknown, storeId?: unknown): WasteRecord {
  const record = toPlainRecord(row)
  const { date, time, createdAt } = resolveRecordTimestamps(record)
  // Read through the positive-amount helper, so a negative quantity cannot turn the loss into a
  // gain.
  const qty = positiveAmountOf(record, ['qty'])
  const costPrice = positiveAmountOf(record, ['costPrice', 'cost_price'])
  return buildRecord<WasteRecord>({
    id: presentText(record, ['id']) || generateMillisecondId('WST'),
    storeId: storeIdOf(record, storeId),
    date,
    time,
    createdAt,
    productId: presentText(record, ['productId', 'product_id']),
    productName: presentText(record, ['productName', 'product_name', 'name']),
    barcode: presentText(record, ['barcode']),
    qty,
    unit: filledText(record, ['unit'], 'pcs'),
    costPrice,
    totalLoss: positiveAmountOf(record, ['totalLoss', 'total_loss'], qty * costPrice),
    reason: presentText(record, ['reason'], 'Rusak / Kadaluarsa'),
    notes: optionalText(record, 'notes', 'note'),
    operator: filledText(record, ['operator', 'authorizedBy'], 'Kasir'),
    authorizedBy: optionalText(record, 'authorizedBy', 'authorized_by'),
    synced: readSyncedFlag(record),
    cloudSynced: readCloudSynced(record),
  })
}
