import {
  dedupeById,
  isPlainObject,
  isRealStoreId,
  normalizeStoreId,
  type PlainRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { type BackupField, collections, type ListRecord } from '../../store/disk/collections.js'
import type { BackupPayload } from './backup_file.js'

const ID_FIELD = /^id$|Ids?$/

/** A backup's lists as records of the store that restores them. */
export class FileRecords {
  readonly #file: BackupPayload
  readonly storeId: string
  /** The store that has made the file, when that is another one. */
  readonly #formerId: string | undefined
  /** Made on a till without an account. */
  readonly isOfNoStore: boolean

  constructor(file: BackupPayload, storeId: string) {
    const fileId = normalizeStoreId(file.settings.storeId || file.storeId)
    this.#file = file
    this.storeId = storeId
    this.isOfNoStore = !isRealStoreId(fileId)
    this.#formerId = isRealStoreId(fileId) && fileId !== storeId ? fileId : undefined
  }

  get isOfOtherStore(): boolean {
    return this.#formerId !== undefined
  }

  /** Each key once; nothing when the file has no such list. */
  list<Field extends BackupField>(field: Field): ListRecord<Field>[] | undefined {
    const rows: readonly PlainRecord[] | undefined = this.#file[field]
    if (!rows) return undefined
    const keyed = rows.map((row) => ({ id: toTrimmedText(field === 'employees' ? row.nik : row.id), row }))
    return dedupeById(keyed).map(({ row }) => collections[field].normalize(this.#owned(row), this.storeId))
  }

  #owned(row: PlainRecord): PlainRecord {
    const isOwn = row.storeId === this.storeId && !('store_id' in row)
    if (isOwn && !this.#formerId) return row
    return { ...this.#withOwnIds(row), storeId: this.storeId, store_id: undefined }
  }

  /** An id is unique in the whole backend, which would refuse those of another store for ever. */
  #withOwnIds(row: PlainRecord): PlainRecord {
    const renamed = (value: unknown, field: string): unknown => {
      if (Array.isArray(value)) return value.map((each) => renamed(each, field))
      if (isPlainObject(value)) return this.#withOwnIds(value)
      const isId = typeof value === 'string' && ID_FIELD.test(field)
      return isId ? value.replace(`-${this.#formerId}-`, `-${this.storeId}-`) : value
    }
    return this.#formerId
      ? Object.fromEntries(Object.entries(row).map(([field, value]) => [field, renamed(value, field)]))
      : row
  }
}
