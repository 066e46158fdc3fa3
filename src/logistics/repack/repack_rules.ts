/*
 * Works out what a repack costs and what it writes, without touching the store. A Batch goes in,
 * and a Repack comes out with the record for the log and the two stock movements that belong to
 * it. Both dialogs share the costing and the movements and differ in how the cost mode is chosen,
 * in notes and units, and in whether stock may go negative. The products passed in must be
 * current, since stock and cost are read straight from them.
 */
import { type ProductRecord, type RepackRecord, TERMINAL_SLOTS } from '../../domain/index.js'
import type { StockMutationRequest } from '../../store/stock/move_stock.js'
import type { DocumentStamp } from '../common/document_stamp.js'

/** So much of the bulk product becomes so many retail packs. */
export interface Batch {
  source: ProductRecord
  target: ProductRecord
  sourceQty: number
  targetQty: number
  /** For each pack. */
  packagingCost: number
}

/**
 * The two parts belong together: saving the record without its movements would log a repack that
 * never moved any stock.
 */
export interface Repack {
  record: RepackRecord
  requests: StockMutationRequest[]
}

export interface RepackHead extends DocumentStamp {
  id: string
}

export interface WorkbenchChoices {
  /** "new", "weighted" or "keep". */
  hppMode: string
  notes: string
}

/**
 * targetQty must be above zero, because unitHpp divides by it. For 1 bale at 100,000 into 10 packs
 * with 500 of packaging, the total is 105,000 and unitHpp 10,500.
 */
export function repackCosts({ source, target, sourceQty, targetQty, packagingCost }: Batch) {
  const totalPackagingCost = targetQty * packagingCost
  const totalCost = sourceQty * source.costPrice + totalPackagingCost
  // Oversold stock counts as empty. With -5 on the shelf and 10 new packs the average would
  // otherwise divide by 5 instead of 10.
  const shelf = Math.max(0, target.stock)
  return {
    totalPackagingCost,
    totalCost,
    unitHpp: Math.round(totalCost / targetQty),
    weightedHpp: Math.round((shelf * target.costPrice + totalCost) / (shelf + targetQty)),
  }
}

/** The menu's dialog averages wherever the shelf holds packs that have a cost. */
export function newerRepack(batch: Batch, head: RepackHead): Repack {
  const { source, target, sourceQty, targetQty } = batch
  const units = { sourceUnit: source.unit || 'Bal', targetUnit: target.unit || 'Bks' }
  const [taken, made] = [`${sourceQty} ${units.sourceUnit}`, `${targetQty} ${units.targetUnit}`]
  // The ratio is kept to two decimals: 3 bales into 40 packs give 13.33.
  const record = {
    ...costedRecord(batch, head, target.stock > 0 && target.costPrice > 0 ? 'weighted' : 'new'),
    ...units,
    conversionRatio: Math.round((targetQty / sourceQty) * 100) / 100,
    notes: `Repacking Kemasan Toko (${taken} -> ${made})`,
  }
  const requests = movementsOf(
    record,
    { note: `Repack Bal ke Eceran "${target.name}" (+${made}) [${head.id}]` },
    { note: `Hasil Repack Bal dari "${source.name}" (-${taken}) [${head.id}]` },
  )
  return { record, requests }
}

export function workbenchRepack(batch: Batch, head: RepackHead, { hppMode, notes }: WorkbenchChoices): Repack {
  const { source, target, sourceQty, targetQty } = batch
  const units = { sourceUnit: source.unit || 'Bal', targetUnit: target.unit || 'Pcs' }
  const record = { ...costedRecord(batch, head, hppMode), ...units, notes }
  const tail = `[${head.id}] - ${notes}`
  // Stock of the source may go below zero here, unlike in the menu. With "keep", or any unknown
  // mode, the product's cost is left alone.
  const requests = movementsOf(
    record,
    { note: `Repack ke: ${target.name} (+${targetQty} ${target.unit}) ${tail}`, allowNegative: true },
    {
      note: `Hasil repack dari: ${source.name} (-${sourceQty} ${source.unit}) ${tail}`,
      updateProductCost: hppMode === 'new' || hppMode === 'weighted',
    },
  )
  return { record, requests }
}

/** What every record of a repack says of itself and of its two products. */
export function recordBase({ source, target, sourceQty, targetQty }: Omit<Batch, 'packagingCost'>, head: RepackHead) {
  // Names, barcodes and prices are copied in, so the record still tells what held at the time
  // after a product changes.
  const { id, storeId, date, time, operator, now } = head
  return {
    id,
    storeId,
    date,
    time,
    sourceProductId: source.id,
    sourceProductName: source.name,
    sourceBarcode: source.barcode,
    sourceQty,
    sourceCostPrice: source.costPrice,
    targetProductId: target.id,
    targetProductName: target.name,
    targetBarcode: target.barcode,
    targetQty,
    targetPrice: target.price,
    operator,
    createdAt: now.toISOString(),
    synced: false,
  }
}

/** Each terminal counts its own repacks, and all meet in one table of the backend: only the first goes unnamed. */
export function workbenchNumber(date: string, slot: string, count: number): string {
  // "2026-09-16", K2 and 7 give RPK-K2-20260916-0007. Counts above 9999 simply grow longer.
  const terminal = slot === TERMINAL_SLOTS.K1 ? '' : `${slot}-`
  return `RPK-${terminal}${date.replaceAll('-', '')}-${String(count).padStart(4, '0')}`
}

function costedRecord(batch: Batch, head: RepackHead, hppMode: string) {
  const costs = repackCosts(batch)
  const oldTargetCostPrice = batch.target.costPrice
  // A mode that is neither "weighted" nor "new" ends up with the old cost.
  const averagedOrKept = hppMode === 'weighted' ? costs.weightedHpp : oldTargetCostPrice
  return {
    ...recordBase(batch, head),
    ...costs,
    hppMode,
    oldTargetCostPrice,
    appliedCostPrice: hppMode === 'new' ? costs.unitHpp : averagedOrKept,
    packagingCostPerPcs: batch.packagingCost,
  }
}

function movementsOf(record: RepackRecord, out: StockMutationRequest, into: StockMutationRequest) {
  // Ids derive from the record's, so one repack gives the same pair each time. The extras are
  // spread last and would override a field of the same name.
  const { id, sourceProductId, sourceQty, targetProductId, targetQty, appliedCostPrice: costPrice } = record
  return [
    { id: `MUT-${id}-OUT`, type: 'OUT_REPACK', productId: sourceProductId, qty: -sourceQty, ...out },
    { id: `MUT-${id}-IN`, type: 'IN_REPACK', productId: targetProductId, qty: targetQty, costPrice, ...into },
  ]
}
