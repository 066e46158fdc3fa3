import { fieldsOf, isVoidedRecord, type ProductRecord } from '../../domain/index.js'
import { isSent } from '../../store/disk/mirror_selection.js'
import { isUnsentMember } from '../../store/state/unsent_member.js'
import { timeOf } from '../../sync/rows/row_context.js'
import { type Item, joinList, type ListName, MASTER_LISTS } from './lists.js'

/* Which copy of a record counts. The primary has the truth, but hears of it last. */

const isUnsent: { readonly [Name in ListName]?: (record: Item<Name>) => boolean } = { members: isUnsentMember }

/** What the device has not sent counts over the primary's rows, and what only the device has comes after them. */
export function underDevice<Name extends ListName>(name: Name, own: Item<Name>[], primary: Item<Name>[]) {
  const known = byId(primary)
  const isUnsentHere = isUnsent[name] ?? ((record) => !isSent(record))
  const ahead = own.filter((record) => {
    const copy = known.get(record.id)
    return copy && (isUnsentHere(record) || (!MASTER_LISTS.includes(name) && isNewer(record, copy)))
  })
  return joinList(name, inPlaceOf(primary, ahead), own)
}

/** Of each product that both have, the primary's stock and what this device has sold or taken in since. */
export function underDeviceStock(
  own: ProductRecord[],
  primary: ProductRecord[],
  unsentStock: ReadonlyMap<string, number>,
): ProductRecord[] {
  const edited = byId(own.filter(({ synced }) => synced === false))
  const products = primary.map((product) => {
    const change = unsentStock.get(product.id) ?? 0
    const copy = edited.get(product.id) ?? product
    return change === 0 && copy === product ? product : { ...copy, stock: product.stock + change }
  })
  return joinList('products', products, own)
}

/** The mirror adds what the tills have sent to it alone, and never takes anything away. */
export function withMirror<Name extends ListName>(name: Name, held: Item<Name>[], mirror: Item<Name>[]) {
  if (mirror.length === 0) return held
  const newest = MASTER_LISTS.includes(name) ? held.reduce((time, each) => Math.max(time, changedAt(each)), 0) : 0
  const known = byId(held)
  const news = mirror.filter((record) => {
    if (newest > 0) return changedAt(record) > newest
    const copy = known.get(record.id)
    return !copy || isNewer(record, copy)
  })
  return joinList(name, inPlaceOf(held, news), news)
}

function isNewer(record: { id: string }, copy: { id: string }): boolean {
  return changedAt(record) > changedAt(copy) || (isVoidedRecord(record) && !isVoidedRecord(copy))
}

function changedAt(record: { id: string }): number {
  return timeOf(fieldsOf(record).updatedAt)
}

function byId<Record extends { id: string }>(records: readonly Record[]): Map<string, Record> {
  return new Map(records.map((record) => [record.id, record]))
}

function inPlaceOf<Record extends { id: string }>(records: Record[], copies: Record[]): Record[] {
  if (copies.length === 0) return records
  const newer = byId(copies)
  return records.map((record) => newer.get(record.id) ?? record)
}
