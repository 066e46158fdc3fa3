/*
 * Checks how a stored closing row becomes a record, how `KlerkModel` builds a closing from loose
 * input, and that the two agree. Both get the same kinds of cases: amounts that must be reckoned,
 * amounts already stored that must win, and ids made from a terminal and a store. The last test
 * links them by sending one model through its own JSON and through `normalizeKlerkRecord`.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { KlerkModel } from './shift_closing_model.js'
import { normalizeKlerkRecord } from './shift_closing_record.js'

beforeEach(() => {
  vi.useFakeTimers()
  // Five past midnight at UTC+7 is 17:05 UTC on 4 July. A date or id taken from the UTC day would
  // read 20260704 and fail the tests below.
  vi.setSystemTime('2026-07-05T00:05:00+07:00')
})
afterEach(() => vi.useRealTimers())

describe('normalizeKlerkRecord', () => {
  // The drawer balances: 300,000 less 20,000 refunds less 100,000 dropped is 180,000, the sum
  // counted. Each case built on it adds one field and shows what that field shifts.
  const counted = { cash_sales: 300_000, cash_refunds: 20_000, cash_drop_amount: 100_000, actual_cash: 180_000 }

  // An expense of 5,000 lowers the expected cash to 175,000, so the same count is 5,000 over. A
  // stored expected cash beats the reckoned one, and the opening cash leaves it alone. In the last
  // case the stored status stays KURANG although a variance of 10,000 would give LEBIH.
  test.each([
    [counted, { expectedCash: 180_000, variance: 0, status: 'KLOP' }],
    [
      { ...counted, drawer_expense_amount: 5000 },
      { expectedCash: 175_000, variance: 5000, status: 'LEBIH', drawerExpenseAmount: 5000 },
    ],
    [
      { ...counted, expected_cash: 200_000 },
      { expectedCash: 200_000, variance: -20_000, status: 'KURANG' },
    ],
    [
      { ...counted, opening_cash: 50_000 },
      { initialCash: 50_000, expectedCash: 180_000 },
    ],
    [
      { status: 'kurang', diff: 10_000 },
      { variance: 10_000, status: 'KURANG' },
    ],
  ])('reckons %o', (row, expected) => {
    expect(normalizeKlerkRecord(row)).toMatchObject(expected)
  })

  // A supervisor of its own is kept beside the signer. Without one the signer fills both fields,
  // and with neither only the supervisor gets a default.
  test.each([
    [{ authorized_by: 'Sari' }, 'Sari', 'Sari'],
    [{ authorizedBy: 'Sari', supervisor: 'OWNER Budi' }, 'Sari', 'OWNER Budi'],
    [{}, undefined, 'Setoran Mandiri'],
  ])('knows who signed %o', (row, authorizedBy, supervisor) => {
    const record = normalizeKlerkRecord(row)
    expect([record.authorizedBy, record.supervisor]).toEqual([authorizedBy, supervisor])
  })

  // POS-02 names no slot, so K2 has to come out of the id. The second row has no id, so one is
  // made from its slot and the store passed in, in capitals.
  test('takes the slot of a closing from its id when no field names it', () => {
    expect(normalizeKlerkRecord({ id: 'KLR-STR-7K2Q-K2-20260705-1', terminal: 'POS-02' })).toMatchObject({
      terminal: 'POS-02',
      posNumber: 'POS-02',
      terminalSlot: 'K2',
    })
    expect(normalizeKlerkRecord({ terminal_id: 'K2' }, 'str-7k2q')).toMatchObject({
      id: expect.stringMatching(/^KLR-STR-7K2Q-K2-20260705-[0-9A-F]{8}$/),
      terminal: 'K2',
    })
  })

  // The number 2 becomes text, the null is dropped, and 4.8 is cut to 4, not rounded to 5.
  test('reads lists and counts stored as JSON, and leaves out what does not read', () => {
    const record = normalizeKlerkRecord({
      transaction_ids: '["T1", 2, null]',
      return_ids: '[broken',
      denominations: '{"100000":3}',
      is_blind_close: 0,
      total_trx_count: '4.8',
      cloudSynced: true,
    })
    expect(record).toMatchObject({
      transactionIds: ['T1', '2'],
      denominations: { 100000: 3 },
      isBlindClose: false,
      totalTrxCount: 4,
      cloudSynced: true,
    })
    // The key itself must be missing, so a `returnIds` that is present but undefined would fail
    // too.
    expect(record).not.toHaveProperty('returnIds')
  })
})

describe('KlerkModel', () => {
  // Refunds of 150,000 against sales of 100,000 would give -50,000, but the expected cash stops at
  // 0. A stored status such as Diperiksa is kept as written, where `normalizeKlerkRecord` would
  // put it in capitals.
  test.each([
    [{ cashSales: 500_000, physicalCash: 480_000 }, 500_000, -20_000, 'KURANG'],
    [{ cashSales: 500_000, physicalCash: 500_000 }, 500_000, 0, 'KLOP'],
    [{ cashSales: 500_000, physicalCash: 500_001 }, 500_000, 1, 'LEBIH'],
    [{ cashSales: 500_000, expectedCash: 650_000, actualCash: 650_000 }, 650_000, 0, 'KLOP'],
    [{ cashDifference: -5000, status: 'Diperiksa' }, 0, -5000, 'Diperiksa'],
    [{ cashSales: 100_000, cashRefunds: 150_000 }, 0, 0, 'KLOP'],
  ])('reckons %o', (input, expectedCash, variance, status) => {
    expect(new KlerkModel(input)).toMatchObject({ expectedCash, variance, status })
  })

  // POS-01 is no slot, so a real store falls back to K1. With neither slot nor real store the id
  // holds only the day and three digits.
  test.each([
    [{ terminal: 'k2', storeId: 'STR-7K2Q' }, /^KLR-STR-7K2Q-K2-20260705-[0-9A-F]{8}$/],
    [{ terminal: 'POS-01', storeId: 'STR-7K2Q' }, /^KLR-STR-7K2Q-K1-20260705-[0-9A-F]{8}$/],
    [{ terminal: 'POS-01', storeId: 'DEFAULT_STORE', date: '2026-07-04' }, /^KLR-20260704-\d{3}$/],
    [{}, /^KLR-20260705-\d{3}$/],
  ])('gives %o the id %s', (input, id) => {
    expect(new KlerkModel(input).id).toMatch(id)
  })

  // The sequence wins even though a slot and a real store are given as well.
  test('numbers a closing when a sequence is given', () => {
    expect(KlerkModel.generateId('2026-07-04', 7, 'K2', 'STR-7K2Q')).toBe('KLR-20260704-7')
  })

  test('dates a closing by the local clock', () => {
    expect(new KlerkModel({ createdAt: '2026-07-04T01:05:00.000Z' })).toMatchObject({
      date: '2026-07-04',
      time: '08.05',
    })
    expect(new KlerkModel()).toMatchObject({ date: '2026-07-05', time: '00.05', createdAt: '2026-07-04T17:05:00.000Z' })
  })

  test('refuses a counted amount below zero', () => {
    expect(new KlerkModel({ physicalCash: 0 }).validate()).toEqual({ isValid: true, errors: [] })
    expect(new KlerkModel({ physicalCash: -1 }).validate().errors).toEqual(['Nominal fisik uang kasir harus valid'])
  })

  // The id and `createdAt` travel in the JSON, so reading it back makes no new ones.
  test('stays the same closing after it was stored', () => {
    const model = new KlerkModel({ terminal: 'K2', cashSales: 70_000, qrisSales: 20_000, edcSales: 10_000 })
    expect(model.totalOmzet).toBe(100_000)
    expect(KlerkModel.fromJSON(model.toJSON())).toEqual(model)
    expect(normalizeKlerkRecord(model.toJSON())).toMatchObject(model.toJSON())
  })
})
