import { inChunks, normalizeProductRecord } from '../../../domain/index.js'
import { readRecord } from '../bundles.js'
import { collections, isListField, type ListField, type ListRecord, type PosLists } from '../collections.js'
import { putRecords, resultOf, runTransaction } from '../database.js'
import type { IndexedDbHelper } from '../object_store.js'
import { failedSave, type SaveResult } from '../save_result.js'
import { keyOf, type RecordKey, type SettingsEntry, type StoreName } from '../schema.js'
import { ListWrite } from './list_write.js'
import { applyChange } from './record_change.js'

type ListRecords = { readonly [Field in ListField]?: readonly ListRecord<Field>[] }

/** Whole records by the list of `pos` that they belong to; `settings` takes entries of the object store of that name. */
export type Records = ListRecords & { readonly settings?: readonly SettingsEntry[] }

export type RecordField = keyof Records

/** Reads inside the transaction of a write: nobody, in no tab, can change these records before it ends. */
export interface StoredRecords {
  get<Field extends ListField>(field: Field, key: RecordKey): Promise<ListRecord<Field> | undefined>
  /** Those of the records that exist, by their key. */
  getMany<Field extends ListField>(field: Field, keys: Iterable<string>): Promise<Map<string, ListRecord<Field>>>
  setting(key: string): Promise<unknown>
}

export interface Refusal {
  readonly error: string
}

/** Decides what to write. It may wait for `stored` and for nothing else, or the transaction ends under it. */
export type WritePlan = (stored: StoredRecords) => Records | Refusal | Promise<Records | Refusal>

export interface RecordWrite {
  /** Every list that the plan reads or writes. */
  readonly fields: readonly RecordField[]
  readonly plan: WritePlan
  /** New records and changed copies to show at once. What the plan then doesn't write is taken back. */
  readonly preview?: Records | undefined
  /** Records whose changes made in place the plan writes. */
  readonly claim?: Records
}

/** The page's side of a write. */
export interface WritingPage {
  readonly lists: PosLists
  readonly idb: IndexedDbHelper
  /** What the write has to wait for; without it, the transaction begins at once. */
  readonly ready: Promise<unknown> | undefined
  onChanged(fields: ListField[]): void
}

/** How many records are handed to the object store before the page gets a turn. */
const PORTION = 500

/** One strict transaction over single records. The lists show them once it has succeeded. */
export async function writeRecords(page: WritingPage, write: RecordWrite): Promise<SaveResult> {
  const { lists, idb } = page
  const { fields, plan, preview = {}, claim = {} } = write
  const listWrites = [...new Set(fields)].filter(isListField).map((field) => new ListWrite(lists, idb, field))
  for (const list of listWrites) {
    list.claim(recordsOf(claim, list.field))
    list.preview(recordsOf(preview, list.field))
  }
  if (page.ready) await page.ready

  const decide = async (stored: StoredRecords) => checked(await plan(stored), fields)
  const fail = (error: unknown) => failedSave(fields.join(', '), error)
  const finish = (answer: Records | Refusal): SaveResult => {
    const written = isRefusal(answer) ? {} : answer
    page.onChanged(listWrites.filter((list) => list.finish(recordsOf(written, list.field))).map(({ field }) => field))
    return isRefusal(answer) ? { success: false, error: answer.error } : { success: true }
  }

  if (idb.refusal) return finish(idb.refusal)
  if (idb.db && fields.length > 0) return finish(await writeToDatabase(idb.db, fields, decide).catch(fail))
  return idb.inMemoryTurn(async () => {
    const answer = await decide(listedRecords(lists, idb)).catch(fail)
    if (!isRefusal(answer)) idb.cache('settings', answer.settings ?? [])
    return finish(answer)
  })
}

/**
 * The write of new records and changed copies. Of a copy, only the fields that differ from the page's last save go over
 * the stored record, so that a new price can't undo a sale.
 */
