import { dedupeById, inChunks, isExpenseMutation, type PlainRecord, toFiniteNumber } from '../../domain/index.js'
import { inFilter } from '../../sync/connection/rest_request.js'
import { timeOf } from '../../sync/rows/row_context.js'
import type { ChangedRows } from './changes.js'
import { buildLists, LIST_NAMES, type ListName, type Lists, readRecords } from './lists.js'
import {
  fetchPostgrestTableDetailed,
  PAGE_SIZE,
  type PagedRows,
  type PostgrestReadResult,
  type Query,
  type RemoteStore,
  readOn,
  readOrFallBack,
} from './remote_table.js'

export interface StoreRemoteBundle {
  lists: Lists
  /** The lists whose read has failed, from the start or at a later page. */
  incomplete: ReadonlySet<ListName>
  maxTerminals: number | null
}

interface Table {
  name: string
  /** The newest rows, which is all that a small shop has. */
  first: Query & { limit: number }
  /** How far a full first page is followed, where a sum would be wrong otherwise. */
  reach?: 'period' | 'all'
  /** Narrows the further pages. */
  further?: Query
}

const BY_CREATION = 'created_at.desc'
const BY_DATE = 'date.desc'
const BY_BOTH = `${BY_DATE},${BY_CREATION}`

const MOST_PRODUCTS = 10_000
/** In ids. A longer address is refused by some servers. */
const MOST_IN_A_READ = 100
/** What a backend answers that doesn't have a table, or has it in another form. */
const NO_SUCH_TABLE = [400, 404]

const TABLES: Readonly<Record<Exclude<ListName, 'products'>, Table>> = {
  transactions: { name: 'transactions', first: { order: BY_CREATION, limit: 100 }, reach: 'period' },
  klerkHistory: { name: 'klerk_records', first: { order: BY_CREATION, limit: 50 }, reach: 'period' },
  lpbRecords: { name: 'lpb_records', first: { order: BY_DATE, limit: 50 }, reach: 'period' },
  returns: { name: 'returns', first: { order: BY_CREATION, limit: 50 }, reach: 'period' },
  // Most movements are lines of sales, which no card counts a second time.
  mutations: {
    name: 'stock_mutations',
    first: { order: BY_BOTH, limit: 300 },
    reach: 'period',
    further: { type: 'neq.OUT_SALE' },
  },
  members: { name: 'members', first: { limit: 500 }, reach: 'all' },
  wasteRecords: { name: 'waste_records', first: { order: BY_DATE, limit: 50 }, reach: 'period' },
  expenses: { name: 'expenses', first: { order: BY_DATE, limit: 100 }, reach: 'period' },
  // The primary keeps no date of a supplier's claim.
  supplierReturns: { name: 'supplier_returns', first: { order: BY_CREATION, limit: 50 }, reach: 'all' },
  repackLogs: { name: 'repack_logs', first: { order: BY_DATE, limit: 50 }, reach: 'period' },
  // A debt is owed however old it is.
  kasbonRecords: { name: 'kasbon_records', first: { order: BY_CREATION, limit: 200 }, reach: 'all' },
  kasbonPayments: { name: 'kasbon_payments', first: { order: BY_CREATION, limit: 400 }, reach: 'all' },
  attendance: { name: 'attendance', first: { order: BY_BOTH, limit: 200 }, reach: 'period' },
}

/** A store's lists back to `since`. Null when the endpoint answers neither for the sales nor for the products. */
export async function queryStoreRemoteData(store: RemoteStore, since: number): Promise<StoreRemoteBundle | null> {
  const everyProduct = { order: 'id.asc', limit: PAGE_SIZE, offset: 0 }
  const [sales, products] = await Promise.all([
    fetchPostgrestTableDetailed(store, TABLES.transactions.name, TABLES.transactions.first),
    readOrFallBack(store, 'products', { is_active: 'neq.false', ...everyProduct }, everyProduct),
  ])
  if (!hasAnswered(sales) && !hasAnswered(products)) return null

  const rowsOf = async (name: ListName): Promise<PagedRows> => {
    if (name === 'products') return followProducts(store, products)
    if (name === 'transactions') return followTable(store, TABLES[name], sales, since)
    const { name: table, first } = TABLES[name]
    const page = await fetchPostgrestTableDetailed(store, table, first)
    if (NO_SUCH_TABLE.includes(page.status)) return { rows: [], isWhole: true }
    return followTable(store, TABLES[name], page, since)
  }
  const [account, ...tables] = await Promise.all([
    readStoreRow(store),
    ...LIST_NAMES.map(async (name) => [name, await rowsOf(name)] as const),
  ])
  return {
    lists: listsOf(store, new Map(tables.map(([name, table]) => [name, table.rows]))),
    incomplete: new Set(tables.filter(([, { isWhole }]) => !isWhole).map(([name]) => name)),
    maxTerminals: resolveMaxTerminals(account),
  }
}

