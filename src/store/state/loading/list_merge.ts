import { isRealStoreId, STORAGE_KEYS } from '../../../domain/index.js'
import { readPortions } from '../../disk/bundles.js'
import { collections, type ListField, type ListRecord, type PosLists } from '../../disk/collections.js'
import { readStorageItem } from '../../disk/key_value.js'
import type { IndexedDbHelper } from '../../disk/object_store.js'
import { writeMirror } from '../../disk/page_lists.js'
import type { SaveResult } from '../../disk/save_result.js'
import { keyOf, type RecordKey } from '../../disk/schema.js'
import { ListBaseline } from '../../disk/writing/list_baseline.js'
import { writeLists } from '../../disk/writing/write_lists.js'
import type { WritePlan } from '../../disk/writing/write_records.js'
import type { POSStore } from '../pos_state.js'
import { ownRecords } from './own_records.js'
import { listFields } from './pos_load.js'

/** Runs when a list is merged and before its mirror is written, with the keys that the mirror had at the start. */
type AfterMerge = (pos: POSStore, mirrored: ReadonlySet<RecordKey>) => void

/** Joins the lists of `pos`, as the mirrors have filled them, with the object store. */
export class ListMerge {
  /** After a restore that the key-value store has forgotten: what the mirrors had must not come back. */
  areMirrorsOutdated = false

  readonly #pos: POSStore
  readonly #idb: IndexedDbHelper
  readonly #mirroredKeys: ReadonlyMap<ListField, ReadonlySet<RecordKey>>
  readonly #mirroredProducts: ListBaseline
  readonly #unread = new Set<ListField>(listFields)

  constructor(pos: POSStore, idb: IndexedDbHelper) {
    this.#pos = pos
    this.#idb = idb
    this.#mirroredKeys = new Map(listFields.map((field) => [field, keysOf(field, pos[field])]))
    for (const field of listFields) idb.baselineOf(collections[field].store).startFromMirror(pos[field])
    this.#mirroredProducts = new ListBaseline('products', pos.products)
  }

  get areAllRead(): boolean {
    return this.#unread.size === 0
  }

  /** A list that can't be read stays as its mirror had it. */
  async merge<Field extends ListField>(field: Field, ...afterMerge: AfterMerge[]): Promise<void> {
    const pos = this.#pos
    const idb = this.#idb
    const lists: PosLists = pos
    const { store, cap, merge } = collections[field]
    if (!idb.db || !idb.hasStores(store)) return
    try {
      const baseline = new ListBaseline(store)
      const read: ListRecord<Field>[] = []
      const malformed: string[] = []
      for await (const rows of readPortions(idb.db, store)) {
        const records = ownRecords(pos, field, rows)
        baseline.remember(records)
        read.push(...records)
        if (field === 'products') malformed.push(...malformedKeys(rows, records))
      }
      const mirrored = this.#mirroredKeys.get(field) ?? new Set()
      const isNew = (record: object) => !mirrored.has(keyOf(store, record) ?? '')
      // A movement that was never stored has no stock either: the page went before its write had ended.
      const storedKeys = field === 'mutations' && read.length > 0 && keysOf(field, read)
      const isWhole = (record: object) => !storedKeys || storedKeys.has(keyOf(store, record) ?? '')
      const page = lists[field].filter((record) => isNew(record) || (!this.areMirrorsOutdated && isWhole(record)))
      const removed = idb.baselineOf(store).removedFrom(lists[field])
      const stored = removed.size > 0 ? read.filter((record) => !removed.has(keyOf(store, record))) : read
      const isMirrorCurrent = !this.areMirrorsOutdated && page.every((record) => baseline.has(record))
      const list = merge(page, field === 'products' ? this.#mirroredProducts.carryChanges(page, stored) : stored)
      const isHidden = !servesStore(pos) && field !== 'employees' && field !== 'attendance'
      if (!isHidden) idb.adoptBaseline(store, baseline)
      if (list.length > stored.length) void idb.putMany(store, baseline.takeMissing(list))
      if (!isHidden || stored.length === 0) this.#unread.delete(field)
      if (isHidden) return

      Object.assign(pos, { [field]: list })
      for (const step of afterMerge) step(pos, mirrored)
      if (stored.length < read.length) void writeLists(idb, new Map([[store, lists[field]]]))
      if (malformed.length > 0) void rewriteProducts(pos, malformed)
      const isMirrorFull = page.length === Math.min(list.length, cap || list.length)
      if (!isMirrorFull || !isMirrorCurrent) writeMirror(field, list)
    } catch (error) {
      console.warn(`[AutoMigrate] Gagal sinkronisasi ${store}:`, error)
    } finally {
      // A list that isn't merged must not delete the stored records that it lacks.
      if (idb.baselineOf(store).awaitsMerge) idb.adoptBaseline(store, new ListBaseline(store))
    }
  }
}

export function servesStore({ settings }: POSStore): boolean {
  return readStorageItem(STORAGE_KEYS.LICENSE) !== undefined && isRealStoreId(settings.storeId)
}

/** The products whose stored form isn't their normalised one, such as those with a stock as text. */
function malformedKeys(rows: readonly object[], products: readonly object[]): string[] {
  const storedForms = new ListBaseline('products', rows)
  return products.filter((product) => !storedForms.has(product)).map((product) => String(keyOf('products', product)))
}

function rewriteProducts(pos: POSStore, ids: readonly string[]): Promise<SaveResult> {
  const plan: WritePlan = async (stored) => ({ products: [...(await stored.getMany('products', ids)).values()] })
  return pos.updateRecords(['products'], plan, { markDirty: false })
}

function keysOf(field: ListField, records: readonly object[]): Set<RecordKey> {
  return new Set(records.flatMap((record) => keyOf(collections[field].store, record) ?? []))
}
