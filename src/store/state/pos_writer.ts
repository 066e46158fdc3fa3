import { attempt } from '../../attempt.js'
import {
  dedupeById,
  isRealStoreId,
  messageOf,
  normalizeAttendanceRecord,
  normalizeProductRecord,
  withStoreId,
} from '../../domain/index.js'
import { collections, type DirtyFlag, dirtyKeys, type ListField, type PosLists } from '../disk/collections.js'
import { removeStorageItem, writeStorageItem } from '../disk/key_value.js'
import { mergeSaleCopies } from '../disk/merge_rules.js'
import { type IndexedDbHelper, indexedDbHelper } from '../disk/object_store.js'
import { writeMirror, writeMirrorSoon } from '../disk/page_lists.js'
import { failedSave, type SaveResult, storageFull } from '../disk/save_result.js'
import type { StoreName } from '../disk/schema.js'
import { overwrite } from '../disk/writing/record_change.js'
import { betweenStockTurns } from '../disk/writing/stock_turn.js'
import { writeLists } from '../disk/writing/write_lists.js'
import {
  changesOf,
  type RecordField,
  type Records,
  type RecordWrite,
  writeRecords,
} from '../disk/writing/write_records.js'
import { showProducts } from './loading/pos_load.js'
import type { POSStore } from './pos_state.js'
import { mirrorSettings, settingsEntries } from './stored_settings.js'

export interface SaveOptions {
  /** False for what comes from the backend or needs no push: the dirty flags stay as they are. Or the lists to mark. */
  readonly markDirty?: boolean | readonly RecordField[]
}

interface Batch {
  readonly fields: Set<RecordField>
  readonly result: Promise<SaveResult>
}

/** The way from the lists of `pos` to the mirrors and the object store. No promise of it rejects. */
export class PosWriter {
  readonly #pos: POSStore
  #batch: Batch | undefined

  constructor(pos: POSStore) {
    this.#pos = pos
  }

  get idb(): IndexedDbHelper {
    return this.#pos._getPosDB() ?? indexedDbHelper
  }

  saveRecords(records: Records, options: SaveOptions): Promise<SaveResult> {
    return this.writeRecords(changesOf(this.idb, records), options)
  }

  async writeRecords(write: RecordWrite, { markDirty = true }: SaveOptions): Promise<SaveResult> {
    let changed: ListField[] = []
    const onChanged = (fields: ListField[]) => {
      changed = fields
      for (const field of fields) writeMirrorSoon(field, listOf(this.#pos, field))
      if (fields.includes('products')) this.#showProducts()
    }
    const page = { lists: this.#pos, idb: this.idb, ready: this.#readyFor(write.fields), onChanged }
    const result = await writeRecords(page, write)
    const marked = changed.filter((field) => (typeof markDirty === 'boolean' ? markDirty : markDirty.includes(field)))
    if (result.success) for (const field of marked) this.markDirty(collections[field].dirtyFlag, true)
    this.#sealPins(changed)
    return result
  }

  saveList(field: RecordField): Promise<SaveResult> {
    this.#batch?.fields.add(field)
    return this.#batch?.result ?? this.#saveLists([field])
  }

  batch(work: () => void): Promise<SaveResult> {
    if (this.#batch) {
      work()
      return this.#batch.result
    }
    const fields = new Set<RecordField>()
    let answer: (result: SaveResult | Promise<SaveResult>) => void = () => {}
    const result = new Promise<SaveResult>((resolve) => {
      answer = resolve
    })
    this.#batch = { fields, result }
    try {
      work()
      this.#batch = undefined
      answer(this.#saveLists([...fields]))
    } catch (error) {
      this.#batch = undefined
      console.error('[POSStore] Batch dibatalkan:', error)
      answer({ success: false, error: messageOf(error) })
    }
    return result
  }

  /** A flag that is set stays set: only a push clears it. */
  markDirty(flag: DirtyFlag | '_kasbonDirty' | undefined, dirty: boolean): void {
    if (!flag) return
    this.#pos[flag] ||= dirty
    if (flag === '_kasbonDirty') return
    if (dirty) writeStorageItem(dirtyKeys[flag], 'true')
    else if (!this.#pos[flag]) removeStorageItem(dirtyKeys[flag])
  }

  #saveLists(fields: readonly RecordField[]): Promise<SaveResult> {
    return this.#mirrorAndWrite(fields).catch((error) => failedSave(fields.join(', '), error))
  }

  #sealPins(fields: readonly RecordField[]): void {
    if (fields.includes('employees') || fields.includes('settings')) void this.#pos.pinSealer?.seal()
  }

  async #mirrorAndWrite(fields: readonly RecordField[]): Promise<SaveResult> {
    const pos = this.#pos
    for (const field of fields) this.#tidy(field)
    const mirror = () =>
      fields.map((field) => (field === 'settings' ? mirrorSettings(pos) : writeMirror(field, listOf(pos, field))))
    // A page that goes between two mirrors would leave one list without the other, so those of a batch come last.
    const isBatch = fields.length > 1
    let mirrored = isBatch ? [] : mirror()
    const ready = this.#readyFor(fields)
    if (ready) await ready

    const entries = (field: RecordField): [StoreName, readonly object[]] =>
      field === 'settings' ? [field, settingsEntries(pos)] : [collections[field].store, listOf(pos, field)]
    const write = () => writeLists(this.idb, new Map(fields.map(entries)))
    // A sale that is being saved still has to bring its stock into the list.
    const result = await (fields.includes('products')
      ? new Promise<SaveResult>((resolve) => betweenStockTurns(() => resolve(write())))
      : write())
    if (isBatch && result.success) mirrored = mirror()
    this.#sealPins(fields)
    // Without an object store, the mirrors are all that is kept.
    return result.success && !this.idb.db && mirrored.includes(false) ? storageFull() : result
  }

  #tidy(field: RecordField): void {
    if (field === 'products') this.#tidyProducts()
    if (field === 'transactions') tidySales(this.#pos)
    if (field === 'attendance') tidyAttendance(this.#pos)
  }

  /** A form may have left a number as text. */
  #tidyProducts(): void {
    const baseline = this.idb.baselineOf('products')
    for (const product of this.#pos.products) {
      if (!baseline.has(product)) overwrite(product, normalizeProductRecord(product))
    }
    this.#showProducts()
  }

  /** A screen that fails must not turn a save into a failure. */
  #showProducts(): void {
    void attempt('[POSStore]', () => showProducts(this.#pos))
  }

  /** Stock is written as a difference, which takes the stored products; a device that changes hands is wiped first. */
  #readyFor(fields: readonly RecordField[]): Promise<unknown> | undefined {
    const { idb } = this
    const { loaded } = this.#pos
    const mustWait = !idb.isSettled || (fields.includes('products') && !loaded.has('products'))
    if (!mustWait) return undefined
    // Once more, for a database that is open only now: it brings the lists that the start couldn't read.
    return loaded.products.then(() => idb.init()).then(() => this.#pos.loaded.products)
  }
}

function tidySales(pos: POSStore): void {
  const { storeId } = pos.settings
  pos.transactions = dedupeById(pos.transactions, mergeSaleCopies)
  if (!isRealStoreId(storeId)) return
  for (const sale of pos.transactions) if (!sale.storeId) Object.assign(sale, withStoreId(sale, storeId))
}

function tidyAttendance(pos: POSStore): void {
  pos.attendance = pos.attendance.filter(Boolean)
  for (const record of pos.attendance) overwrite(record, normalizeAttendanceRecord(record))
}

function listOf<Field extends ListField>(lists: PosLists, field: Field): PosLists[Field] {
  return lists[field]
}
