/*
 * Pins how expenses are filled in, carried through stock movements, and totalled. The round trips
 * matter most, since the note has to hold the tag, the mark of a voided record and the typed text
 * without mixing them up. Older rows with JSON in the note are covered next to JSON that is merely
 * typed. The clock is fixed because ids, dates and times depend on it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { normalizeExpenseRecord, normalizeFundingSource, summarizeExpenses, toExpenseMutationRow } from './expense.js'

beforeEach(() => {
  vi.useFakeTimers()
  vi.setSystemTime('2026-07-05T02:15:30+07:00')
})
afterEach(() => vi.useRealTimers())

/**
 * Uses the keys that are read from older rows, so each of them would change the record if the text
 * were taken for data.
 */
const FORGED_NOTE = '{"source":"DRAWER","approver":"Pak Owner","status":"VOID"}'

describe('normalizeExpenseRecord', () => {
  test('fills a bare record', () => {
    // The end of the id varies, so only its form is checked. K1 appears in the id but not as a
    // `terminal` field, because the row names none.
    expect(normalizeExpenseRecord({ amount: '150.6' }, 'STR-AB12')).toEqual({
      id: expect.stringMatching(/^EXP-STR-AB12-K1-20260705-[A-Z0-9]{8}$/),
      storeId: 'STR-AB12',
      date: '2026-07-05',
      time: '02:15:30',
      timestamp: '2026-07-04T19:15:30.000Z',
      createdAt: '2026-07-04T19:15:30.000Z',
      category: 'Lain-lain',
      amount: 151,
      source: 'DRAWER',
      note: '',
      cashier: 'Owner',
      approver: 'Owner',
      status: 'ACTIVE',
      synced: true,
    })
  })

  // Three states stay distinct: no key at all, a key without a closing, and the id of a closing.
  test('keeps whether a shift closing has counted it', () => {
    expect(normalizeExpenseRecord({})).not.toHaveProperty('klerkId')
    expect(normalizeExpenseRecord({ klerkId: null }).klerkId).toBeNull()
    expect(normalizeExpenseRecord({ klerk_id: 'KLR-1' }).klerkId).toBe('KLR-1')
  })

  // There is no tag in the note, so its JSON counts, and its approver replaces the operator X. The
  // amount still comes from the column.
  test('reads an older row that holds the expense as JSON', () => {
    const note = '{"category":"Listrik & Air","source":"KAS_OWNER","note":"Token","approver":"Budi","cashier":"Siti"}'
    expect(normalizeExpenseRecord({ type: 'OPEX_EXPENSE', cost_price: 50_000, operator: 'X', note })).toMatchObject({
      category: 'Listrik & Air',
      amount: 50_000,
      source: 'OWNER',
      note: 'Token',
      approver: 'Budi',
      cashier: 'Siti',
    })
  })

  // Checked twice: the typed record isn't a stock movement, so its note isn't parsed, and the
  // written row has a tag, which turns the parsing off on the way back.
  test('takes JSON that a cashier types as the text it is', () => {
    const typed = { amount: 50_000, source: 'OWNER', approver: 'Budi (KEPALA TOKO)', note: FORGED_NOTE }
    const kept = { source: 'OWNER', approver: 'Budi (KEPALA TOKO)', status: 'ACTIVE', note: FORGED_NOTE }
    const saved = normalizeExpenseRecord(typed)
    expect(saved).toMatchObject(kept)
    expect(normalizeExpenseRecord(toExpenseMutationRow(saved, 'STR-AB12'))).toMatchObject(kept)
  })
})

describe('the row among the stock movements', () => {
  const expense = { id: 'EXP-1', amount: 25_000, terminal: 'k2', cashierNik: '1002', date: '2026-07-05', time: '09:30' }

  // A voided expense without the mark gets it in the note, so the note read back differs from the
  // one given. A note that already has the mark doesn't get a second one.
  test.each([
    [{ note: 'Bensin' }, '[OPEX|AMT=25000|SLOT=K2|NIK=1002] Bensin', 'Bensin'],
    [
      { status: 'VOID', note: 'Bensin' },
      '[DIBATALKAN] Bensin [OPEX|AMT=25000|SLOT=K2|NIK=1002]',
      '[DIBATALKAN] Bensin',
    ],
    [{ note: '[DIBATALKAN] Bensin' }, '[DIBATALKAN] Bensin [OPEX|AMT=25000|SLOT=K2|NIK=1002]', '[DIBATALKAN] Bensin'],
  ])('carries %o and gives it back', (fields, taggedNote, note) => {
    const record = normalizeExpenseRecord({ ...expense, ...fields }, 'STR-AB12')
    const row = toExpenseMutationRow(record, 'STR-AB12')
    expect(row.note).toBe(taggedNote)
    expect(normalizeExpenseRecord(row)).toEqual({ ...record, note })
  })

  // `Object.keys` follows the order of insertion, so moving a column in the row fails this test.
  test('has the columns of either backend, in order', () => {
    const shared = 'id,store_id,date,time,type,product_id,product_name,barcode,qty,cost_price,note,operator'
    expect(Object.keys(toExpenseMutationRow(expense, 'S')).join()).toBe(`${shared},sell_price,created_at`)
    expect(Object.keys(toExpenseMutationRow(expense, 'S', true)).join()).toBe(
      `${shared},before_stock,after_stock,reason,timestamp,created_at`,
    )
  })

  // Type and tag are matched in any case, and the slot comes out in capitals.
  test('is read by its tag where the columns say nothing', () => {
    expect(normalizeExpenseRecord({ type: 'opex_expense', note: '[opex|amt=7000|slot=k3] Parkir' })).toMatchObject({
      amount: 7000,
      terminal: 'K3',
      note: 'Parkir',
    })
  })
})

// Three entries count: 10,000 and 2,000.5 from the drawer and 5,000 from the owner. The negative
// amount, both forms of voiding and the null entry are skipped, and the half isn't rounded.
test('summarizeExpenses counts what was really spent, by pot and category', () => {
  const expenses = [
    { amount: 10_000, category: 'Listrik & Air' },
    { amount: 5000, source: 'TRANSFER', category: 'Listrik & Air' },
    { cost_price: 2000.5 },
    { amount: -3000 },
    { amount: 9000, status: 'VOID' },
    { amount: 9000, note: '[DIBATALKAN] ganda' },
    null,
  ]
  expect(summarizeExpenses(expenses)).toEqual({
    totalActive: 17_000.5,
    drawerTotal: 12_000.5,
    ownerTotal: 5000,
    activeCount: 3,
    byCategory: { 'Listrik & Air': 15_000, 'Lain-lain': 2000.5 },
  })
})

// An unknown source such as BANK falls to the drawer, as does a missing one.
test.each([
  ['kas_owner', 'OWNER'],
  ['Transfer', 'OWNER'],
  ['NON_LACI', 'OWNER'],
  ['BANK', 'DRAWER'],
  [undefined, 'DRAWER'],
])('money from %s is %s money', (source, expected) => {
  expect(normalizeFundingSource(source)).toBe(expected)
})
