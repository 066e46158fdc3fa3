import {
  DAYS_TO_ENTER_ANEW,
  plainQuantity,
  type StockMutationRecord,
  signedQuantity,
  toFiniteNumber,
} from '../../domain/index.js'
import { daysAgo } from '../pull/late_rows.js'
import { timeOf } from '../rows/row_context.js'
import { isCorrection, isMovement } from './stock_rules.js'

/*
 * The stock is what was counted last, at whichever till, and what all tills have moved on the shelf since. It is reckoned
 * anew from that count, and never added up from news to news.
 *
 * Movements are in the server's time: `timestamp` says when the goods moved or were counted, `createdAt` when that was
 * entered.
 */
type Movement = StockMutationRecord

/** Of one article. */
export interface Movements {
  /** What this till has entered. */
  own: readonly Movement[]
  /** What it has heard of the others. */
  theirs: readonly Movement[]
}

export interface Correction {
  type: 'SO_PLUS' | 'SO_MINUS' | 'ADJUST'
  qty: number
  /** Of the count. A mistyped delivery has another one, and what it books there and back would be a loss or hide one. */
  costPrice: number
  /** The count, or the movement that it has in it. */
  of: Movement
}

/** The tills know by these notes what is no count of its own. */
export const BY_LAST_COUNT = 'Stock Opname: disesuaikan dengan hitungan terakhir'
export const IN_LAST_COUNT = 'Stock Opname: sudah termasuk dalam hitungan terakhir'

/** So begins the note where a stock was set to 0, whatever lies on the shelf. */
export const STOCK_RESET = 'Koreksi stok manual: '

/**
 * What lies on the shelf. Goods that the count had missed, and that are sold all the same, leave nothing there, and not
 * less. What was sold of a voided delivery lay there, so that void comes last.
 */
export function shelfStock(counted: number, countedAt: string, movements: readonly Movement[]): number {
  return movements
    .filter((movement) => !isOfBooks(movement) && timeOf(movement.timestamp) >= timeOf(countedAt))
    .sort((a, b) => turnOf(a) - turnOf(b) || unitsOf(b) - unitsOf(a))
    .reduce((stock, movement) => {
      const left = plainQuantity(stock + unitsOf(movement))
      return isAwaitingReplacement(movement) ? left : Math.max(Math.min(0, stock), left)
    }, counted)
}

function turnOf(movement: Movement): number {
  return isAwaitingReplacement(movement) ? Number.MAX_VALUE : timeOf(movement.timestamp)
}

function unitsOf({ type, qty }: Movement): number {
  return signedQuantity(type, qty)
}

/** What the till that has counted last books, so that its stock is what lies on the shelf. Nothing if another one has. */
export function correctionOfCount({ own, theirs }: Movements, stock: number): Correction | undefined {
  const movements = [...own, ...theirs]
  const last = lastCount(movements)
  // A former version has stored no figure.
  if (!last || !own.includes(last) || last.soData?.counted === undefined) return undefined
  const onShelf = shelfStock(toFiniteNumber(last.soData.counted), last.timestamp, movements)
  return correction(last, plainQuantity(onShelf - stock), last)
}

/** What was entered after the last count and is older moves nothing: the count has it in it. */
export function heldByCount({ own, theirs }: Movements, entered: readonly Movement[]): Correction[] {
  const last = lastCount([...own, ...theirs])
  if (!last) return []
  return entered
    .filter((each) => each.id !== last.id && isEnteredLate(each) && timeOf(each.timestamp) < timeOf(last.timestamp))
    .map((each) => correction(isOfBooks(each) ? each : last, -signedQuantity(each.type, each.qty), each))
}

/**
 * What is older than a reset to 0, and belongs to a delivery that was entered behind it. Nobody has counted those goods, so
 * they come in whole, and go with its void. `enteredAt` tells when a receipt was entered.
 */
export function enteredAfterReset({ own, theirs }: Movements, enteredAt: (lpbId: string) => string): Movement[] {
  const last = lastCount([...own, ...theirs])
  if (!last?.note.startsWith(STOCK_RESET)) return []
  const isBefore = (stamp: string) => timeOf(stamp) < timeOf(last.timestamp)
  return own.filter(
    ({ lpbId, timestamp, createdAt }) =>
      lpbId && isBefore(timestamp) && !isBefore(createdAt) && !isBefore(enteredAt(lpbId)),
  )
}

/** Somebody has been at the shelf. */
export function isCount({ type, note }: Pick<Movement, 'type' | 'note'>): boolean {
  return (/^SO_/.test(type) && note !== BY_LAST_COUNT && note !== IN_LAST_COUNT) || /^koreksi stok manual/i.test(note)
}

/** Such as a count, which is typed before it is saved, and a void, which is as old as its delivery. */
export function isEnteredLate({ timestamp, createdAt }: Pick<Movement, 'timestamp' | 'createdAt'>): boolean {
  return timeOf(timestamp) < timeOf(createdAt)
}

export function lastCount(movements: readonly Movement[]): Movement | undefined {
  return movements
    .filter(isCount)
    .reduce<Movement | undefined>((last, each) => (last && last.timestamp >= each.timestamp ? last : each), undefined)
}

/** A void takes back what a delivery has brought. Every other correction moves nothing on the shelf. */
function isOfBooks(movement: Movement): boolean {
  return !isMovement(movement.type) || (isCorrection(movement) && !isReceiptVoid(movement))
}

function isReceiptVoid({ note }: Movement): boolean {
  return note.startsWith('Pembatalan LPB ')
}

/** A void whose delivery may still be entered anew. Until then, what was sold of that is missing. */
export function isAwaitingReplacement(movement: Movement): boolean {
  return isReceiptVoid(movement) && timeOf(movement.createdAt) > timeOf(daysAgo(DAYS_TO_ENTER_ANEW))
}

/** What was a loss by a count is taken back as one, and what takes nothing off the profit gives it nothing. */
function correction({ type, costPrice }: Movement, qty: number, of: Movement): Correction {
  if (!type.startsWith('SO_')) return { type: 'ADJUST', qty, costPrice, of }
  return { type: qty > 0 ? 'SO_PLUS' : 'SO_MINUS', qty, costPrice, of }
}
