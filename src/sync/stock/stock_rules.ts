import {
  type PlainRecord,
  type ProductRecord,
  type StockMutationRecord,
  signedQuantity,
  sumBy,
  toFiniteNumber,
} from '../../domain/index.js'
import { wholeStock, withCloudMetadata } from '../rows/product_rows.js'
import { ALL_EDITED, masterDigest, mergeMaster } from './master_digest.js'

/* Stock never travels as an amount: each side adds what the other has changed since the baseline. */

type Movement = Pick<StockMutationRecord, 'productId' | 'type' | 'qty'>

type DatedMovement = Movement & Pick<StockMutationRecord, 'note' | 'createdAt'>

/** What a batch without an answer has sent for a product, and how far the primary's stock has moved since. */
export interface Outcome {
  delta: number
  /** Less what the other tills are known to have moved. */
  moved: number
}

/** Money rows and notes that share the table of the movements. */
const NO_MOVEMENT = /^$|^(OPEX_EXPENSE|CASH_DROP|KASBON_RECORD|KASBON_PAYMENT)$|^(META|SYSTEM)_/

/** The local stock once the primary's is known. Fractions stay on the device, which alone knows of them. */
export function stockAfterPull(local: number, agreed: number, cloud: number, twice = 0): number {
  return cloud === agreed ? local : Math.max(0, local + cloud - agreed - twice)
}

/**
 * Below 0, tills without a line have sold the same goods. Each brings back to 0 only what it has agreed on as its own
 * part; if each brought back all of it, the shop would own goods that don't exist.
 */
export function stockHeard(cloud: number, agreed = 0): number {
  return Math.max(cloud, Math.min(0, agreed))
}

/**
 * What was counted last is the stock. Of what two tills have moved before hearing of each other, all that is older than
 * that count had left the shelf by then: the sum of it on the side that didn't count.
 */
export function countedAlready(own: readonly DatedMovement[], others: readonly DatedMovement[]): number {
  const counts = [...own, ...others].filter(isCount)
  const [last] = counts.sort((a, b) => b.createdAt.localeCompare(a.createdAt))
  if (!last) return 0
  const unheard = own.includes(last) ? others : own
  return sumBy(
    unheard.filter(({ createdAt }) => createdAt < last.createdAt),
    ({ type, qty }) => (isMovement(type) ? signedQuantity(type, qty) : 0),
  )
}

/** Somebody has been at the shelf, unlike for a delivery that is taken back. */
function isCount({ type, note }: DatedMovement): boolean {
  return /^SO_/.test(type) || /^koreksi stok manual/i.test(note)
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

/** What a row of the primary makes of a product's master data. Without a digest, an unsent product wins as a whole. */
export function takeMasterData(product: ProductRecord, row: PlainRecord, agreed: string | undefined) {
  const before = agreed ?? (product.synced === false ? ALL_EDITED : masterDigest(product))
  return mergeMaster(product, asInRow(product, row), before)
}

export function asInRow(product: ProductRecord, row: PlainRecord): ProductRecord {
  const theirs = withCloudMetadata(product, row)
  theirs.minStock = Math.trunc(toFiniteNumber(row.min_stock, product.minStock))
  return theirs
}

/**
 * Whether a batch whose answer was lost has been added. The request has no id, but it is added whole or not at all,
 * so its products decide together: for the reading that leaves less to be explained by the other tills.
 */
export function wasApplied(outcomes: readonly Outcome[]): boolean {
  return sumBy(outcomes, ({ delta, moved }) => surprise(moved - delta) - surprise(moved)) <= 0
}

/** Whether nothing is left to guess: the stocks show the whole batch or none of it, and no stranger's change. */
export function isExplained(outcomes: readonly Outcome[]): boolean {
  return outcomes.every(({ delta, moved }) => moved === delta) || outcomes.every(({ moved }) => moved === 0)
}

/** Another till has more likely moved nothing than something, little than much, and sold than received. */
function surprise(movedByOthers: number): number {
  if (movedByOthers === 0) return 0
  return (movedByOthers < 0 ? 2 : 4) + Math.log(Math.abs(movedByOthers))
}
