/*
 * Checks the two readers of a sale against the same sample: TransactionModel, which fills gaps
 * from the clock and validates, and normalizeTransactionRecord, which leaves unknown things empty.
 * The clock is frozen for each test, so generated ids, dates and times can be compared exactly.
 * Several cases exist to hold the differences between the two readers in place.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { readSaleDetails } from './sale_details.js'
import { TransactionModel } from './transaction_model.js'
import { normalizeTransactionRecord } from './transaction_record.js'

const LINE = {
  id: 'L1',
  productId: 'P1',
  barcode: '899',
  name: 'Kopi A',
  price: 5000,
  costPrice: 4500,
  qty: 2,
  subtotal: 10_000,
  appliedTier: 'A',
}

/**
 * The amounts hang together: 10,000 less 2000 in points leaves 8000 to pay, 10,000 in cash gives
 * 2000 change, and the goods cost 2 × 4500 = 9000, hence a profit of -1000. The keys stand in the
 * order in which the model declares its fields.
 */
const SALE = {
  id: 'TRX-K2-20260705-1234',
  invoiceNumber: 'INV-7',
  storeId: 'STR-AB12',
  storeName: 'Toko Maju',
  storeTagline: 'Murah',
  storeAddress: 'Jl. Melati 1',
  storePhone: '0812',
  receiptFooter: 'Terima kasih\n',
  date: '2026-07-05',
  time: '00:30:00',
  cashier: 'Sari',
  shift: 'Shift 2',
  items: [LINE],
  subtotal: 10_000,
  discountAmount: 0,
  grandTotal: 10_000,
  pointDiscount: 2000,
  payableAmount: 8000,
  profit: -1000,
  paymentMethod: 'CASH',
  cashTendered: 10_000,
  changeAmount: 2000,
  memberId: 'MBR-1',
  memberName: 'Budi',
  memberPhone: '0813',
  pointsRedeemed: 2000,
  memberPoints: 40,
  memberTotalPoints: 140,
  terminalId: 'K2',
  createdAt: '2026-07-04T17:30:00.000Z',
  klerked: false,
  klerkId: null,
  synced: false,
}

beforeEach(() => {
  // Half past midnight in the shop, the evening before in UTC.
  vi.useFakeTimers({ now: new Date('2026-07-04T17:30:00.000Z') })
})

// Puts the real clock back so that the frozen one does not leak into other tests.
afterEach(() => {
  vi.useRealTimers()
})

describe('TransactionModel', () => {
  test('keeps a stored sale as it is, with its keys in their fixed order', () => {
    const stored = new TransactionModel({ ...SALE, tax: 1000, cashierNik: '1001' }).toJSON()
    // Compared as text because toEqual ignores the order of keys. The tax and cashierNik passed in
    // are no fields of the model and must be gone.
    expect(JSON.stringify(stored)).toBe(JSON.stringify(SALE))
  })

  test('starts an empty sale on the local day', () => {
    const sale = new TransactionModel()
    // The last four digits are generated, so only their shape can be checked. The day in the id is
    // the local 5 July, not the 4 July of UTC.
    expect(sale.id).toMatch(/^TRX-K1-20260705-\d{4}$/)
    expect(sale.toJSON()).toEqual({
      id: sale.id,
      invoiceNumber: sale.id,
      storeId: '',
      date: '2026-07-05',
      time: '00:30:00',
      cashier: 'Kasir Utama',
      shift: 'Shift 1',
      items: [],
      subtotal: 0,
      discountAmount: 0,
      grandTotal: 0,
      pointDiscount: 0,
      payableAmount: 0,
      profit: 0,
      paymentMethod: 'CASH',
      cashTendered: 0,
      changeAmount: 0,
      memberId: null,
      memberName: null,
      memberPhone: null,
      pointsRedeemed: 0,
      memberPoints: 0,
      memberTotalPoints: 0,
      terminalId: 'K1',
      createdAt: '2026-07-04T17:30:00.000Z',
      klerked: false,
      klerkId: null,
      synced: false,
    })
    // Needs its own check, since toEqual takes a key set to undefined for a missing one.
    expect(Object.keys(sale.toJSON())).not.toContain('storeName')
    expect(sale.validate()).toEqual({ isValid: false, errors: ['Daftar item belanja tidak boleh kosong'] })
  })

  // The sale costs 8000 to pay, so 7999 in cash is one short. Lower-case 'cash' is caught too,
  // because the constructor upper-cases the method; QRIS may have a tender of 0.
  test.each([
    [{}, []],
    [{ id: 'INV-1' }, ['Format ID transaksi tidak valid (wajib diawali TRX)']],
    [{ paymentMethod: 'cash', cashTendered: 7999 }, ['Uang tunai yang diterima (tender) kurang dari total tagihan']],
    [{ paymentMethod: 'QRIS', cashTendered: 0 }, []],
  ])('a sale with %o has the errors %o', (fields, errors) => {
    expect(new TransactionModel({ ...SALE, ...fields }).validate()).toEqual({ isValid: errors.length === 0, errors })
  })

  test('comes back from its backend row', () => {
    const row = new TransactionModel(SALE).toDatabaseRow()
    // Names only fields that the row has a column for.
    expect(TransactionModel.fromDatabaseRow(row)).toMatchObject({
      id: SALE.id,
      storeId: SALE.storeId,
      items: [LINE],
      grandTotal: 10_000,
      cashTendered: 10_000,
      changeAmount: 2000,
      profit: -1000,
      terminalId: 'K2',
    })
    // An empty terminal falls back to K1, even though the id of this sale speaks of K2: the model
    // does not look there.
    expect(TransactionModel.fromDatabaseRow({ ...row, terminal_id: '' }).terminalId).toBe('K1')
  })
})

