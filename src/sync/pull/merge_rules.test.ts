/*
 * Feeds the merge rules plain records, with no store or backend behind them, and looks at what
 * they answer. Undefined or an empty list means that the local record stays as it is. Times are
 * set in minutes from one sample's stamp, so no outcome hangs on today's clock.
 */
import { expect, test } from 'vitest'
import { member, STORE_ID, storeHead } from '../../../test/support/samples.js'
import { normalizeKasbonPaymentRecord, normalizeKasbonRecord, pinDigest } from '../../domain/index.js'
import { mergeCloudEmployees, mergePayment, takeNewer } from './merge_rules.js'

const minutesLater = (minutes: number) => new Date(Date.parse(member.updatedAt) + minutes * 60_000).toISOString()

const context = { storeId: STORE_ID, hasUnsentEdits: false }
const updated_at = minutesLater(1)

test('an employee takes the rights that the row has, and keeps the others and the PIN', () => {
  // `can_so` is null and so no boolean, which leaves the local right as it was. The `pin` is split
  // off before the row is normalized.
  const row = {
    nik: storeHead.nik,
    role: 'ACOS',
    pin: '0000',
    can_void: false,
    can_retur: false,
    can_so: null,
    status: 'INACTIVE',
    updated_at,
  }
  expect(mergeCloudEmployees([storeHead], [row], context)).toEqual([
    {
      ...storeHead,
      canVoid: false,
      canRetur: false,
      canVoidRetur: false,
      isActive: false,
      status: 'INACTIVE',
      updatedAt: updated_at,
      doubtedPin: pinDigest(storeHead.pin),
    },
  ])
  // The row is newer, but within the five minutes of grace, so the unsent edit wins.
  expect(mergeCloudEmployees([storeHead], [row], { ...context, hasUnsentEdits: true })).toEqual([])
})

// At a tie the pulled record is taken because the local one is unsent.
test.each([
  [1, false, false],
  [0, false, true],
  [-1, true, true],
])('a debt changed %i minutes after its row (sent: %s) yields: %s', (minutes, synced, yields) => {
  const pulled = normalizeKasbonRecord({ id: 'K', updated_at: minutesLater(0), synced: true })
  expect(takeNewer({ ...pulled, updatedAt: minutesLater(minutes), synced }, pulled)).toBe(yields ? pulled : undefined)
})

test('a payment takes its closing and never another amount', () => {
  const local = normalizeKasbonPaymentRecord({ id: 'P', amount: 5000 })
  expect(mergePayment(local, { ...local, amount: 1, klerkId: 'KLR-1' })).toMatchObject({
    amount: 5000,
    klerkId: 'KLR-1',
  })
  expect(mergePayment({ ...local, klerkId: 'KLR-2' }, { ...local, klerkId: 'KLR-1' })).toBeUndefined()
})
