import { type PlainRecord, type StockMutationRecord, toTrimmedText } from '../../domain/index.js'
import type { SaveResult } from '../../store/disk/save_result.js'
import type { Refusal } from '../../store/disk/writing/write_records.js'
import { pos } from '../../store/state/pos.js'
import type { StockMutationRequest } from '../../store/stock/move_stock.js'
import { type StockDocumentResult, saveStockDocument } from '../../store/stock/stock_document.js'
import { inServerTime } from '../connection/server_clock.js'
import { STORE_CHANGED, type SyncLink } from '../cycle/sync_link.js'
import { findRecords } from '../pending/unsent.js'
import { daysAgo } from '../pull/late_rows.js'
import { wholeStock } from '../rows/product_rows.js'
import type { Agreement } from './agreement.js'
import { movementsSinceCount, openArticles } from './open_articles.js'
import { isInStock, othersMovements } from './others_movements.js'
import {
  BY_LAST_COUNT,
  type Correction,
  correctionOfCount,
  enteredAfterReset,
  heldByCount,
  IN_LAST_COUNT,
  isAwaitingReplacement,
  isCount,
  isEnteredLate,
  lastCount,
  type Movements,
} from './shelf_stock.js'

/** How long a till may have sold without a line what another one has counted. */
const LONGEST_UNHEARD_DAYS = 31

interface StockNews {
  rows: readonly PlainRecord[]
  /** The other tills that they tell of, and when the last parcel of each arrived. */
  heardTills: ReadonlyMap<string, string>
  /** The same of all tills. */
  until: string | undefined
}

interface SettledCounts {
  /** The products whose last count is one of this till. */
  countedHere: Set<string>
  /** Of those that were looked at, the products that anybody has counted. */
  counted: Set<string>
}

/** Before the pulled stock is taken: books what makes it agree with what was counted last. */
export async function settleCounts(
  link: SyncLink,
  agreement: Agreement,
  { rows, heardTills, until }: StockNews,
): Promise<SettledCounts> {
  const settled: SettledCounts = { countedHere: new Set(), counted: new Set() }
  const { rowIds, comparedUntil = '', soldBelow = new Map<string, number>() } = agreement
  const open = openArticles(pos.mutations, agreement, heardTills)
  const belowNone = pos.products.filter(({ id, stock }) => stock < 0 || soldBelow.has(id)).map(({ id }) => id)
  for (const [id, own] of movementsSinceCount(pos.mutations, belowNone)) {
    // Like a counted stock, it isn't brought back to 0.
    if (own.some(isAwaitingReplacement)) {
      settled.countedHere.add(id)
      settled.counted.add(id)
    } else if (soldBelow.has(id))
      open.set(id, { since: lastCount(own)?.timestamp ?? daysAgo(LONGEST_UNHEARD_DAYS), isCounted: true })
  }
  if (open.size === 0) return settled

  const rowIdOf = (id: string) => rowIds.get(id) ?? id
  const [since = ''] = Array.from(open.values(), (article) => article.since).sort()
  const told = await othersMovements(link, since, [...open.keys()].map(rowIdOf))
  const heard = told.filter((each) => isCount(each) || isInStock(each, until))
  const theirsOf = (id: string) => heard.filter(({ productId }) => productId === rowIdOf(id))
  const stocks = new Map(rows.map((row) => [toTrimmedText(row.id), wholeStock(row)]))

  if (!link.isCurrent) throw new Error(STORE_CHANGED)
  const dated = await dateBehindReset(open.keys(), theirsOf)
  if (!dated.success) throw new Error(dated.error)
  const saved = await book(() => {
    if (!link.isCurrent) return { error: STORE_CHANGED }
    return [...movementsSinceCount(pos.mutations, open.keys())].flatMap(([id, own]) => {
      const theirs = theirsOf(id)
      if (lastCount([...own, ...theirs])) settled.counted.add(id)
      const product = pos.products.find((each) => each.id === id)
      const agreed = agreedStock(agreement, settled.counted, id)
      if (!product || agreed === undefined) return []
      const stock = product.stock + (stocks.get(rowIdOf(id)) ?? agreed) - agreed
      const correction = open.get(id)?.isCounted && correctionOfCount({ own, theirs }, stock)
      if (!correction) return heldRequests({ own, theirs, comparedUntil: comparedUntil && inServerTime(comparedUntil) })
      settled.countedHere.add(id)
      return [requestOf(correction)]
    })
  })
  if (!saved.success) throw new Error(saved.error)
  return settled
}

