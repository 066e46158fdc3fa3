import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { normalizeProductRecord, TransactionModel } from '../../domain/index.js'
import { readJson } from '../disk/key_value.js'
import { IndexedDbHelper } from '../disk/object_store.js'
import { POSStore } from '../state/pos_state.js'
import { saveStockDocument } from '../stock/stock_document.js'
import { ProductDao } from './product_dao.js'
import { TransactionDao } from './transaction_dao.js'
import { TransactionRepository } from './transaction_repository.js'

const KOPI = normalizeProductRecord({ id: 'PRD-TOKO1-1', storeId: 'TOKO1', name: 'Kopi A', costPrice: 3500, stock: 12 })
const GULA = normalizeProductRecord({ id: 'PRD-TOKO1-2', storeId: 'TOKO1', name: 'Gula B', price: 15_000, stock: 1 })

const sale = (id: string, quantities: [productId: string, qty: number][], changes = {}) => ({
  id,
  storeId: 'TOKO1',
  createdAt: '2026-07-05T03:00:00.000Z',
  date: '2026-07-05',
  time: '10:00',
  items: quantities.map(([productId, qty]) => ({ productId, name: productId, price: 5000, qty })),
  ...changes,
})

const enqueue = vi.fn(async () => undefined)

let dbName = ''
let idb: IndexedDbHelper
let pos: POSStore
let repository: TransactionRepository

/** A page of the till, with the stored products in its lists. */
async function openTab() {
  const tabDb = new IndexedDbHelper(dbName)
  await tabDb.init()
  const state = new POSStore()
  state.settings = { storeId: 'TOKO1' }
  state.products = await tabDb.getAll('products')
  tabDb.remember('products', state.products)
  state._getPosDB = () => tabDb
  state._idbHydrated = true
  return { tabDb, state }
}

beforeEach(async () => {
  localStorage.clear()
  dbName = `transaction_repository_${crypto.randomUUID()}`
  await new IndexedDbHelper(dbName).setAll('products', [KOPI, GULA])
  const tab = await openTab()
  idb = tab.tabDb
  pos = tab.state
  vi.stubGlobal('pos', pos)
  repository = new TransactionRepository(new TransactionDao(idb), new ProductDao(idb), { enqueue })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  enqueue.mockClear()
})

it('saves a sale, shows it and queues it', async () => {
  const input = sale('TRX-1', [
    [KOPI.id, 7],
    [KOPI.id, 5],
  ])
  const result = await repository.processTransaction(input)
  expect(result).toMatchObject({ success: true, alreadySaved: false, transaction: { id: 'TRX-1' } })
  expect(pos.products).toMatchObject([{ name: 'Kopi A', stock: 0 }, { stock: 1 }])
  expect(pos.transactions).toMatchObject([{ id: 'TRX-1', synced: false }])
  expect(pos.mutations).toMatchObject([{ qty: -7 }, { qty: -5 }])
  expect(readJson('drovi_pos_products')).toEqual(pos.products)
  expect(readJson('drovi_pos_transactions')).toEqual(pos.transactions)
  expect(readJson('drovi_pos_mutations')).toEqual(pos.mutations)
  expect(enqueue).toHaveBeenCalledExactlyOnceWith('TRANSACTION', expect.objectContaining({ id: 'TRX-1' }))
})

it.each([
  [
    'short stock',
    sale('TRX-1', [
      [KOPI.id, 1],
      [GULA.id, 2],
    ]),
    'Stok "Gula B" tidak mencukupi (tersedia: 1, diminta: 2).',
  ],
  ['an id of another kind', sale('INV-1', [[KOPI.id, 1]]), 'Format ID transaksi tidak valid (wajib diawali TRX)'],
])('changes nothing after %s', async (_, input, error) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  expect(await repository.processTransaction(input)).toEqual({ success: false, error })
  expect([pos.products, pos.transactions, pos.mutations]).toEqual([[KOPI, GULA], [], []])
  expect([await idb.getAll('transactions'), await idb.getAll('mutations')]).toEqual([[], []])
})

