/*
 * Follows goods receipts through their two readers: the normalizer that turns loose rows into
 * plain records, and the model that fills in a new receipt and checks it. Both accept several
 * names for a field and let given totals win over the sums of the lines. The clock is fixed for
 * every test, because dates, times and generated ids depend on it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { LpbModel } from './goods_receipt_model.js'
import { normalizeLpbRecord } from './goods_receipt_record.js'

beforeEach(() => {
  vi.useFakeTimers()
  // At UTC+7 this is already 5 July, but in UTC it is still 4 July at 19:30, so a date taken from
  // the UTC text would fail below.
  vi.setSystemTime('2026-07-05T02:30:00+07:00')
})
afterEach(() => vi.useRealTimers())

describe('normalizeLpbRecord', () => {
  test('reads a backend row', () => {
    // The second line keeps its subtotal of 0, yet the total counts it as 2 × 500, which gives
    // 10,000 + 1,000 = 11,000. The bare 7 among the items is no record and is dropped.
    const row = {
      id: 'INV-1',
      store_id: 'str-7k2q',
      date: '2026-07-04',
      time: '09:10:00',
      supplier: ' PT Sumber ',
      invoice_no: 'F-77',
      payment_type: 'kredit',
      notes: '[DIBATALKAN] salah kirim',
      items: '[{"id":"P1","quantity":4,"hpp":2500,"price":null},{"product_id":"P2","qty":2,"cost":500,"subtotal":0},7]',
      created_at: '2026-07-04T02:10:00.000Z',
      cloud_synced: true,
    }
    const record = normalizeLpbRecord(row, 'STR-OTHER')
    expect(record).toEqual({
      id: 'INV-1',
      storeId: 'STR-7K2Q',
      date: '2026-07-04',
      time: '09:10:00',
      supplierName: 'PT Sumber',
      invoiceNo: 'F-77',
      paymentType: 'KREDIT',
      note: '[DIBATALKAN] salah kirim',
      operator: 'Operator Gudang',
      items: [
        {
          id: 'P1',
          productId: 'P1',
          barcode: '',
          name: 'Produk',
          unit: 'pcs',
          qty: 4,
          costPrice: 2500,
          subtotal: 10_000,
          price: 0,
        },
        { productId: 'P2', barcode: '', name: 'Produk', unit: 'pcs', qty: 2, costPrice: 500, subtotal: 0 },
      ],
      totalItems: 2,
      totalQty: 6,
      totalValue: 11_000,
      createdAt: '2026-07-04T02:10:00.000Z',
      synced: false,
      cloudSynced: true,
    })
    // A record that is read again must stay as it is, so stored records can pass through the
    // normalizer repeatedly.
    expect(normalizeLpbRecord(record)).toEqual(record)
  })

  test('lets given totals win', () => {
    // The line alone would give 1, 1 and 100. The count 3.9 is cut to 3, the negative quantity
    // becomes 0 and the text is read as a number.
    const totals = { total_items: 3.9, total_qty: -1, total_cost: '12500' }
    expect(normalizeLpbRecord({ ...totals, items: [{ qty: 1, cost: 100 }] })).toMatchObject({
      totalItems: 3,
      totalQty: 0,
      totalValue: 12_500,
    })
  })

  // An invoice number stands in for a missing id; without either, the id is built from store,
  // terminal and date.
  test.each([
    [{ invoice_no: 'F-77' }, /^F-77$/],
    [{ terminal: 'K2' }, /^INV-STR-7K2Q-K2-20260705-[0-9A-F]{8}$/],
  ])('gives %o the id %s', (row, id) => {
    const record = normalizeLpbRecord(row, 'str-7k2q')
    expect(record.id).toMatch(id)
    expect(record.invoiceNo).toBe(record.id)
  })
})

describe('LpbModel', () => {
  test('starts as an empty receipt of today', () => {
    const model = new LpbModel()
    expect(model).toMatchObject({
      id: expect.stringMatching(/^INV-20260705-\d{3}$/),
      date: '2026-07-05',
      time: '02:30:00',
      supplierName: 'Supplier Umum',
      invoiceNo: model.id,
      paymentType: 'TUNAI',
      receivedAt: '2026-07-04T19:30:00.000Z',
    })
    expect(model.validate()).toEqual({ isValid: false, errors: ['Daftar barang masuk tidak boleh kosong'] })
  })

  // The quantity 0 is raised to 1 before the subtotal is worked out, hence 1 × 1000. The total
  // adds 2 × 500 for the line whose subtotal is 0.
  test('counts a line as at least one piece', () => {
    const model = new LpbModel({
      items: [
        { quantity: 0, hpp: 1000 },
        { qty: 2, costPrice: 500, subtotal: 0 },
      ],
    })
    expect(model.items).toMatchObject([
      { name: 'Barang', qty: 1, subtotal: 1000 },
      { qty: 2, subtotal: 0 },
    ])
    expect(model).toMatchObject({ totalItems: 2, totalQty: 3, totalAmount: 2000 })
    expect(model.validate().isValid).toBe(true)
  })

  test('names everything that is wrong', () => {
    const model = new LpbModel({ invoiceNo: 'F-77', supplierName: ' ', items: [{ name: 'Kopi' }, {}] })
    // The constructor would repair a quantity of 0 and an empty name, so both are set on the
    // finished lines.
    Object.assign(model.items[0] ?? {}, { qty: 0 })
    Object.assign(model.items[1] ?? {}, { name: '' })
    expect(model.validate().errors).toEqual([
      'Format ID faktur penerimaan tidak valid (wajib diawali INV)',
      'Nama supplier wajib diisi',
      'Item "Kopi" kuantiti harus lebih dari 0',
      'Item ke-2 tidak memiliki identitas produk',
    ])
  })

  test('survives the way to the backend and back', () => {
    const model = new LpbModel({ id: 'INV-1', storeId: 'STR-7K2Q', paymentType: 'kredit', items: [{ id: 5, qty: 2 }] })
    const row = model.toDatabaseRow()
    expect(row).toMatchObject({ store_id: 'STR-7K2Q', payment_type: 'KREDIT', note: null, total_qty: 2 })
    // The empty note travels as null and must come back as an empty text for the two models to be
    // equal.
    expect(LpbModel.fromDatabaseRow(row)).toEqual(model)
    expect(LpbModel.fromJSON(model.toJSON())).toEqual(model)
  })
})
