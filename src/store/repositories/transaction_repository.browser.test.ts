/*
 * Sells through the transaction repository on a real object store and compares three places
 * afterwards: the lists in pos, the stored records and the queue for the backend. A sale, its
 * stock, its mutations, its debt and the member's points must be saved together or not at all.
 * Other tests let sales, stock documents and pulls overlap, to show that none of them overwrites
 * another's change. The shop is set up anew before each test, with 1 of Gula B and 12 of Kopi A.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  failNextWrite,
  gula,
  kopi,
  member,
  STORE_ID,
  stored,
  testShop,
  withPowerCut,
} from '../../../test/support/shop.js'
import { normalizeKasbonRecord, TransactionModel } from '../../domain/index.js'
import { readMirror } from '../disk/page_lists.js'
import { pos } from '../state/pos.js'
import { saveStockDocument } from '../stock/stock_document.js'
import { transactionRepository as repository } from './transaction_repository.js'

/**
 * Each pair becomes a line of its own, also when a product comes twice. The changes are spread
 * last, so they can replace any field, the date included.
 */
const sale = (id: string, quantities: [productId: string, qty: number][], changes = {}) => ({
  id,
  storeId: STORE_ID,
  createdAt: '2026-07-05T03:00:00.000Z',
  date: '2026-07-05',
  time: '10:00',
  items: quantities.map(([productId, qty]) => ({ productId, name: productId, price: 5000, qty })),
  ...changes,
})

const details = { cashierNik: '1001', tax: 1100, taxMode: 'EXCLUSIVE', kasbonDp: 2000, kasbonNote: 'Jumat' }
/**
 * The points go into both the member and the id of the debt, so two calls make the same sale TRX-1
 * with different records, and a test can tell which of them was kept.
 */
const sellOnCredit = (points = 5) =>
  repository.processTransaction(sale('TRX-1', [[kopi.id, 2]], { paymentMethod: 'KASBON', ...details }), {
    records: {
      members: [{ ...member, points }],
      kasbonRecords: [normalizeKasbonRecord({ id: `KSB-${points}`, trxId: 'TRX-1' }, STORE_ID)],
    },
  })

/**
 * One mock serves all the tests, so its calls have to be cleared after each of them.
 */
const enqueue = vi.fn(async () => undefined)

beforeEach(async () => {
  await testShop({ products: [gula, kopi], members: [member] })
  vi.stubGlobal('syncRepository', { enqueue })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  enqueue.mockClear()
})

it('saves a sale, shows it and queues it', async () => {
  // Two lines of one product draw on the same stock: 12 - 7 - 5 leaves 0, which is still allowed,
  // and each line gets its own mutation.
  const input = sale('TRX-1', [
    [kopi.id, 7],
    [kopi.id, 5],
  ])
  const result = await repository.processTransaction(input)
  expect(result).toMatchObject({ success: true, alreadySaved: false, transaction: { id: 'TRX-1' } })
  expect(pos).toMatchObject({
    products: [{ stock: 1 }, { name: 'Kopi A', stock: 0 }],
    transactions: [{ id: 'TRX-1', synced: false }],
    mutations: [{ qty: -7 }, { qty: -5 }],
    _productsDirty: false,
  })
  for (const list of ['products', 'transactions', 'mutations'] as const) {
    // The mirror may be written a little after the sale is answered, so it is polled rather than
    // read once.
    await expect.poll(() => readMirror(list)).toEqual(pos[list])
  }
  expect(enqueue).toHaveBeenCalledExactlyOnceWith('TRANSACTION', expect.objectContaining({ id: 'TRX-1' }))
})

it('keeps the details, the debt and the points of a sale through a power cut', async () => {
  await withPowerCut(async () => {
    await sellOnCredit()
    // The members are still marked as changed when the power goes, so the points found afterwards
    // must have been stored with the sale itself.
    expect(pos._membersDirty).toBe(true)
  })
  expect(pos).toMatchObject({ transactions: [details], kasbonRecords: [{ trxId: 'TRX-1' }] })
  expect(await stored('members')).toMatchObject([{ points: 5 }])
})

it('keeps the details of a sale that is saved again as a model', async () => {
  await sellOnCredit()
  // The DAO reads the stored details by id and lays them over the model's record. The new cashier
  // comes from the model, while fields such as cashierNik and kasbonDp survive from the store.
  await repository.transactionDao.save(new TransactionModel({ ...pos.transactions[0], cashier: 'Dewi' }))
  const sales = [{ ...details, cashier: 'Dewi' }]
  expect([pos.transactions, await stored('transactions')]).toMatchObject([sales, sales])
})

it('stores no sale without its debt', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  // Only the write of the debt fails, yet the sale, the points and the stock must all stay as they
  // were, in the page as well as in the store.
  failNextWrite('kasbonRecords')
  const error = 'Gagal menyimpan transaksi, stok, dan mutasi ke database lokal.'
  expect(await sellOnCredit()).toEqual({ success: false, error })
  expect(pos).toMatchObject({ transactions: [], members: [member], products: [gula, kopi] })
  expect(await stored('transactions')).toEqual([])
})

