import { isRecordOfStore, resolveCurrentStoreId } from '../../../domain/index.js'
import { collections, type ListField, type ListRecord } from '../../disk/collections.js'
import type { POSStore } from '../pos_state.js'
import { demoTests } from '../repairs/legacy_demo.js'

/** The rows that belong on this page, as records. What names no store belongs to none. */
export function ownRecords<Field extends ListField>(
  { settings }: Pick<POSStore, 'settings'>,
  field: Field,
  rows: readonly unknown[],
): ListRecord<Field>[] {
  const { normalize } = collections[field]
  const isDemo = demoTests[field]
  // Without its employees a store couldn't sign in, and older versions didn't note whose they are.
  const fallback = field === 'employees' ? resolveCurrentStoreId(settings.storeId) : undefined
  return rows
    .map((row) => normalize(row, fallback))
    .filter((record) => isRecordOfStore(record, settings.storeId) && !isDemo?.(record))
}
