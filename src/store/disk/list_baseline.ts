import { keyOf, type RecordKey, type StoreName } from './schema.js'

interface KnownRecord {
  /** A shallow copy; none after a failed write, when nobody knows what is stored. */
  copy: object | undefined
  /** The save that last found the record in the list. */
  save: number
}

export interface RecordChange<Item> {
  /** How the list and the object store last knew the record; nothing for a new one. */
  before: object | undefined
  after: Item
}

/**
 * The records that the page's list and one object store last had in common.
 * A save writes only what differs from them, so it can't undo what another tab or an atomic save has written since.
 */
export class ListBaseline {
  readonly #store: StoreName
  readonly #known = new Map<RecordKey, KnownRecord>()
  #save = 0

  constructor(store: StoreName, records: readonly object[] = []) {
    this.#store = store
    this.remember(records)
  }

  remember(records: readonly object[]): void {
    for (const record of records) {
      const key = keyOf(this.#store, record)
      if (key !== undefined) this.#known.set(key, { copy: { ...record }, save: this.#save })
    }
  }

  /** Whether the object store has the record as it is now. */
  has(record: object): boolean {
    const key = keyOf(this.#store, record)
    return key !== undefined && haveSameContent(this.#known.get(key)?.copy, record)
  }

  /** The records that the object store lacks, for the caller to write. The next save writes or removes them again. */
  takeMissing<Item extends object>(records: readonly Item[]): Item[] {
    return records.filter((record) => {
      const key = keyOf(this.#store, record)
      if (key === undefined || this.#known.has(key)) return false
      this.doubt([key])
      return true
    })
  }

  /** What the list gained, changed and lost. From then on the list as it is now counts as known. */
  takeChanges<Item extends object>(list: readonly Item[]) {
    const changed = new Map<RecordKey, RecordChange<Item>>()
    const save = ++this.#save
    for (const record of list) {
      const key = keyOf(this.#store, record)
      if (key === undefined) continue
      const known = this.#known.get(key)
      // Replace a nested list instead of changing it in place: the copy shares it, so the change wouldn't be seen.
      if (known?.copy && haveSameFields(known.copy, record, Object.is)) {
        known.save = save
        continue
      }
      const copy = { ...record }
      if (!haveSameContent(known?.copy, record)) changed.set(key, { before: known?.copy, after: copy })
      this.#known.set(key, { copy, save })
    }
    const removed: RecordKey[] = []
    for (const [key, known] of this.#known) {
      if (known.save === save) continue
      removed.push(key)
      this.#known.delete(key)
    }
    return { changed, removed }
  }

  /** The stored records with what the list has changed in them since. An empty store stays empty. */
  carryChanges<Item extends object>(list: readonly Item[], stored: readonly Item[]): Item[] {
    if (stored.length === 0) return []
    const { changed } = this.takeChanges(list)
    const changeOf = (record: Item) => changed.get(keyOf(this.#store, record) ?? '')
    const added = list.filter((record) => changeOf(record) && !changeOf(record)?.before)
    const current = stored.map((record) => {
      const change = changeOf(record)
      return change?.before ? applyChange(record, change) : record
    })
    return [...added, ...current]
  }

  /** After a failed write: the next save writes or removes these again. */
  doubt(keys: Iterable<RecordKey>): void {
    for (const key of keys) this.#known.set(key, { copy: undefined, save: this.#save })
  }
}

/** The stored record with the fields that the page has changed in its copy, and no others. */
export function applyChange<Item extends object>(stored: Item, { before = {}, after }: RecordChange<object>): Item {
  const result = { ...stored }
  for (const field of Object.keys({ ...before, ...after })) {
    const value: unknown = Reflect.get(after, field)
    if (haveSameContent(Reflect.get(before, field), value)) continue
    if (value === undefined) Reflect.deleteProperty(result, field)
    else Reflect.set(result, field, value)
  }
  return result
}

function haveSameContent(a: unknown, b: unknown): boolean {
  return Object.is(a, b) || (isObject(a) && isObject(b) && haveSameFields(a, b, haveSameContent))
}

function haveSameFields(a: object, b: object, same: (a: unknown, b: unknown) => boolean): boolean {
  let surplus = 0
  for (const field in a) {
    // With `a[field]`, Chromium would compile this loop again and again, and thousands of records come by.
    if (!same(Reflect.get(a, field), Reflect.get(b, field))) return false
    surplus++
  }
  for (const _ in b) surplus--
  return surplus === 0
}

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null
}