export function changesOf(idb: IndexedDbHelper, records: Records): RecordWrite {
  const fields = filledLists(records)
  const changes = fields.filter(isListField).map((field) => listChangesOf(idb, field, recordsOf(records, field)))
  const plan: WritePlan = async (stored) =>
    Object.assign({}, records, ...(await Promise.all(changes.map((applyTo) => applyTo(stored)))))
  return { fields, plan, claim: records }
}

function listChangesOf<Field extends ListField>(
  idb: IndexedDbHelper,
  field: Field,
  records: readonly ListRecord<Field>[],
) {
  const { store } = collections[field]
  const changes = records.map((record) => {
    const key = keyOf(store, record) ?? ''
    return { key, before: idb.baselineOf(store).copyOf(key), after: { ...record } }
  })
  return async (stored: StoredRecords) => {
    const merged = changes.map(async (change) => {
      const current = change.before && (await stored.get(field, change.key))
      return current ? applyChange(current, change) : change.after
    })
    return { [field]: await Promise.all(merged) }
  }
}

async function writeToDatabase(db: IDBDatabase, fields: readonly RecordField[], decide: WritePlan) {
  return runTransaction(db, fields.map(storeOf), 'strict', async (transaction) => {
    const stored = storedRecords(
      (field, key) => readRecord(transaction.objectStore(storeOf(field)), key),
      (key) => readRecord(transaction.objectStore('settings'), key),
    )
    const answer = await decide(stored)
    if (isRefusal(answer)) return answer
    for (const field of filledLists(answer)) {
      const [store, records] = [storeOf(field), answer[field] ?? []]
      for (const [index, portion] of inChunks<(typeof records)[number]>(records, PORTION).entries()) {
        // The transaction's own request is all that can be waited for without ending it; the page draws meanwhile.
        if (index > 0) await resultOf(transaction.objectStore(store).get(''))
        putRecords(transaction, store, portion)
      }
    }
    return answer
  })
}

function listedRecords(lists: PosLists, idb: IndexedDbHelper): StoredRecords {
  return storedRecords(
    async (field, key) => new ListWrite(lists, idb, field).read(key),
    async (key) => idb.memoryCache.get('settings')?.get(key),
  )
}

function storedRecords(
  read: StoredRecords['get'],
  readEntry: (key: string) => Promise<SettingsEntry | undefined>,
): StoredRecords {
  // Normalised as at the start: older versions have stored numbers as text.
  const get: StoredRecords['get'] = async (field, key) => {
    const row = await read(field, key)
    return row && { ...row, ...collections[field].normalize(row) }
  }
  return {
    get,
    async getMany(field, keys) {
      const found = await Promise.all(Array.from(keys, async (key) => [key, await get(field, key)] as const))
      return new Map(found.flatMap(([key, record]) => (record ? [[key, record]] : [])))
    },
    setting: async (key) => (await readEntry(key))?.value,
  }
}

/** A record that would be left out silently fails the whole write. */
function checked(answer: Records | Refusal, fields: readonly RecordField[]): Records | Refusal {
  if (isRefusal(answer)) return answer
  for (const field of filledLists(answer)) {
    if (!fields.includes(field)) throw new Error(`${field} is not among the lists of this write.`)
    const isKeyed = (record: object) => keyOf(storeOf(field), record) !== undefined
    if (!answer[field]?.every(isKeyed)) throw new Error(`A record of ${field} has no key.`)
  }
  return answer.products ? { ...answer, products: answer.products.map((row) => normalizeProductRecord(row)) } : answer
}

/** The lists that have records here. */
function filledLists(records: Records): RecordField[] {
  return Object.keys(records)
    .filter((name) => name === 'settings' || isListField(name))
    .filter((field) => records[field]?.length)
}

function recordsOf<Field extends ListField>(records: ListRecords, field: Field): readonly ListRecord<Field>[] {
  return records[field] ?? []
}

function storeOf(field: RecordField): StoreName {
  return field === 'settings' ? field : collections[field].store
}

function isRefusal(answer: Records | Refusal): answer is Refusal {
  return 'error' in answer
}
