import { generateRandomToken, type PlainRecord, resolveActiveTerminalSlot, toTrimmedText } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { getDeviceId } from '../connection/device_id.js'
import { serverStamp } from '../connection/server_clock.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { readPages, trusted } from '../pull/read_pages.js'
import { isRowRefusal } from '../rows/backend_errors.js'
import { isTally, TALLY_PREFIX, wholeStock } from '../rows/product_rows.js'
import { newestStamp } from '../rows/row_context.js'
import { upsertWithSchemaFallback } from '../rows/upsert.js'
import { type Agreement, amendAgreement, type Parcel } from './agreement.js'

/*
 * Deltas have no id, and an answer may be lost. So each parcel of them also adds a number of its own to a row that only
 * this till counts in, its tally. The primary adds a parcel whole or not at all: the tally tells which ones it has had.
 * A change that they don't add up to is another device's, which has this one's data, and the till opens a new tally.
 */

/** Enough for no two parcels to share a number, and no more than a column for stock holds. */
const MARKS = 100_000_000
/** How many parcels a slow request may still arrive after. */
const MOST_OVERTAKEN = 8
const MOST_AT_ONCE = 6

/** A backend that refuses the row gets the parcels uncounted: the shop's stock matters more. */
export async function openTally(link: SyncLink, agreement: Agreement): Promise<Agreement> {
  const { tally } = agreement
  // A device that was copied for the other till has the same id.
  const ownId = `${TALLY_PREFIX}${link.storeId}-${resolveActiveTerminalSlot(pos)}-${getDeviceId()}`
  if (tally?.rowId.startsWith(ownId) && !tally.isShared) return agreement
  const rowId = tally?.isShared ? `${ownId}-${generateRandomToken(6)}` : ownId
  const { rows } = trusted(await readPages(link, 'products', { select: 'id,stock', filters: { id: `eq.${rowId}` } }))
  if (rows.length === 0 && !(await makeRow(link, rowId))) return agreement
  const count = rows.reduce((_, row) => wholeStock(row), 0)
  return amendAgreement(link, (stored) => {
    stored.tally = { rowId, count }
    return []
  })
}

async function makeRow({ client, storeId }: SyncLink, id: string): Promise<boolean> {
  const row = { id, store_id: storeId, barcode: id, name: '', price: 0, cost_price: 0, stock: 0, is_active: false }
  const rows = () => [{ ...row, updated_at: serverStamp() }]
  const { error } = await upsertWithSchemaFallback(client, { table: 'products', rows }, [id])
  if (error && !isRowRefusal(error)) throw error
  return !error
}

export interface OthersNews {
  /** As they would be without the parcels of this till that the baseline doesn't know of. */
  rows: PlainRecord[]
  /** When their last parcel arrived, if the rows tell. */
  heardUntil: string
  /** Notes all parcels in the agreement, once the rows are taken. */
  credit(agreement: Agreement): void
}

/** The tally is left at an odd number by a parcel that another one follows. */
export function packParcel(agreement: Agreement, deltas: Map<string, number>, isFollowed = false): void {
  const { tally, parcel, overtaken = [] } = agreement
  if (parcel) agreement.overtaken = [parcel, ...overtaken].slice(0, MOST_OVERTAKEN)
  // The tally goes up and down, and never grows beyond the numbers.
  const mark = 2 * Math.floor((Math.random() * MARKS) / 2) + Number(isFollowed) - (tally?.count ?? 0)
  agreement.parcel = { deltas, isOpen: true, mark }
}

/** Whether the till of this tally is known to have more on its way, which may be older than what it has sent. */
export function hasMoreToSend(tally: PlainRecord): boolean {
  return wholeStock(tally) % 2 !== 0
}

/** Tells what the other tills have moved from what this one has. The answer to a parcel is a proof of its own. */
export function newsOfOthers(
  { tally, parcel, overtaken = [], baseline, rowIds }: Agreement,
  heard: readonly PlainRecord[],
  { isAnswer = false, truncated = false } = {},
): OthersNews {
  const stocks = new Map(heard.map((row) => [toTrimmedText(row.id), wholeStock(row)]))
  const rowIdOf = (id: string) => rowIds.get(id) ?? id
  const count = tally && stocks.get(tally.rowId)
  const sent = parcel ? [parcel, ...overtaken] : []
  const counted = tally && arrivedParcels((count ?? tally.count) - tally.count, sent)
  // Where the tally doesn't tell, a parcel shows in a stock that nobody else has moved.
  const isShown = ([id, delta]: [string, number]) => stocks.get(rowIdOf(id)) === (baseline.get(id) ?? 0) + delta
  const isProven = isAnswer || (!counted && parcel?.isOpen && [...parcel.deltas].some(isShown))
  const arrived = counted?.length ? counted : sent.slice(0, Number(isProven))

  const own = new Map<string, number>()
  for (const { deltas } of arrived) for (const [id, delta] of deltas) own.set(id, (own.get(id) ?? 0) + delta)
  const ownByRow = new Map(Array.from(own, ([id, moved]) => [rowIdOf(id), moved]))
  const heardUntil = newestStamp(heard.filter(({ id }) => isTally({ id }) && id !== tally?.rowId))
  return {
    rows: heard.map((row) => {
      const moved = ownByRow.get(toTrimmedText(row.id))
      return moved ? { ...row, stock: wholeStock(row) - moved } : row
    }),
    heardUntil,
    credit(agreement) {
      if (heardUntil) agreement.heardUntil = heardUntil
      // Where the row is gone, the next parcel makes another.
      if (tally && (count !== undefined || isAnswer))
        agreement.tally = count === undefined ? undefined : { ...tally, count, ...(!counted && { isShared: true }) }
      if (agreement.parcel && parcel && arrived.includes(parcel)) agreement.parcel.isOpen = false
      for (const [id, moved] of own) {
        // The primary has a parcel whole, also what an answer to the next one or a pull that was cut doesn't show.
        const isHeardOf = !truncated && (!isAnswer || parcel?.deltas.has(id))
        if (moved && (!isHeardOf || stocks.has(rowIdOf(id))))
          agreement.baseline.set(id, (agreement.baseline.get(id) ?? 0) + moved)
      }
    },
  }
}

/** The fewest parcels that make up a change of the tally, each as often as it came. Nothing if others have a part in it. */
function arrivedParcels(change: number, sent: readonly Parcel[]): Parcel[] | undefined {
  const none: Parcel[] = []
  let attempts = [{ rest: change, arrived: none, next: sent }]
  for (let copies = 0; ; copies++) {
    const solved = attempts.find(({ rest }) => rest === 0)
    if (solved || copies === MOST_AT_ONCE) return solved?.arrived
    attempts = attempts.flatMap(({ rest, arrived, next }) =>
      next.map((parcel, index) => ({
        rest: rest - parcel.mark,
        arrived: [...arrived, parcel],
        next: next.slice(index),
      })),
    )
  }
}
