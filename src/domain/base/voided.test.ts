/*
 * Checks which flags, statuses and note prefixes mark a record as voided; only a real `true`
 * counts as the flag.
 */
import { expect, test } from 'vitest'
import { isVoidedRecord } from './voided.js'

// An empty `note` still hides `notes`.
test.each([
  [{ isVoid: true }, true],
  [{ isVoid: 'true' }, false],
  [{ status: ' void ' }, true],
  [{ status: 'Dibatalkan' }, true],
  [{ status: 'ACTIVE', note: 'Bensin [DIBATALKAN]' }, false],
  [{ note: ' [dibatalkan] salah input' }, true],
  [{ note: null, notes: '[DIBATALKAN] ganda' }, true],
  [{ note: '', notes: '[DIBATALKAN] ganda' }, false],
  [null, false],
])('%o is voided: %s', (record, expected) => {
  expect(isVoidedRecord(record)).toBe(expected)
})
