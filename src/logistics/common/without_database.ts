import { indexedDbHelper } from '../../store/disk/object_store.js'
import type { Refusal } from '../../store/disk/writing/write_records.js'

/** Refuses where there is no object store: the mirrors can't keep a document and its stock together or not at all. */
export function withoutDatabase(error: string): Refusal | undefined {
  return indexedDbHelper.db ? undefined : { error }
}
