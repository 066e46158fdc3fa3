import {
  dedupeById,
  isPlainObject,
  normalizeStoreAccountRecord,
  type PlainRecord,
  type ProductRecord,
  STORAGE_KEYS,
  type StoreSettings,
  toFiniteNumber,
} from '../../domain/index.js'
import { collections } from '../../store/disk/collections.js'
import { readJson } from '../../store/disk/key_value.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { mirroredRows } from '../../store/disk/page_lists.js'
import { fitsThisDevice, readTillSettings } from '../access/store_identity.js'
import { buildLists, isInactive, joinList, LIST_NAMES, type ListName, type Lists, readRecords } from './lists.js'
import { belongsToActiveStore, hiddenProductsOf } from './local_rules.js'
import { readOwnerSnapshot } from './snapshot.js'

/** What the till keeps of a store on this device. */
export interface LocalRecords {
  lists: Lists
  settings: StoreSettings
  maxTerminals: number
  isHiddenProduct(product: ProductRecord): boolean
}

/** These lists only grow, and are too long to be read at every sale of the tab next door. */
const HISTORIES: readonly ListName[] = ['transactions', 'mutations']

/** With the lists of an `earlier` read, a history whose mirror reaches back to them is not read again. */
export async function readLocalRecords(storeId: string, earlier?: Lists): Promise<LocalRecords> {
  const signedIn = signedInStoreId()
  const own = (rows: unknown[]) =>
    rows.filter(isPlainObject).filter((row) => belongsToActiveStore(row, storeId, signedIn))
  const sourcesOf = async (name: ListName) => {
    const mirrored = own(mirroredRows(name))
    const oldest = mirrored.at(-1)?.id
    const isCovered = HISTORIES.includes(name) && earlier?.[name].some(({ id }) => id === oldest)
    const stored = isCovered ? undefined : own(await indexedDbHelper.getAll(collections[name].store))
    return [name, { mirrored, stored }] as const
  }
  const sources = new Map(await Promise.all(LIST_NAMES.map(sourcesOf)))
  const lists = buildLists((name) => {
    const { mirrored = [], stored } = sources.get(name) ?? {}
    const rest = stored ? readRecords(name, stored, storeId) : (earlier?.[name] ?? [])
    return joinList(name, dedupeById(readRecords(name, mirrored, storeId)), rest)
  })

  const { mirrored = [], stored = [] } = sources.get('products') ?? {}
  const productRows: PlainRecord[] = [...mirrored, ...stored]
  const settings = fitsThisDevice(storeId) ? readTillSettings() : {}
  const isEmpty = lists.transactions.length === 0 && lists.products.length === 0
  const snapshot = isEmpty ? readOwnerSnapshot(storeId, lists) : undefined
  // Whoever has deleted all products must not find them again.
  if (snapshot && productRows.some(isInactive)) snapshot.lists.products = []
  return {
    lists: snapshot?.lists ?? lists,
    settings,
    maxTerminals: Math.max(1, toFiniteNumber(settings.maxTerminals), snapshot?.maxTerminals ?? 1),
    isHiddenProduct: hiddenProductsOf(productRows, storeId),
  }
}

export function readDeviceAccount(): unknown {
  return readJson(STORAGE_KEYS.LICENSE) ?? readJson(STORAGE_KEYS.LEGACY_LICENSE)
}

function signedInStoreId(): string {
  return normalizeStoreAccountRecord(readDeviceAccount())?.storeId ?? ''
}
