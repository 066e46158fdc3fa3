import { inChunks, type PlainRecord, type ProductRecord, toTrimmedText } from '../../domain/index.js'
import { inFilter } from '../connection/rest_request.js'
import { serverStamp } from '../connection/server_clock.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { readPages, trusted } from '../pull/read_pages.js'
import { timeOf } from '../rows/row_context.js'
import { type Agreement, amendAgreement } from './agreement.js'
import { isSellable, namesProduct } from './row_matching.js'
import { ownProducts, takeStockRows } from './take_rows.js'

/* Two tills that come online together may each make a row for one new barcode. The row that was made first stays. */

/** An import makes hundreds of rows, and an address has no room for so many. */
const ROWS_A_REQUEST = 100

/** Before they leave: when the answer is lost, the rows may be there all the same. */
export async function noteNewRows(
  link: SyncLink,
  before: Agreement,
  products: readonly ProductRecord[],
): Promise<Agreement> {
  const isNew = ({ id, barcode }: ProductRecord) =>
    namesProduct(barcode) && before.baseline.get(id) === 0 && !before.masters.has(id)
  const ids = products.filter(isNew).map(({ id }) => id)
  if (ids.length === 0) return before
  return amendAgreement(link, (agreement) => {
    agreement.madeRows = new Set([...(agreement.madeRows ?? []), ...ids])
    return []
  })
}

/** Before any stock goes to the rows that this till has just made: gives up those whose barcode had one already. */
export async function joinTwinRows(link: SyncLink, before: Agreement): Promise<Agreement> {
  const { madeRows, rowIds } = before
  if (!madeRows?.size) return before
  const products = ownProducts(link)
  const made = products.filter(({ id }) => madeRows.has(id))
  const rows = await readRowsOf(link, made)
  const firstRows = new Map(
    rows
      .filter(isSellable)
      .sort(laterFirst)
      .map((row) => [row.barcode, row]),
  )
  const arrived = new Map(rows.map((row) => [toTrimmedText(row.id), row]))
  // Two products that this till has long told apart stay two.
  const known = new Set(products.map(({ id }) => rowIds.get(id) ?? id))
  const twins = new Map<PlainRecord, string>()
  for (const { id } of made) {
    const first = firstRows.get(arrived.get(id)?.barcode)
    if (first && !known.has(toTrimmedText(first.id))) twins.set(first, id)
  }
  const joined = twins.size > 0 ? await takeTwins(link, twins) : before
  const givenUp = made.filter(({ id }) => joined.rowIds.has(id)).map(({ id }) => id)
  await withdraw(link, givenUp)
  const isUndecided = ({ id }: ProductRecord) => !arrived.has(id) && !givenUp.includes(id)
  return amendAgreement(link, (agreement) => {
    agreement.madeRows = new Set(made.filter(isUndecided).map(({ id }) => id))
    return []
  })
}

async function readRowsOf(link: SyncLink, products: readonly ProductRecord[]): Promise<PlainRecord[]> {
  const rows: PlainRecord[] = []
  for (const chunk of inChunks(products, ROWS_A_REQUEST)) {
    const filters = { barcode: inFilter(chunk.map(({ barcode }) => barcode)) }
    rows.push(...trusted(await readPages(link, 'products', { filters })).rows)
  }
  return rows
}

/** The stock of each product here goes to the other till's row, as a delta like any other. */
function takeTwins(link: SyncLink, twins: ReadonlyMap<PlainRecord, string>): Promise<Agreement> {
  // As a part of the catalogue, the rows move no cursor.
  const pulled = { rows: [...twins.keys()], error: null, truncated: true, isMirror: false, hadToken: true }
  return takeStockRows(link, pulled, false, {
    before({ rowIds }) {
      for (const [row, id] of twins) rowIds.set(id, toTrimmedText(row.id))
    },
  })
}

async function withdraw(link: SyncLink, rowIds: readonly string[]): Promise<void> {
  const values = { is_active: false, updated_at: serverStamp() }
  for (const ids of inChunks(rowIds, ROWS_A_REQUEST)) {
    const filters = { store_id: `eq.${link.storeId}`, id: inFilter(ids) }
    const { error } = await link.client.update('products', values, filters, 'id')
    if (error) throw error
  }
}

function laterFirst(a: PlainRecord, b: PlainRecord): number {
  return timeOf(b.created_at) - timeOf(a.created_at) || String(b.id).localeCompare(String(a.id))
}
