import { type PlainRecord, resolveActiveTerminalSlot, toTrimmedText } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { getDeviceId } from '../connection/device_id.js'
import { serverStamp } from '../connection/server_clock.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { readPages, trusted } from '../pull/read_pages.js'
import { isRowRefusal } from '../rows/backend_errors.js'
import { isTally, TALLY_PREFIX, wholeStock } from '../rows/product_rows.js'
import { newestStamp } from '../rows/row_context.js'
import { upsertWithSchemaFallback } from '../rows/upsert.js'
import { type Agreement, amendAgreement } from './agreement.js'

/*
 * Deltas have no id, and an answer may be lost. So each parcel of them also adds one to a row that only this till counts
 * in, its tally. The primary adds a parcel whole or not at all: the tally tells how many it has.
 */

/** A backend that refuses the row gets the parcels uncounted: the shop's stock matters more. */
export async function openTally(link: SyncLink, agreement: Agreement): Promise<Agreement> {
  // A device that was copied for the other till has the same id.
  const rowId = `${TALLY_PREFIX}${link.storeId}-${resolveActiveTerminalSlot(pos)}-${getDeviceId()}`
  if (agreement.tally?.rowId === rowId) return agreement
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

/** Tells what the other tills have moved from what this one has. The answer to a parcel is a proof of its own. */
export function newsOfOthers(
  { tally, parcel, baseline, rowIds }: Agreement,
  heard: readonly PlainRecord[],
  { isAnswer = false, truncated = false } = {},
): OthersNews {
  const stocks = new Map(heard.map((row) => [toTrimmedText(row.id), wholeStock(row)]))
  const sent = Array.from(parcel?.deltas ?? [], ([id, delta]) => ({ id, delta, rowId: rowIds.get(id) ?? id }))
  // A former version's parcel wasn't counted. It shows in a stock that nobody else has moved.
  const isShown = ({ id, delta, rowId }: (typeof sent)[number]) => stocks.get(rowId) === (baseline.get(id) ?? 0) + delta
  const count = tally && stocks.get(tally.rowId)
  const more = tally ? (count ?? tally.count) - tally.count : Number(parcel?.isOpen && sent.some(isShown))
  const times = Math.max(more, Number(isAnswer))
  const own = new Map(times > 0 ? sent.map(({ rowId, delta }) => [rowId, delta * times]) : [])
  const heardUntil = newestStamp(heard.filter(({ id }) => isTally({ id }) && id !== tally?.rowId))
  return {
    rows: heard.map((row) => {
      const moved = own.get(toTrimmedText(row.id))
      return moved ? { ...row, stock: wholeStock(row) - moved } : row
    }),
    heardUntil,
    credit(agreement) {
      if (heardUntil) agreement.heardUntil = heardUntil
      // Where the row is gone, the next parcel makes another.
      if (tally && (count !== undefined || isAnswer))
        agreement.tally = count === undefined ? undefined : { ...tally, count }
      if (agreement.parcel && times > 0) agreement.parcel.isOpen = false
      for (const { id, rowId } of sent) {
        // The primary has a parcel whole, also what a pull that was cut doesn't show.
        const moved = (truncated || stocks.has(rowId)) && own.get(rowId)
        if (moved) agreement.baseline.set(id, (agreement.baseline.get(id) ?? 0) + moved)
      }
    },
  }
}