// In the first case Kopi A has enough stock and Gula B hasn't, so the line that could be sold must
// not be taken off either.
it.each([
  [
    'short stock',
    sale('TRX-1', [
      [kopi.id, 1],
      [gula.id, 2],
    ]),
    'Stok "Gula B" tidak mencukupi (tersedia: 1, diminta: 2).',
  ],
  ['an id of another kind', sale('INV-1', [[kopi.id, 1]]), 'Format ID transaksi tidak valid (wajib diawali TRX)'],
])('changes nothing after %s', async (_, input, error) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  expect(await repository.processTransaction(input)).toEqual({ success: false, error })
  expect([pos.products, pos.transactions, pos.mutations]).toEqual([[gula, kopi], [], []])
  expect([await stored('transactions'), await stored('mutations')]).toEqual([[], []])
})

it('takes a sale once, also when it is sent twice', async () => {
  // Both calls carry the id TRX-1 and start before either has ended. The second is answered as
  // already saved, and its 10 points and its own debt are dropped: stock falls once, from 12 to
  // 10, and one sale is queued.
  const results = await Promise.all([sellOnCredit(5), sellOnCredit(10)])
  expect(results).toMatchObject([{ alreadySaved: false }, { alreadySaved: true }])
  expect(pos).toMatchObject({ products: [gula, { stock: 10 }], members: [{ points: 5 }] })
  const lists = [pos.transactions, pos.mutations, pos.kasbonRecords, enqueue.mock.calls]
  expect(lists.map(({ length }) => length)).toEqual([1, 1, 1, 1])
})

it('answers success for a stored sale whatever happens to it afterwards', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  // The queue rejects and the screen's store throws, but by then the sale is stored, so neither
  // may turn the answer into a failure.
  enqueue.mockRejectedValueOnce(new Error('Antrean rusak'))
  vi.stubGlobal('inventoryStore', { setProducts: () => expect.fail('Layar rusak') })
  expect(await repository.processTransaction(sale('TRX-1', [[kopi.id, 2]]))).toMatchObject({ success: true })
})

it('loses no stock when documents and sales are saved at the same time', async () => {
  const receive = (qty: number) => saveStockDocument(() => ({ requests: [{ type: 'IN', productId: kopi.id, qty }] }))
  // All four start from a stock of 12 and overlap. Only if each one counts on from the result of
  // the one before does it come to 12 - 2 + 10 - 3 + 20 = 37.
  await Promise.all([
    repository.processTransaction(sale('TRX-1', [[kopi.id, 2]])),
    receive(10),
    repository.processTransaction(sale('TRX-2', [[kopi.id, 3]])),
    receive(20),
  ])
  expect([pos.products[1], (await stored('products'))[1]]).toMatchObject([{ stock: 37 }, { stock: 37 }])
})

it.each(['before', 'while'])('keeps what a pull has changed %s the sale is stored', async (moment) => {
  let pulled: Promise<unknown> | undefined
  const pull = () => {
    // Replaces every product by a new object, so a sale that held on to the old ones would lose
    // the price and the extra piece.
    pos.products = pos.products.map((product) => ({ ...product, price: 6000, stock: product.stock + 1 }))
    pulled = pos.saveProducts(false)
  }
  // Bound before the spy is set, or the mock would call itself.
  const save = repository.transactionDao.saveWithStock.bind(repository.transactionDao)
  vi.spyOn(repository.transactionDao, 'saveWithStock').mockImplementation((...args) => {
    const result = save(...args)
    // The save has been started here but not awaited, so the pull changes the products while the
    // sale is on its way to the store.
    if (moment === 'while') pull()
    return result
  })
  const selling = repository.processTransaction(sale('TRX-1', [[kopi.id, 2]]))
  if (moment === 'before') pull()
  await selling
  // The pull saves the products too, and the store can only be compared once that has ended.
  await pulled
  const expected = [
    { price: 6000, stock: 2 },
    { price: 6000, stock: 11 },
  ]
  expect(pos.products).toMatchObject(expected)
  expect(await stored('products')).toMatchObject(expected)
})

it('gives the sales of the local day', async () => {
  // At UTC+7 it is 01:00 on 5 July. Only Date is faked, so real timers keep running for the
  // asynchronous work of the store.
  vi.useFakeTimers({ now: new Date('2026-07-04T18:00:00.000Z'), toFake: ['Date'] })
  const early = { date: '2026-07-05', createdAt: '2026-07-04T17:30:00.000Z' }
  const evening = { date: '2026-07-04', createdAt: '2026-07-04T12:00:00.000Z' }
  await repository.processTransaction(sale('TRX-1', [[kopi.id, 1]], early))
  // A model is accepted as well as a plain object.
  await repository.processTransaction(new TransactionModel(sale('TRX-2', [[kopi.id, 1]], evening)))
  expect(await repository.getDailyTransactions()).toMatchObject([{ id: 'TRX-1' }])
  // A whole timestamp may be given for the day, and it picks the sales of 4 July.
  expect(await repository.getDailyTransactions('2026-07-04T12:00:00.000Z')).toMatchObject([{ id: 'TRX-2' }])
})
