/*
 * Exercises the repairs of employee records, the owner's PIN and unclosed sales through the shared
 * pos object. testShop runs before each test because the tests overwrite the employees, the sales
 * and the signed-in user. The sale cases also freeze the clock, since both the age of a sale and
 * the age of the last closing decide what happens to it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { cashier, STORE_ID, STORE_NAME, shiftOf, testShop } from '../../../../test/support/shop.js'
import {
  normalizeDetailedSale,
  normalizeEmployeeRecord,
  normalizeKlerkRecord,
  STORAGE_KEYS,
  type TransactionRecord,
} from '../../../domain/index.js'
import { readJson } from '../../disk/key_value.js'
import { pos } from '../pos.js'

const employee = (nik: string, role: string, pin: string) => normalizeEmployeeRecord({ nik, role, pin }, STORE_ID)

beforeEach(async () => {
  await testShop()
})
afterEach(() => vi.useRealTimers())

it('cleans an employee for the list and for whoever holds the record', () => {
  const row = { nik: '1000', role: 'KASIR', canVoid: false, is_active: false, created_at: '2026-01-01', note: 'x' }
  const record = pos.normalizeEmployee(row)
  expect(record).toMatchObject({ role: 'OWNER', canVoid: true, isActive: false, storeId: STORE_ID })
  // The given row was changed too: is_active and created_at are gone, and note stays because it is
  // no part of the clean record.
  expect(row).toEqual({ ...record, note: 'x' })
  expect(pos.normalizeEmployee(null)).toBeNull()
})

it('writes the PIN of the owner wherever it stands, and only there', () => {
  pos.employees = [employee('1000', 'OWNER', '1111'), employee('7', 'OWNER', ''), employee('8', 'KASIR', '8888')]
  pos.saveCurrentUser(employee('1000', 'OWNER', '1111'))
  // Blank after trimming, so the call returns before its first write.
  pos.syncOwnerPinEverywhere('  ')
  expect(pos.currentUser?.pin).toBe('1111')

  pos.syncOwnerPinEverywhere(' 2222 ', false)
  expect(pos.settings).toMatchObject({ supervisorPin: '2222', cosPin: '2222' })
  // The second owner had no PIN and gets one too, while the cashier keeps 8888.
  expect(pos.employees.map(({ pin }) => pin)).toEqual(['2222', '2222', '8888'])
  expect(pos.currentUser?.pin).toBe('2222')
  expect(readJson(STORAGE_KEYS.LICENSE)).toMatchObject({ clientName: STORE_NAME, pin: '2222' })
  expect(pos._employeesDirty).toBe(false)
})

const made = { cashierNik: '1001', klerkId: null }
/**
 * The two times lie a minute on either side of a closing at 14:00 UTC on 8 May.
 */
const [past, before, after] = ['2026-05-08', '2026-05-08T13:59:00.000Z', '2026-05-08T14:01:00.000Z']

it.each<[string, Partial<TransactionRecord>, string | null | undefined, string?]>([
  ['of today', { ...made, date: '2026-05-10' }, null],
  ['from before midnight in the open shift', { ...made, date: '2026-05-09' }, null],
  ['that no closing took', { ...made, date: past }, 'PAST-ARCHIVE'],
  ['of a shift that is still to be closed', { ...made, date: past, shiftOpenedAt: '2026-05-09T16:00' }, null],
  ['that a closing took', { ...made, date: past, klerkId: 'KLR-1' }, 'KLR-1'],
  ['of another device', { date: '2026-05-10' }, 'CLOUD-SYNCED'],
  ['from before the last closing', { ...made, date: past, createdAt: before }, 'PAST-ARCHIVE', '2026-05-08'],
  ['that waits for the next closing', { ...made, date: past, createdAt: after }, null, '2026-05-08'],
  ['of a shop that closes no shifts any more', { ...made, date: past, createdAt: after }, 'PAST-ARCHIVE', '2026-05-02'],
])('a sale %s', (_, changes, klerkId, lastClosing) => {
  // This is 17:30 UTC on 9 May. A closing at 14:00 UTC on 2 May is then three and a half hours
  // over the seven days, so it is ignored and the sale counts as forgotten. The shift began at
  // 23:00 on 9 May at +07:00, which keeps sales of that day open after midnight.
  vi.useFakeTimers({ now: new Date('2026-05-10T00:30:00+07:00') })
  pos.activeShift = shiftOf(cashier, { shift: '3', openedAt: '2026-05-09T16:00:00.000Z' })
  const closings = lastClosing ? [`${lastClosing}T14:00:00.000Z`] : []
  pos.klerkHistory = closings.map((createdAt) => normalizeKlerkRecord({ id: 'KLR-K1-1', createdAt }, STORE_ID))
  pos.transactions = [normalizeDetailedSale({ id: 'TRX-1', ...changes }, STORE_ID)]
  pos.sanitizeTransactions()
  expect(pos.transactions[0]?.klerkId).toBe(klerkId)
})