describe('normalizeTransactionRecord', () => {
  test('keeps a sale whole, also who sold and what the cloud has', () => {
    const sale = { ...SALE, cashierNik: '1001', totalCost: 9000, cloudSynced: true }
    // The store passed as second argument must not replace the one that the sale itself names.
    expect(normalizeTransactionRecord(sale, 'STR-OTHER')).toEqual(sale)
  })

  // Three spellings of one sale. In the last, the grand total is unreadable and becomes 10,000 -
  // 500 = 9500, and the missing change becomes 20,000 - 9500 = 10,500.
  test.each([
    [{ discount_amount: 500, grand_total: 9500, cash_tendered: 20_000, change_amount: 10_500 }],
    [{ discount: 500, total: 9500, cash_amount: 20_000, change: 10_500 }],
    [{ discount: '500', grand_total: 'x', tender: 20_000 }],
  ])('reads the amounts of %o', (amounts) => {
    expect(normalizeTransactionRecord({ items: [LINE], ...amounts })).toMatchObject({
      subtotal: 10_000,
      discountAmount: 500,
      grandTotal: 9500,
      payableAmount: 9500,
      cashTendered: 20_000,
      changeAmount: 10_500,
      profit: 500,
    })
  })

  // The record reckons 8000 - 9000 = -1000, the model 10,000 - 9000 = 1000.
  test('the record takes the point discount off the profit, the model does not', () => {
    const sale = { items: [LINE], pointDiscount: 2000 }
    expect(normalizeTransactionRecord(sale)).toMatchObject({ payableAmount: 8000, profit: -1000 })
    expect(new TransactionModel(sale)).toMatchObject({ payableAmount: 8000, profit: 1000 })
  })

  // A missing time counts as midnight. With a time stamp alone, the date is the local day of that
  // moment while the stamp stays as written; with nothing at all, both stay empty instead of
  // taking today.
  test.each([
    [{ date: '2026/7/5' }, '2026-07-05', '2026-07-05T00:00:00'],
    [{ date: '2026-07-05', time: '00:30:00' }, '2026-07-05', '2026-07-05T00:30:00'],
    [{ created_at: '2026-07-04T17:30:00Z' }, '2026-07-05', '2026-07-04T17:30:00Z'],
    [{}, '', ''],
  ])('%o was sold on %s', (fields, date, createdAt) => {
    expect(normalizeTransactionRecord(fields)).toMatchObject({ date, createdAt })
  })

  test('a sale known by its invoice number alone takes its id and terminal from it', () => {
    expect(normalizeTransactionRecord({ invoice_no: ' TRX-K2-1 ' })).toMatchObject({
      id: 'TRX-K2-1',
      invoiceNumber: 'TRX-K2-1',
      terminalId: 'K2',
    })
  })

  // An explicit null under klerkId wins over a value under klerk_id.
  test.each([
    [{ klerkId: null, klerk_id: 'KLR-1' }, null],
    [{ klerk_id: 7 }, '7'],
    [{}, undefined],
  ])('an open sale differs from one that says nothing about its closing: %o', (fields, klerkId) => {
    const record = normalizeTransactionRecord(fields)
    expect(record.klerkId).toBe(klerkId)
    // Reading the field gives undefined both for a missing key and for one set to undefined, so
    // the key itself is checked.
    expect('klerkId' in record).toBe(klerkId !== undefined)
  })

  // No entry is dropped, not even null, which becomes a line with a price of 0. A missing quantity
  // counts as 1, a negative one as 0, and the unknown tier D is left out.
  test('repairs lines', () => {
    const items = [{ product_id: 7, price: '500', tier: 'D' }, { price: 500, qty: -2 }, null]
    expect(normalizeTransactionRecord({ items }).items).toEqual([
      { id: '7', productId: '7', name: 'Barang', price: 500, costPrice: 0, qty: 1, subtotal: 500 },
      { id: '', productId: '', name: 'Barang', price: 500, costPrice: 0, qty: 0, subtotal: 0 },
      { id: '', productId: '', name: 'Barang', price: 0, costPrice: 0, qty: 1, subtotal: 0 },
    ])
  })
})

test('reads the due date of a sale on credit under either spelling', () => {
  const rows = [{ kasbonDueDate: '2026-09-01' }, { kasbon_due_date: '2026-09-01' }]
  expect(rows.map((row) => readSaleDetails(row).kasbonDueDate)).toEqual(['2026-09-01', '2026-09-01'])
})
