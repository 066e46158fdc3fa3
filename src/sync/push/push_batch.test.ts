/*
 * Pins which records selectPushBatch picks and in what order, each case changing a few fields of
 * one usual rule.
 */
import { expect, test } from 'vitest'
import { selectPushBatch } from './push_batch.js'

const unsent = [
  { id: 'new', synced: false, createdAt: '2026-03-03T10:00:00Z' },
  { id: 'mirrored', synced: false, cloudSynced: true, createdAt: '2026-03-02T10:00:00Z' },
  { id: 'old', synced: false, date: '2026-03-01' },
]
/**
 * With slot K1 and a cap of 5, the three unsent records go first, TRX-K2-1 is passed over as
 * another till's, and TRX-K1-1 and EXP-1 fill the last two places, so EXP-2 stays out.
 */
const sent = ['TRX-K2-1', 'TRX-K1-1', 'EXP-1', 'EXP-2'].map((id) => ({ id, synced: true }))

test.each([
  [{}, ['old', 'mirrored']],
  [{ isMirror: true }, ['old', 'new']],
  [{ refused: new Set(['old']) }, ['mirrored', 'new']],
  [{ freshSince: '2026-03-03T00:00:00Z' }, ['new', 'old']],
  [{ isFullUpload: true, isMirror: true }, ['old', 'mirrored', 'new']],
  [{ isFullUpload: true, cap: 5 }, ['old', 'mirrored', 'new', 'TRX-K1-1', 'EXP-1']],
])('the batch of %o', (given, ids) => {
  const usual = { cap: 2, isFullUpload: false, isMirror: false, slot: 'K1', refused: new Set<string>(), freshSince: '' }
  const rule = { ...usual, ...given }
  expect(selectPushBatch(unsent, [...unsent, ...sent], rule).map(({ id }) => id)).toEqual(ids)
})
