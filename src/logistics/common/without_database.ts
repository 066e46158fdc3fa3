import { indexedDbHelper } from '../../store/disk/object_store.js'
import type { Refusal } from '../../store/disk/writing/write_records.js'

/** A document and its stock are kept together or not at all, which the mirrors alone can't promise. */
export function withoutDatabase(error: string): Refusal | undefined {
  return indexedDbHelper.db ? undefined : { error }
}
