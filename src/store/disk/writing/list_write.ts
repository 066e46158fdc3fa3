import { productFinder } from '../../../domain/index.js'
import { collections, type ListField, type ListRecord, type PosLists } from '../collections.js'
import type { IndexedDbHelper } from '../object_store.js'
import { keyOf, type RecordKey } from '../schema.js'
import type { ListBaseline } from './list_baseline.js'
import { applyChange, overwrite, type RecordChange, type RecordChanges, undoChange } from './record_change.js'

/** What one write does to one list of the page. Listed records are changed in place. */
export class ListWrite<Field extends ListField> {
  readonly field: Field
  readonly #lists: PosLists
  readonly #idb: IndexedDbHelper
  /** What the page shows ahead of the disk. */
  readonly #previewed = new Map<RecordKey, RecordChange<object>>()
  /** What the page had changed in place before the write. */
  #claimed: RecordChanges<object> = new Map()

  constructor(lists: PosLists, idb: IndexedDbHelper, field: Field) {
    this.field = field
    this.#lists = lists
    this.#idb = idb
  }

  get #list(): ListRecord<Field>[] {
    return this.#lists[this.field]
  }

  get #baseline(): ListBaseline {
    return this.#idb.baselineOf(collections[this.field].store)
  }

  /** Where there is no object store, the list stands in for it. */
  read(key: RecordKey): ListRecord<Field> | undefined {
    const listed = this.#find([key]).get(key)
    return listed && this.#baseline.withoutOpenChanges(key, { ...listed })
  }

  /** The write carries what the page has changed in these records, so that no list save writes it a second time. */
  claim(records: readonly ListRecord<Field>[]): void {
    const listed = this.#find(records.map((record) => this.#keyOf(record)))
    this.#claimed = this.#baseline.takeChanges([...listed.values()])
    this.#baseline.open(this.#claimed)
  }

  preview(records: readonly ListRecord<Field>[]): void {
    this.#place(records, (key, record, listed) => {
      const change = { before: listed && { ...listed }, after: { ...record } }
      this.#previewed.set(key, change)
      this.#baseline.apply(key, change)
      return record
    })
    this.#baseline.open(this.#previewed)
  }

  /** Shows what was written, and takes back what was previewed and not written. Answers whether the list changed. */
  finish(written: readonly ListRecord<Field>[] = []): boolean {
    const changed = written.length > 0 || this.#previewed.size > 0
    const baseline = this.#baseline
    baseline.close(this.#previewed)
    baseline.close(this.#claimed, written.length > 0)
    this.#place(written, (key, record, listed) => {
      this.#previewed.delete(key)
      const [before, stored] = [baseline.copyOf(key), baseline.withOpenChanges(key, record)]
      baseline.remember([stored])
      // What the page has changed in the record and not saved yet stays.
      return listed && before ? applyChange(stored, { before, after: listed }) : stored
    })
    this.#takeBack()
    return changed
  }

  #takeBack(): void {
    for (const [key, listed] of this.#find([...this.#previewed.keys()])) {
      const change = this.#previewed.get(key)
      const former = change && undoChange(listed, change)
      if (former) {
        overwrite(listed, former)
        this.#baseline.undo(key, change)
      } else {
        this.#list.splice(this.#list.indexOf(listed), 1)
        this.#baseline.forget(key)
      }
    }
  }

  #place(
    records: readonly ListRecord<Field>[],
    contentOf: (key: RecordKey, record: ListRecord<Field>, listed?: ListRecord<Field>) => ListRecord<Field>,
  ): void {
    const keyed = new Map(records.map((record) => [this.#keyOf(record), record]))
    const found = this.#find([...keyed.keys()])
    const added: ListRecord<Field>[] = []
    for (const [key, record] of keyed) {
      const listed = found.get(key)
      const content = contentOf(key, record, listed)
      if (listed) overwrite(listed, content)
      else added.push(content)
    }
    if (collections[this.field].growsAtEnd) this.#list.push(...added)
    else this.#list.unshift(...added)
  }

  #find(keys: readonly RecordKey[]): Map<RecordKey, ListRecord<Field>> {
    if (this.field === 'products') return this.#findProducts(keys)
    const baseline = this.#baseline
    // A list that is as long as its baseline has no record that the baseline lacks, so a new one needs no search.
    const isSaved = this.#list.length === baseline.size
    const wanted = new Set(isSaved ? keys.filter((key) => baseline.knows(key)) : keys)
    const found = new Map<RecordKey, ListRecord<Field>>()
    for (const record of this.#list) {
      if (wanted.size === 0) break
      const key = this.#keyOf(record)
      if (wanted.delete(key)) found.set(key, record)
    }
    return found
  }

  /** The one that is sold may stand anywhere in the catalogue, whereas a history changes at its head. */
  #findProducts(keys: readonly RecordKey[]): Map<RecordKey, ListRecord<Field>> {
    const find = productFinder(this.#list)
    const found = new Map<RecordKey, ListRecord<Field>>()
    for (const key of keys) {
      const product = find(key)
      if (product) found.set(key, product)
    }
    return found
  }

  #keyOf(record: object): RecordKey {
    return keyOf(collections[this.field].store, record) ?? ''
  }
}
