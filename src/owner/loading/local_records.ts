import {
  dedupeById,
  formatLocalIsoDate,
  isPlainObject,
  normalizeDateKey,
  normalizeStoreAccountRecord,
  type PlainRecord,
  type ProductRecord,
  STORAGE_KEYS,
  type StoreSettings,
  toFiniteNumber,
  toTrimmedText,
} from '../../domain/index.js'
import { collections } from '../../store/disk/collections.js'
import { readJson } from '../../store/disk/key_value.js'
import { isSent } from '../../store/disk/mirror_selection.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { mirroredRows } from '../../store/disk/page_lists.js'
import { unsentStockOf } from '../../sync/stock/unsent_stock.js'
import { fitsThisDevice, readTillSettings } from '../access/store_identity.js'
import { filters } from '../data/filters.js'
import { buildLists, isInactive, joinList, LIST_NAMES, type ListName, type Lists, readRecords } from './lists.js'
import { belongsToActiveStore, hiddenProductsOf } from './local_rules.js'
import { readOwnerSnapshot } from './snapshot.js'

/** What the till keeps of a store on this device. */
export interface LocalRecords {
  lists: Lists
  settings: StoreSettings
  maxTerminals: number
  /** By the primary's id of each product: what this device has sold or taken in since the two have agreed. */
  unsentStock: ReadonlyMap<string, number>
  /** False while the histories have nothing but their newest records. */
  isWhole: boolean
  isHiddenProduct(product: ProductRecord): boolean
}

/** These lists only grow, and are too long to be read at every sale of the tab next door. */
const HISTORIES: readonly ListName[] = ['transactions', 'mutations']

/**
 * Today's records first, if they are all in the short mirrors, and then the whole histories. A history that reaches
 * back to an `earlier` read is taken from there.
 */
export async function* readLocalRecords(storeId: string, earlier?: Lists): AsyncGenerator<LocalRecords> {
  const signedIn = signedInStoreId()
  const own = (rows: unknown[]) =>
    rows.filter(isPlainObject).filter((row) => belongsToActiveStore(row, storeId, signedIn))
  const readStores = async (names: readonly ListName[]) => {
    const readStore = async (name: ListName) =>
      [name, own(await indexedDbHelper.getAll(collections[name].store))] as const
    return new Map(await Promise.all(names.map(readStore)))
  }
  const mirrors = new Map(LIST_NAMES.map((name) => [name, own(mirroredRows(name))]))
  const listOf = <Name extends ListName>(name: Name, rows?: PlainRecord[]) => {
    const newest = dedupeById(readRecords(name, mirrors.get(name) ?? [], storeId))
    const rest = rows ? readRecords(name, rows, storeId) : (earlier?.[name] ?? [])
    // The products' mirror is written late, and wouldn't fit the stock that was agreed with the primary.
    return name === 'products' ? joinList(name, rest, newest) : joinList(name, newest, rest)
  }

  const stores = await readStores(LIST_NAMES.filter((name) => !HISTORIES.includes(name)))
  const lists = buildLists((name) => listOf(name, stores.get(name)))
  const productRows = [mirrors, stores].flatMap((rows) => rows.get('products') ?? [])
  const settings = fitsThisDevice(storeId) ? readTillSettings() : {}
  const records: LocalRecords = {
    lists,
    settings,
    maxTerminals: Math.max(1, toFiniteNumber(settings.maxTerminals)),
    unsentStock: await unsentStockOf(storeId, lists.products),
    isWhole: false,
    isHiddenProduct: hiddenProductsOf(productRows, storeId),
  }
  if (!earlier && filters.dateFilter === 'today' && hasSentBeforeToday(mirrors.get('transactions'))) yield records

  const histories = await readStores(HISTORIES.filter((name) => !reachesBackTo(earlier?.[name], mirrors.get(name))))
  const whole = buildLists((name) => (histories.has(name) ? listOf(name, histories.get(name)) : lists[name]))
  yield orSnapshot(storeId, { ...records, lists: whole, isWhole: true }, productRows.some(isInactive))
}

/** The mirror has the unsent records and then the newest, so a sent one of an earlier day shows that today's are in. */
function hasSentBeforeToday(mirrored: readonly PlainRecord[] = []): boolean {
  const today = formatLocalIsoDate()
  return mirrored.some((row) => isSent(row) && normalizeDateKey(toTrimmedText(row.date)) < today)
}

/** The mirror has every unsent record. One that has left it was sent since, and would count over the primary for ever. */
function reachesBackTo(earlier: Lists[ListName] = [], mirrored: readonly PlainRecord[] = []): boolean {
  const ids = new Set(mirrored.map(({ id }) => id))
  const oldest = mirrored.at(-1)?.id
  return earlier.some(({ id }) => id === oldest) && earlier.every((record) => isSent(record) || ids.has(record.id))
}

/** A device without records shows the last picture from the backend. */
function orSnapshot(storeId: string, records: LocalRecords, hasDeletedProducts: boolean): LocalRecords {
  if (records.lists.transactions.length > 0 || records.lists.products.length > 0) return records
  const { lists, maxTerminals } = readOwnerSnapshot(storeId, records.lists)
  // Whoever has deleted all products must not find them again.
  if (hasDeletedProducts) lists.products = []
  return { ...records, lists, maxTerminals: Math.max(maxTerminals, records.maxTerminals) }
}

export function readDeviceAccount(): unknown {
  return readJson(STORAGE_KEYS.LICENSE) ?? readJson(STORAGE_KEYS.LEGACY_LICENSE)
}

function signedInStoreId(): string {
  return normalizeStoreAccountRecord(readDeviceAccount())?.storeId ?? ''
}
