/*
 * Pins the defaults of a cash drop, its way through both kinds of backend row and back, and the
 * rules for merging copies. Most cases vary one shared drop by spreading changes over it. The fake
 * clock matters for records that are normalised inside a test.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import {
  mergeCashDropRecords,
  normalizeCashDropRecord,
  toCashDropDatabaseRow,
  toCashDropMutationRow,
} from './cash_drop.js'

beforeEach(() => {
  vi.useFakeTimers()
  vi.setSystemTime('2026-07-05T02:15:30+07:00')
})
afterEach(() => vi.useRealTimers())

/**
 * Built while the module loads, before `beforeEach` sets the clock. Its date, time and moments
 * therefore come from the real clock, and no test may expect fixed values for them.
 */
const drop = normalizeCashDropRecord(
  { id: 'CDR-1', cashierName: 'Siti', cashierNik: '1002', terminal: 'K2', amount: 500_000, notes: 'Ke brankas' },
  'STR-AB12',
)

// An unreadable amount becomes 0, and `klerked: false` disappears, since the field is either true
// or absent.
test('fills a bare record', () => {
  expect(normalizeCashDropRecord({ amount: 'x', klerked: false })).toEqual({
    id: '',
    date: '2026-07-05',
    time: '02:15:30',
    cashierName: 'Kasir',
    cashier: 'Kasir',
    cashierNik: null,
    supervisor: 'Pejabat Toko',
    supervisorNik: null,
    terminal: 'K1',
    amount: 0,
    notes: 'Setoran kas laci ke brankas/owner',
    synced: false,
    timestamp: '2026-07-04T19:15:30.000Z',
    updatedAt: '2026-07-04T19:15:30.000Z',
  })
})

describe('rows', () => {
  // `klerked` isn't given here; it follows from the closing id.
  test('come back from the table of cash drops as they were', () => {
    const closed = normalizeCashDropRecord({ ...drop, klerkId: 'KLR-1' })
    expect(closed).toMatchObject({ cashier: 'Siti (1002)', klerked: true })
    expect(normalizeCashDropRecord(toCashDropDatabaseRow(closed, 'STR-AB12'))).toEqual(closed)
  })

  test.each([false, true])('come back from the stock movements as they were (mirror: %s)', (forMirror) => {
    const row = toCashDropMutationRow(drop, 'STR-AB12', forMirror)
    expect(row.note).toBe('[CASHDROP|AMT=500000|SLOT=K2|NIK=1002|SUP=Pejabat Toko] Ke brankas')
    // The moment is the backend's to add on the primary.
    const { timestamp, updatedAt, ...travelling } = drop
    expect(normalizeCashDropRecord(row)).toMatchObject(travelling)
  })

  // The typed text lands behind the tag, where no closing is looked for, and an empty barcode
  // names none.
  test('take the shift closing from the barcode, never from typed notes', () => {
    const row = toCashDropMutationRow({ ...drop, notes: 'KLERK=KLR-9' }, 'STR-AB12')
    expect(normalizeCashDropRecord(row)).not.toHaveProperty('klerkId')
    expect(normalizeCashDropRecord({ ...row, barcode: 'KLR-1' })).toMatchObject({ klerkId: 'KLR-1', klerked: true })
  })
})

describe('mergeCashDropRecords', () => {
  const early = '2026-07-05T01:00:00.000Z'
  const late = '2026-07-05T02:00:00.000Z'

  // 08:00 at +07:00 is the same moment as `early`, though the text differs. That case keeps the
  // first copy's amount but the second copy's `updatedAt`. In the second case the older copy
  // carries the closing, so its `synced` counts although the newer one says false.
  test.each([
    [
      'a newer shift closing that the backend does not know',
      { updatedAt: early, synced: true, cloudSynced: true },
      { updatedAt: late, synced: false, cloudSynced: false, klerkId: 'KLR-1' },
      { klerkId: 'KLR-1', klerked: true, synced: false, cloudSynced: false, updatedAt: late },
    ],
    [
      'the closing of an older copy',
      { updatedAt: early, synced: true, klerkId: 'KLR-1' },
      { updatedAt: late, synced: false, terminal: 'K3' },
      { klerkId: 'KLR-1', synced: true, terminal: 'K3' },
    ],
    ['equal copies as synced', { updatedAt: early, synced: true }, { updatedAt: early }, { synced: true }],
    [
      'the first of two different copies of one moment',
      { updatedAt: early, synced: true },
      { updatedAt: '2026-07-05T08:00:00+07:00', amount: 400_000 },
      { synced: false, amount: 500_000, updatedAt: '2026-07-05T08:00:00+07:00' },
    ],
    ['an amount that the newer copy lost', { updatedAt: early }, { updatedAt: late, amount: 0 }, { amount: 500_000 }],
  ])('keeps %s', (_, a, b, expected) => {
    const [merged, ...others] = mergeCashDropRecords([{ ...drop, ...a }], [{ ...drop, ...b }])
    expect(merged).toMatchObject(expected)
    expect(others).toEqual([])
  })

  // The null entry and the undefined list vanish. Both copies of A share the place of the first,
  // while the two drops without an id stay apart.
  test('keeps every drop without an id, and the order', () => {
    const merged = mergeCashDropRecords([{ amount: 1 }, { id: 'A' }, null], undefined, [{ amount: 2 }, { id: 'A' }])
    expect(merged.map(({ id, amount }) => id || amount)).toEqual([1, 'A', 2])
  })
})