/** Who has counted an article last sees to it that it doesn't stay below 0. */
export function leaveToCount(agreement: Agreement, counted: ReadonlySet<string>): void {
  for (const id of agreement.soldBelow?.keys() ?? []) agreement.baseline.set(id, agreedStock(agreement, counted, id))
  delete agreement.soldBelow
}

function agreedStock({ baseline, soldBelow }: Agreement, counted: ReadonlySet<string>, id: string): number | undefined {
  const agreed = baseline.get(id)
  return agreed === undefined ? undefined : agreed + ((counted.has(id) && soldBelow?.get(id)) || 0)
}

/**
 * What has just been entered, and is older than the last count here, moves nothing: also where no till is to be heard.
 * Answers whether there was any.
 */
export async function holdByCounts(entered: readonly StockMutationRecord[]): Promise<boolean> {
  const late = entered.filter(isEnteredLate)
  const [first] = late
  if (!first) return false
  await pos.loaded.all
  const comparedUntil = inServerTime(new Date(Date.parse(first.createdAt) - 1).toISOString())
  const ids = late.map(({ productId }) => productId)
  // What can't be stored now, the next pull books.
  if (!(await dateBehindReset(ids)).success) return false
  const held = await book(() =>
    [...movementsSinceCount(pos.mutations, ids).values()].flatMap((own) =>
      heldRequests({ own, theirs: [], comparedUntil }),
    ),
  )
  return held.success && held.mutations.length > 0
}

/** What comes in whole bears the time of its entry, by which the other tills know it. */
async function dateBehindReset(
  productIds: Iterable<string>,
  theirsOf: (productId: string) => StockMutationRecord[] = () => [],
): Promise<SaveResult> {
  const enteredAt = (lpbId: string) =>
    inServerTime(pos.lpbRecords.find(({ id }) => id === lpbId)?.createdAt ?? new Date(0).toISOString())
  const entered = [...movementsSinceCount(pos.mutations, productIds)].flatMap(([id, own]) =>
    enteredAfterReset({ own, theirs: theirsOf(id) }, enteredAt),
  )
  const mutations = findRecords('mutations', new Set(entered.map(({ id }) => id)))
  const dated = mutations.map((each) => ({ ...each, timestamp: each.createdAt, synced: false, cloudSynced: false }))
  return dated.length > 0 ? pos.saveRecords({ mutations: dated }) : { success: true }
}

function heldRequests({ own, theirs, comparedUntil }: Movements & { comparedUntil: string }): StockMutationRequest[] {
  const unheard = own.filter(({ note, createdAt }) => createdAt > comparedUntil && note !== IN_LAST_COUNT)
  return heldByCount({ own, theirs }, unheard).map((held) => ({
    ...requestOf(held),
    id: `${held.of.id}-HELD`,
    note: IN_LAST_COUNT,
  }))
}

function requestOf({ type, qty, costPrice, of }: Correction): StockMutationRequest {
  const { productId, operator } = of
  // By this device's clock.
  const [entered = of] = findRecords('mutations', new Set([of.id]))
  const countedAt = entered.timestamp
  return { productId, type, qty, costPrice, operator, countedAt, note: BY_LAST_COUNT, allowNegative: true }
}

function book(build: () => StockMutationRequest[] | Refusal): Promise<StockDocumentResult> {
  return saveStockDocument(() => {
    const built = build()
    if ('error' in built) return built
    // Should the pull fail behind this, the next one finds what was held.
    const booked = new Set(findRecords('mutations', new Set(built.map(({ id }) => id))).map(({ id }) => id))
    const requests = built.filter(({ id = '', qty }) => qty !== 0 && !booked.has(id))
    return { requests, allowUnknownProducts: true, skipCloudSync: true }
  })
}
