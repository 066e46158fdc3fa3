import { isCancelledRecord, isClosingId, type TransactionRecord } from '../../domain/index.js'

type Merge<Item> = (mirrored: Item[], stored: Item[]) => Item[]

interface Progress {
  id?: unknown
  nik?: unknown
  createdAt?: unknown
  updatedAt?: unknown
  klerkId?: unknown
  voidedAt?: unknown
  resolvedAt?: unknown
  agreed?: unknown
}

interface Dated {
  createdAt?: string | null
  date?: string
  time?: string
}

/** Steps that a record never takes back. The void of a goods receipt shows in its note alone. */
const MILESTONES: readonly ((record: Progress) => unknown)[] = [
  ({ klerkId }) => klerkId,
  ({ voidedAt }) => voidedAt,
  ({ resolvedAt }) => resolvedAt,
  isCancelledRecord,
]

/** The earlier copy keeps its fields and takes those it lacks; what one copy knows as synced or closed stays so. */
export function mergeSaleCopies(kept: TransactionRecord, later: TransactionRecord): TransactionRecord {
  const sale = { ...later, ...kept, synced: kept.synced || later.synced }
  if (later.klerked) sale.klerked = true
  if (later.klerkId) sale.klerkId = kept.klerkId || later.klerkId
  if (isClosingId(kept.klerkId) === isClosingId(later.klerkId)) return sale

  // A closing makes its sales unsent again, so only the closed copy knows whether the backend has the link.
  const { klerkId, synced, cloudSynced } = isClosingId(kept.klerkId) ? kept : later
  delete sale.cloudSynced
  return { ...sale, synced, ...(klerkId && { klerkId }), ...(cloudSynced !== undefined && { cloudSynced }) }
}

/** What both have is taken from the mirror, unless the object store knows better. */
export function preferMirrored<Item extends Progress>(mirrored: Item[], stored: Item[]): Item[] {
  const copies = new Map<unknown, Item>()
  for (const record of mirrored) {
    const id = record.id ?? record.nik
    if (id && !copies.has(id)) copies.set(id, record)
  }
  // The object store has every id once, and so many records that looking at them twice would be felt.
  const missing = stored.filter((record) => {
    const id = record.id ?? record.nik
    const copy = copies.get(id)
    if (copy && isNewer(record, copy)) copies.set(id, record)
    return !copy
  })
  return [...copies.values(), ...missing]
}

/** Makes a merge fit for a history: its result is in order of time. */
export function newestFirst<Item extends Dated>(merge: Merge<Item>): Merge<Item> {
  // Ids mostly grow with time, so the stored records backwards are nearly sorted already.
  return (mirrored, stored) =>
    merge(mirrored, stored.toReversed()).sort((a, b) => {
      const first = momentOf(a)
      const second = momentOf(b)
      return first === second ? 0 : first < second ? 1 : -1
    })
}

function momentOf({ createdAt, date = '', time = '' }: Dated): string {
  return createdAt || `${date}T${time}`
}

/** Browsers write the key-value store up to a minute late: after a power cut it has forgotten more than the other. */
function isNewer(stored: Progress, mirrored: Progress): boolean {
  const reachedByOne = MILESTONES.find((hasReached) => Boolean(hasReached(stored)) !== Boolean(hasReached(mirrored)))
  if (reachedByOne) return Boolean(reachedByOne(stored))
  // A synced member's stamps prove nothing: two tills' clocks make them, and the other's points come without one.
  if (stored.agreed) return true
  return stored.createdAt === mirrored.createdAt && String(stored.updatedAt) > String(mirrored.updatedAt)
}
