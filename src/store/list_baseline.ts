import { keyOf, type RecordKey, type StoreName } from './schema.js'

interface KnownRecord {
  /** A shallow copy; none after a failed write, when nobody knows what is stored. */
  copy: object | undefined
  /** The save that last found the record in the list. */
  save: number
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
  takeChanges<Item extends object>(list: readonly Item[]): { changed: Map<RecordKey, Item>; removed: RecordKey[] } {
    const changed = new Map<RecordKey, Item>()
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
      if (!haveSameContent(known?.copy, record)) changed.set(key, record)
      this.#known.set(key, { copy: { ...record }, save })
    }
    const removed: RecordKey[] = []
    for (const [key, known] of this.#known) {
      if (known.save === save) continue
      removed.push(key)
      this.#known.delete(key)
    }
    return { changed, removed }
  }

  /** After a failed write: the next save writes or removes these again. */
  doubt(keys: Iterable<RecordKey>): void {
    for (const key of keys) this.#known.set(key, { copy: undefined, save: this.#save })
  }
}

function haveSameContent(a: unknown, b: unknown): boolean {
  return Object.is(a, b) || (isObject(a) && isObject(b) && haveSameFields(a, b, haveSameContent))
}

function haveSameFields<Item extends object>(a: Item, b: Item, same: (a: unknown, b: unknown) => boolean): boolean {
  let surplus = 0
  for (const field in a) {
    if (!same(a[field], b[field])) return false
    surplus++
  }
  for (const _ in b) surplus--
  return surplus === 0
}

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null
}
