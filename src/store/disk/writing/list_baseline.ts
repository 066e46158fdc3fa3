import { isSent } from '../mirror_selection.js'
import type { SaveResult } from '../save_result.js'
import { keyOf, type RecordKey, type StoreName } from '../schema.js'
import { applyChange, haveSameContent, type RecordChange, type RecordChanges, undoChange } from './record_change.js'

interface KnownRecord {
  /** A shallow copy; none where nobody knows what is stored. */
  copy: object | undefined
  /** In place of a copy, the listed movement itself once it is sent: there are very many, and none changes. */
  sent?: object
  /** The save that last found the record in the list. */
  save: number
}

/**
 * The records that the page's list and one object store have in common, once the open writes have ended.
 * A save writes only what differs from them, so it can't undo what another tab or another write has stored since.
 */
export class ListBaseline {
  readonly #store: StoreName
  readonly #known = new Map<RecordKey, KnownRecord>()
  readonly #unsent = new Set<RecordKey>()
  /** The changes that are on their way to the disk, oldest first. */
  #open = new Set<RecordChanges<object>>()
  #save = 0
  /** While the list holds only what its mirror had, it deletes no stored record. */
  awaitsMerge = false
  /** Grows whenever a record is added, changed or removed. */
  revision = 0
  /** Why the latest save of the whole list failed; a new object for each failure. */
  failure: SaveResult | undefined

  constructor(store: StoreName, records: readonly object[] = []) {
    this.#store = store
    this.remember(records)
  }

  get size(): number {
    return this.#known.size
  }

  /** The keys of the records whose `synced` isn't true. */
  get unsent(): ReadonlySet<RecordKey> {
    return this.#unsent
  }

  remember(records: readonly object[]): void {
    for (const record of records) {
      const key = keyOf(this.#store, record)
      if (key === undefined) continue
      if (this.#store === 'mutations' && isSent(record)) this.#setSent(key, record)
      else this.#set(key, { ...record })
    }
  }

  startFromMirror(records: readonly object[]): void {
    this.#known.clear()
    this.#unsent.clear()
    this.remember(records)
    this.awaitsMerge = true
  }

  /** Takes the place of the baseline that the list had before its merge. */
  succeed(former: ListBaseline): void {
    this.#open = former.#open
    this.revision = former.revision + 1
    for (const changes of this.#open) for (const [key, change] of changes) this.apply(key, change)
  }

  knows(key: RecordKey): boolean {
    return this.#known.has(key)
  }

  copyOf(key: RecordKey): object | undefined {
    return this.#known.get(key)?.copy
  }

  /** Whether the object store has the record as it is now. */
  has(record: object): boolean {
    const known = this.#known.get(keyOf(this.#store, record) ?? '')
    return known !== undefined && isUnchanged(known, record)
  }

  /** The records that the object store lacks, for the caller to write. The next save writes or removes them again. */
  takeMissing<Item extends object>(records: readonly Item[]): Item[] {
    return records.filter((record) => {
      const key = keyOf(this.#store, record)
      if (key === undefined || this.#known.has(key)) return false
      this.#set(key, undefined, record)
      return true
    })
  }

  /** What these records of the list have changed. From then on they count as known. */
  takeChanges(records: readonly object[]): RecordChanges<object> {
    const changes = new Map<RecordKey, RecordChange<object>>()
    const save = ++this.#save
    for (const record of records) {
      const key = keyOf(this.#store, record)
      if (key === undefined) continue
      const known = this.#known.get(key)
      if (known?.save === save) continue
      // Replace a nested list instead of changing it in place: the copy shares it, so the change wouldn't be seen.
      if (known && isUnchanged(known, record)) {
        known.save = save
        continue
      }
      const after = { ...record }
      changes.set(key, { before: known?.copy, after })
      this.#set(key, after)
    }
    return changes
  }

  /** After `takeChanges` of the whole list: the keys that the list has lost, which are forgotten from then on. */
  takeRemoved(): RecordKey[] {
    const removed: RecordKey[] = []
    for (const [key, { save }] of this.#known) if (save !== this.#save) removed.push(key)
    for (const key of removed) this.forget(key)
    return removed
  }

  /** The keys that the list has had and has no more. */
  removedFrom(list: readonly object[]): Set<RecordKey | undefined> {
    const removed = new Set<RecordKey | undefined>(this.#known.keys())
    for (const record of list) removed.delete(keyOf(this.#store, record))
    return removed
  }

  /** The stored records with what the list has changed in them since. An empty store stays empty. */
  carryChanges<Item extends object>(list: readonly Item[], stored: readonly Item[]): Item[] {
    if (stored.length === 0) return []
    const changes = this.takeChanges(list)
    const changeOf = (record: Item) => changes.get(keyOf(this.#store, record) ?? '')
    const added = list.filter((record) => changeOf(record) && !changeOf(record)?.before)
    const current = stored.map((record) => {
      const change = changeOf(record)
      return change?.before ? applyChange(record, change) : record
    })
    return [...added, ...current]
  }

  open(changes: RecordChanges<object>): void {
    this.#open.add(changes)
  }

  close(changes: RecordChanges<object>, areWritten = true): void {
    this.#open.delete(changes)
    if (!areWritten) for (const [key, change] of changes) this.undo(key, change)
  }

  /** A record that has just been written, as it will be stored once the writes behind it have ended too. */
  withOpenChanges<Item extends object>(key: RecordKey, written: Item): Item {
    return this.#openChangesOf(key).reduce<Item>((record, change) => applyChange(record, change), written)
  }

  /** A listed record as it was before the writes that are still open. */
  withoutOpenChanges<Item extends object>(key: RecordKey, listed: Item): Item | undefined {
    return this.#openChangesOf(key).reduceRight<Item | undefined>(
      (record, change) => record && undoChange(record, change),
      listed,
    )
  }

  /** Counts a change as known without taking along what else the page has changed in the record. */
  apply(key: RecordKey, change: RecordChange<object>): void {
    this.#set(key, applyChange(this.copyOf(key) ?? change.before ?? {}, change))
  }

  /** After a change that wasn't written. What the list still has of it, the next save writes again. */
  undo(key: RecordKey, change: RecordChange<object>): void {
    const copy = this.copyOf(key)
    if (copy) this.#set(key, undoChange(copy, change), copy)
  }

  /** The next save writes or removes these again. */
  doubt(keys: Iterable<RecordKey>): void {
    for (const key of keys) this.#known.set(key, { copy: undefined, save: this.#save })
  }

  forget(key: RecordKey): void {
    this.revision++
    this.#known.delete(key)
    this.#unsent.delete(key)
  }

  #set(key: RecordKey, copy: object | undefined, record = copy): void {
    this.revision++
    this.#known.set(key, { copy, save: this.#save })
    if (isSent(record)) this.#unsent.delete(key)
    else this.#unsent.add(key)
  }

  #setSent(key: RecordKey, sent: object): void {
    this.revision++
    this.#known.set(key, { copy: undefined, save: this.#save, sent })
    this.#unsent.delete(key)
  }

  #openChangesOf(key: RecordKey): RecordChange<object>[] {
    return [...this.#open].flatMap((changes) => changes.get(key) ?? [])
  }
}

function isUnchanged({ copy, sent }: KnownRecord, record: object): boolean {
  return sent ? isSent(record) && haveSameContent(sent, record) : haveSameContent(copy, record)
}
