import type { StockMutationRecord } from '../../domain/index.js'
import { inServerTime } from '../connection/server_clock.js'
import { daysAgo } from '../pull/late_rows.js'
import { movedAt } from '../rows/goods_rows.js'
import { timeOf } from '../rows/row_context.js'
import type { Agreement } from './agreement.js'
import { BY_LAST_COUNT, isCount, isEnteredLate } from './shelf_stock.js'

/**
 * So often each till is heard from before a count is closed. Its next parcel may have been packed before the count, and
 * what it has told by then may be on its way with the one after.
 */
const HEARD_OUT = 3
/** A till that is heard for the first time has just signed in. It can't have sold for long before. */
const NEW_TILL_DAYS = 1

export interface OpenArticle {
  /** What the other tills have moved since matters. */
  since: string
  /** Or something was entered that another till may have counted already. */
  isCounted: boolean
}

/**
 * A count is open while it is new, and until each till has been heard out since. Only what was entered lately is looked
 * through, and nothing is asked for where nothing was counted.
 */
export function openArticles(
  mutations: readonly StockMutationRecord[],
  { heardAt, comparedUntil }: Pick<Agreement, 'heardAt' | 'comparedUntil'>,
  news: ReadonlyMap<string, unknown>,
): Map<string, OpenArticle> {
  const open = new Map<string, OpenArticle>()
  // The first pull finds the stock as it is.
  if (comparedUntil === undefined) return open
  const firstHeard = (id: string) => timeOf(heardAt?.get(id)?.at(-1) ?? daysAgo(NEW_TILL_DAYS))
  const closedUntil = Math.min(...[...news.keys()].map(firstHeard))
  // Histories are newest first.
  for (const movement of mutations) {
    const isNew = movement.createdAt > comparedUntil
    if (!isNew && timeOf(inServerTime(movement.createdAt)) < closedUntil) break
    const isOfCount = isCount(movement) || movement.note === BY_LAST_COUNT
    if (!isOfCount && !(isNew && isEnteredLate(movement))) continue
    const { since = '', isCounted = false } = open.get(movement.productId) ?? {}
    const at = movedAt(movement)
    open.set(movement.productId, { since: since && since < at ? since : at, isCounted: isCounted || isOfCount })
  }
  return open
}

/** When a till was heard the last few times, now that it has sent this. */
export function heardAgain(at: string, before = Array<string>(HEARD_OUT).fill(daysAgo(NEW_TILL_DAYS))): string[] {
  return [at, ...before].slice(0, HEARD_OUT)
}

/** What this till has entered for each of these products since it was last counted here, in the server's time. */
export function movementsSinceCount(
  mutations: readonly StockMutationRecord[],
  productIds: Iterable<string>,
): Map<string, StockMutationRecord[]> {
  const movements = new Map(Array.from(productIds, (id): [string, StockMutationRecord[]] => [id, []]))
  if (movements.size === 0) return movements
  const countedAt = new Map<string, string>()
  for (const movement of mutations) {
    const { productId, timestamp, createdAt } = movement
    if (!movements.has(productId)) continue
    const counted = countedAt.get(productId) ?? ''
    if (createdAt < counted) continue
    if (isCount(movement) && timestamp > counted) countedAt.set(productId, timestamp)
    movements.get(productId)?.push({ ...movement, timestamp: movedAt(movement), createdAt: inServerTime(createdAt) })
  }
  return movements
}
