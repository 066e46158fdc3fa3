import {
  generateMillisecondId,
  getEffectiveUnitCost,
  type ProductRecord,
  randomBetween,
  resolveActiveTerminalSlot,
  type StockMutationRecord,
  type WasteRecord,
} from '../../domain/index.js'
import type { StockMutationRequest } from '../../store/stock/move_stock.js'
import type { DocumentStamp } from '../common/document_stamp.js'

/** So many of one product that leave the shelf unsold. */
export interface Outgoing {
  product: ProductRecord
  qty: number
}

export interface WriteOff extends Outgoing {
  reason: string
  notes: string
}

/** A line of the write-off history. */
export type BapEntry = Pick<
  WasteRecord,
  'date' | 'time' | 'productName' | 'qty' | 'unit' | 'costPrice' | 'totalLoss' | 'reason' | 'notes' | 'operator'
>

export function unitOf(goods: { unit?: string } | null): string {
  return goods?.unit || 'Bks'
}

/** "3 Bks" */
export function quantityOf(goods: { qty?: number; unit?: string }): string {
  return `${goods.qty ?? 0} ${unitOf(goods)}`
}

/** What a write-off and a claim say alike. */
/** The id names the till, since a till that is replaced asks the backend for its own. */
export function outgoingFields(prefix: 'WST' | 'SRT', { product, qty }: Outgoing, { now, storeId }: DocumentStamp) {
  return {
    id: `${prefix}-${resolveActiveTerminalSlot()}-${now.getTime()}-${randomBetween(0, 999)}`,
    storeId,
    productId: product.id,
    productName: product.name,
    barcode: product.barcode,
    qty,
    unit: unitOf(product),
    costPrice: getEffectiveUnitCost(product),
    createdAt: now.toISOString(),
    synced: false,
  }
}

/** The user has been asked where it takes the stock below zero. The ledger values it at the effective cost. */
export function outgoingMovement(type: string, { product, qty }: Outgoing, note: string): StockMutationRequest {
  return { id: generateMillisecondId('MUT'), type, productId: product.id, qty: -qty, allowNegative: true, note }
}

export function wasteRecordOf(writeOff: WriteOff, stamp: DocumentStamp): WasteRecord {
  const goods = outgoingFields('WST', writeOff, stamp)
  const { date, time, operator } = stamp
  const { reason, notes } = writeOff
  return { ...goods, totalLoss: goods.costPrice * goods.qty, reason, notes, operator, date, time }
}

export function writeOffMovement(writeOff: WriteOff, { totalLoss }: WasteRecord): StockMutationRequest {
  const note = `BAP Pemusnahan [${writeOff.reason}]: ${writeOff.notes}`
  return { ...outgoingMovement('OUT_DAMAGE', writeOff, note), totalLoss }
}

/** The documents, then the damage that has none: that of the older form, and of other terminals. */
export function bapEntries(records: readonly WasteRecord[], mutations: readonly StockMutationRecord[]): BapEntry[] {
  const entries: BapEntry[] = [...records]
  const listed = new Set(records.map(keyOf))
  for (const mutation of mutations) {
    if (mutation.type.toUpperCase() !== 'OUT_DAMAGE' || listed.has(keyOf(mutation))) continue
    listed.add(keyOf(mutation))
    entries.push(entryOf(mutation))
  }
  return entries
}

function keyOf({ productId, date, qty }: WasteRecord | StockMutationRecord): string {
  return `${productId}-${date}-${Math.abs(qty)}`
}

function entryOf(mutation: StockMutationRecord): BapEntry {
  const { totalLoss = 0, note, reason } = mutation
  return { ...mutation, totalLoss, unit: 'Bks', reason: 'Pemusnahan Barang Rusak', notes: note || reason || '' }
}
