/*
 * Tells whether a record was voided, by its flag, its status or a mark at the start of its note.
 */
import { toTrimmedText } from './fields.js'
import { toPlainRecord } from './plain_record.js'

const VOIDED_STATUSES = ['VOID', 'CANCELLED', 'DIBATALKAN']

export function isVoidedRecord(record: unknown): boolean {
  const { isVoid, status, note, notes } = toPlainRecord(record)
  // `notes` is read only when `note` is null or undefined.
  return (
    isVoid === true ||
    VOIDED_STATUSES.includes(toTrimmedText(status).toUpperCase()) ||
    toTrimmedText(note ?? notes)
      .toUpperCase()
      .startsWith('[DIBATALKAN]')
  )
}

/** `isVoidedRecord` under the name that stock documents use. */
export const isCancelledRecord = isVoidedRecord
