import {
  type PlainRecord,
  type ProductRecord,
  type StockMutationRecord,
  signedQuantity,
  toFiniteNumber,
} from '../../domain/index.js'
import { wholeStock, withCloudMetadata } from '../rows/product_rows.js'
import { timeOf } from '../rows/row_context.js'
import { ALL_EDITED, masterDigest, mergeMaster } from './master_digest.js'

/* Stock never travels as an amount: each side adds what the other has changed since the baseline. */

type Movement = Pick<StockMutationRecord, 'productId' | 'type' | 'qty'>

/** Money rows and notes that share the table of the movements. */
const NO_MOVEMENT = /^$|^(OPEX_EXPENSE|CASH_DROP|KASBON_RECORD|KASBON_PAYMENT)$|^(META|SYSTEM)_/

/** The local stock once the primary's is known. Fractions stay on the device, which alone knows of them. */
export function stockAfterPull(local: number, agreed: number, cloud: number): number {
  return cloud === agreed ? local : Math.max(0, local + cloud - agreed)
}

interface TakenStock {
  stock: number
  agreed: number
  /** By how much what was sent has taken the primary's stock below 0. */
  below: number
}

/**
 * The same with the stock that is agreed on from then on. What was moved here and not `sent` yet stays to be sent, also
 * where nothing is left to take it from: another till may have received it.
 */
export function takeStock(local: number, agreed: number, cloud: number, sent = 0): TakenStock {
  const stock = stockAfterPull(local, agreed, cloud)
  const moved = wholeStock({ stock: local }) - agreed
  if (cloud + moved >= 0) return { stock, agreed: cloud, below: 0 }
  const below = Math.max(0, -cloud - sent)
  // What is brought back is none of the stock any more, or each pull would bring it back anew. Where more was taken since
  // the parcel left, that waits for the next pull.
  const left = below > 0 && moved >= sent ? 0 : stock
  return { stock: left, agreed: wholeStock({ stock: left }) - below - moved, below }
}

/**
 * Below 0, tills without a line have sold the same goods. Each brings back to 0 only what it has agreed on as its own
 * part; if each brought back all of it, the shop would own goods that don't exist.
 */
export function stockHeard(cloud: number, agreed = 0): number {
  return Math.max(cloud, Math.min(0, agreed))
}

/** The net quantity of the movements, by product id. */
export function netMovements(movements: readonly Movement[]): Map<string, number> {
  const sums = new Map<string, number>()
  for (const { productId, type, qty } of movements) {
    if (isMovement(type)) sums.set(productId, (sums.get(productId) ?? 0) + signedQuantity(type, qty))
  }
  return sums
}

/** A count, or another change of the books alone. */
export function isCorrection({ type }: Pick<StockMutationRecord, 'type'>): boolean {
  return /^(SO_|ADJUST)/.test(type)
}

export function isMovement(type: string): boolean {
  return !NO_MOVEMENT.test(type)
}

/** For a product without a baseline: the stock that it had before the movements that the primary hasn't heard of. */
export function presumedBaseline(product: ProductRecord, unsentMovement = 0): number {
  return wholeStock({ stock: product.stock - unsentMovement })
}

/**
 * What a row of the primary makes of a product's master data. Without a digest, an unsent or newer one wins as a whole. One
 * that was only `moved` here is newer too, but not edited.
 */
export function takeMasterData(product: ProductRecord, row: PlainRecord, agreed: string | undefined, moved = false) {
  const isNewer = !moved && timeOf(product.updatedAt) > timeOf(row.updated_at)
  const isEdited = product.synced === false || isNewer
  const before = agreed ?? (isEdited ? ALL_EDITED : masterDigest(product))
  return mergeMaster(product, asInRow(product, row), () => saidIn(row, product), before)
}

export function asInRow(product: ProductRecord, row: PlainRecord): ProductRecord {
  const theirs = withCloudMetadata(product, row)
  theirs.minStock = Math.trunc(toFiniteNumber(row.min_stock, product.minStock))
  return theirs
}

/** The row without what it leaves empty and `asInRow` fills in from here: that proves no edit to have arrived. */
function saidIn(row: PlainRecord, { barcodeDus, ...product }: ProductRecord): ProductRecord {
  // The pieces of a carton without a code never travel.
  if (barcodeDus !== undefined) delete product.dusQty
  return asInRow({ ...product, costPrice: 0, price: 0, priceA: 0, wholesaleBarcode: '' }, row)
}