it('takes a sale once, also when it is sent twice', async () => {
  const input = sale('TRX-1', [[KOPI.id, 2]])
  const results = await Promise.all([repository.processTransaction(input), repository.processTransaction(input)])
  expect(results).toMatchObject([{ alreadySaved: false }, { alreadySaved: true }])
  expect(pos.products[0]?.stock).toBe(10)
  expect([pos.transactions.length, pos.mutations.length, enqueue.mock.calls.length]).toEqual([1, 1, 1])
})

it('answers success for a stored sale whatever happens to it afterwards', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  enqueue.mockRejectedValueOnce(new Error('Antrean rusak'))
  vi.stubGlobal('inventoryStore', { setProducts: () => expect.fail('Layar rusak') })
  expect(await repository.processTransaction(sale('TRX-1', [[KOPI.id, 2]]))).toMatchObject({ success: true })
  expect(log).toHaveBeenCalledTimes(2)
})

it('loses no stock when a document and sales are saved at the same time', async () => {
  const receive = (qty: number) =>
    saveStockDocument(pos, [{ type: 'IN_SUPPLIER', productId: KOPI.id, qty }], {}, (products, mutations) =>
      idb.saveStockAndMutations(products, mutations),
    )
  await Promise.all([
    repository.processTransaction(sale('TRX-1', [[KOPI.id, 2]])),
    receive(10),
    repository.processTransaction(sale('TRX-2', [[KOPI.id, 3]])),
    receive(20),
  ])
  expect(pos.products[0]?.stock).toBe(37)
  expect(await idb.get('products', KOPI.id)).toMatchObject({ stock: 37 })
})

it.each(['before', 'while'])('keeps what a pull has changed %s the sale is stored', async (moment) => {
  const pull = () => {
    pos.products = pos.products.map((product) => ({ ...product, price: 6000, stock: product.stock + 1 }))
    pos.saveProducts(false)
  }
  const save = idb.saveTransactionAndStock.bind(idb)
  vi.spyOn(idb, 'saveTransactionAndStock').mockImplementation(async (record, lines) => {
    const result = await save(record, lines)
    if (moment === 'while') pull()
    return result
  })
  const selling = repository.processTransaction(sale('TRX-1', [[KOPI.id, 2]]))
  if (moment === 'before') pull()
  await selling
  const expected = [
    { price: 6000, stock: 11 },
    { price: 6000, stock: 2 },
  ]
  expect(pos.products).toMatchObject(expected)
  expect(await idb.getAll('products')).toMatchObject(expected)
})

it('survives the older lists of another tab', async () => {
  const { tabDb, state: older } = await openTab()
  await repository.processTransaction(sale('TRX-1', [[KOPI.id, 2]]))
  for (const product of older.products) product.price = 6000
  older.saveProducts()
  older.saveTransactions()
  older.saveMutations()
  expect(await tabDb.getAll('products')).toMatchObject([
    { price: 6000, stock: 10 },
    { price: 6000, stock: 1 },
  ])
  expect([await idb.getAll('transactions'), await idb.getAll('mutations')]).toMatchObject([
    { length: 1 },
    { length: 1 },
  ])
})

it('writes a long mirror once, after several sales', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  localStorage.setItem('drovi_pos_mutations', JSON.stringify(['x'.repeat(60_000)]))
  await repository.processTransaction(sale('TRX-1', [[KOPI.id, 1]]))
  await repository.processTransaction(sale('TRX-2', [[KOPI.id, 1]]))
  expect(vi.getTimerCount()).toBe(1)
  vi.runAllTimers()
  expect(readJson('drovi_pos_mutations')).toEqual(pos.mutations)
})

it('gives the sales of the local day', async () => {
  vi.useFakeTimers({ now: new Date('2026-07-04T18:00:00.000Z'), toFake: ['Date'] })
  const early = { date: '2026-07-05', createdAt: '2026-07-04T17:30:00.000Z' }
  const evening = { date: '2026-07-04', createdAt: '2026-07-04T12:00:00.000Z' }
  await repository.processTransaction(sale('TRX-1', [[KOPI.id, 1]], early))
  await repository.processTransaction(new TransactionModel(sale('TRX-2', [[KOPI.id, 1]], evening)))
  expect(await repository.getDailyTransactions()).toMatchObject([{ id: 'TRX-1' }])
  expect(await repository.getDailyTransactions('2026-07-04T12:00:00.000Z')).toMatchObject([{ id: 'TRX-2' }])
})