export function tableOf(name: ListName): string {
  return name === 'products' ? name : TABLES[name].name
}

/** These rows alone, as they are now. Nothing when any of the reads fails. */
export async function queryChangedRows(store: RemoteStore, changes: ChangedRows): Promise<Lists | undefined> {
  const reads = [...changes].flatMap(([name, ids]) =>
    inChunks([...ids], MOST_IN_A_READ).map(async (some) => {
      const { data } = await fetchPostgrestTableDetailed(store, tableOf(name), { id: inFilter(some) })
      return [name, data] as const
    }),
  )
  const rows = new Map<ListName, PlainRecord[]>()
  for (const [name, data] of await Promise.all(reads)) {
    if (!data) return undefined
    rows.set(name, [...(rows.get(name) ?? []), ...data])
  }
  return listsOf(store, rows)
}

function listsOf({ storeId }: RemoteStore, rows: ReadonlyMap<ListName, PlainRecord[]>): Lists {
  // A backend without a table for expenses has them among the movements.
  const expenses = [...(rows.get('expenses') ?? []), ...(rows.get('mutations') ?? []).filter(isExpenseMutation)]
  const rowsOf = (name: ListName) => (name === 'expenses' ? expenses : (rows.get(name) ?? []))
  return buildLists((name) => readRecords(name, uniqueRows(rowsOf(name)), storeId))
}

export function resolveMaxTerminals(storeRow: PlainRecord | undefined): number | null {
  if (!storeRow) return null
  const most = toFiniteNumber(storeRow.max_terminals ?? storeRow.maxTerminals)
  if (most >= 1) return Math.floor(most)
  return Array.isArray(storeRow.active_terminals) ? Math.max(1, storeRow.active_terminals.length) : 1
}

/** An empty list says nothing when it was asked for without a token. */
function hasAnswered({ data, hadToken }: PostgrestReadResult): boolean {
  return data !== null && (hadToken || data.length > 0)
}

async function followTable(
  store: RemoteStore,
  { name, first, reach, further }: Table,
  { data }: PostgrestReadResult,
  since: number,
): Promise<PagedRows> {
  if (!data) return { rows: [], isWhole: false }
  const isEnough = (rows: readonly PlainRecord[]) => {
    const { created_at: createdAt, date } = rows.at(-1) ?? {}
    return reach === 'period' && Math.max(timeOf(createdAt), timeOf(date)) < since
  }
  if (!reach || data.length < first.limit || isEnough(data)) return { rows: data, isWhole: true }
  // From the top again, in an order without ties, or rows would fall between two pages.
  const from = `gte.${new Date(since).toISOString()}`
  // A void bears the time of its delivery, which may be long ago, and the day on which it was made.
  const made = first.order === BY_CREATION ? { created_at: from } : { or: `(created_at.${from},date.${from})` }
  const ofPeriod = { ...made, order: `${BY_CREATION},id.desc` }
  const query = { ...further, ...(reach === 'all' ? { order: 'id.asc' } : ofPeriod) }
  const { rows, isWhole } = await readOn(store, name, query, isEnough)
  return { rows: [...data, ...rows], isWhole }
}

async function followProducts(
  store: RemoteStore,
  { data, query }: PostgrestReadResult & { query: Query },
): Promise<PagedRows> {
  if (data?.length !== PAGE_SIZE) return { rows: data ?? [], isWhole: data !== null }
  const isEnough = ({ length }: readonly unknown[]) => PAGE_SIZE + length >= MOST_PRODUCTS
  const { rows, isWhole } = await readOn(store, 'products', { ...query, offset: PAGE_SIZE }, isEnough)
  return { rows: [...data, ...rows], isWhole }
}

async function readStoreRow(store: RemoteStore): Promise<PlainRecord | undefined> {
  const names = 'id,store_id,store_name'
  const withTills = { select: `${names},max_terminals,active_terminals` }
  return (await readOrFallBack(store, 'store_licenses', withTills, { select: names })).data?.[0]
}

function uniqueRows(rows: readonly PlainRecord[]): PlainRecord[] {
  return [...dedupeById(rows), ...rows.filter(({ id }) => !id)]
}
