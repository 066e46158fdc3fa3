/*
 * Runs the combined saves of `IndexedDbHelper` in a browser and reads the stores back, to see that
 * a document, its stock and its movements are kept together or not at all. The sale tests run
 * twice, once with the database and once with `indexedDB` stubbed away, and expect the same
 * answers from both. Each test starts with a new helper in `idb`, and `stored` sums up three
 * stores so that one comparison shows what a save has left behind.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import {
  normalizeCashDropRecord,
  normalizeProductRecord,
  normalizeRepackRecord,
  normalizeReturnRecord,
  normalizeStockMutationRecord,
  normalizeTransactionRecord,
} from '../../../domain/index.js'
import { IndexedDbHelper } from '../object_store.js'
import type { SaleStockLine } from './sale_stock.js'

const product = (id: string, stock: number) => normalizeProductRecord({ id, name: `Barang ${id}`, stock })
const mutation = (id: string) => normalizeStockMutationRecord({ id, createdAt: '2026-07-05T03:00:00.000Z' })
const sale = normalizeTransactionRecord({ id: 'TRX-1', grandTotal: 5000, createdAt: '2026-07-05T03:00:00.000Z' })

const line = (productId: string, quantity: number, itemIndex = 0): SaleStockLine => ({
  productId,
  quantity,
  itemIndex,
  productName: productId,
  barcode: '',
  costPrice: 3500,
  sellPrice: 5000,
})

let idb: IndexedDbHelper

async function stored() {
  const [products, transactions, mutations] = await Promise.all([
    idb.getAll('products'),
    idb.getAll('transactions'),
    idb.getAll('mutations'),
  ])
  return { stocks: products.map(({ stock }) => stock), sales: transactions.length, mutations: mutations.length }
}

beforeEach(() => {
  // A random name gives each test a database of its own, so the counts in `stored` hold nothing
  // from an earlier test.
  idb = new IndexedDbHelper(`atomic_saves_${crypto.randomUUID()}`)
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  // Gives `indexedDB` back after a test that has stubbed it, or the next one would run without a
  // database too.
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

describe.each([
  ['the database', () => undefined],
  ['memory alone', () => vi.stubGlobal('indexedDB', undefined)],
])('a sale in %s', (_, prepare) => {
  // Runs after the outer `beforeEach`, so the stub is in place before `putMany`, the helper's
  // first call.
  beforeEach(async () => {
    prepare()
    await idb.putMany('products', [product('P1', 12), product('P2', 1)])
  })

  it('is saved once with its stock, however often it is sent', async () => {
    // Both lines take from P1: 7 + 5 = 12 uses up its stock exactly, which is still allowed, and
    // each line gets its own movement.
    const lines = [line('P1', 7), line('P1', 5, 1)]
    // Neither call waits for the other, so the second has to find the sale of the first and take
    // no stock again.
    const [first, second] = await Promise.all([
      idb.saveTransactionAndStock(sale, lines),
      idb.saveTransactionAndStock(sale, lines),
    ])
    expect(first).toMatchObject({ success: true, alreadySaved: false, updatedProducts: [{ id: 'P1', stock: 0 }] })
    expect(second).toMatchObject({ success: true, alreadySaved: true, updatedProducts: [], createdMutations: [] })
    expect(await stored()).toEqual({ stocks: [0, 1], sales: 1, mutations: 2 })

    // The same ID with a total of 4000 instead of 5000 is a different sale, so it is refused and
    // not taken for a repeat.
    const other = await idb.saveTransactionAndStock({ ...sale, grandTotal: 4000 }, lines)
    expect(other).toMatchObject({ error: 'ID transaksi TRX-1 sudah digunakan untuk data berbeda.' })
  })

  it('leaves nothing behind when one product is short', async () => {
    // P1 has enough, 12 for 1, but P2 has 1 where 2 are asked. P1 must keep its 12 as well.
    const result = await idb.saveTransactionAndStock(sale, [line('P1', 1), line('P2', 2, 1)])
    expect(result).toMatchObject({ error: 'Stok "Barang P2" tidak mencukupi (tersedia: 1, diminta: 2).' })
    expect(await stored()).toEqual({ stocks: [12, 1], sales: 0, mutations: 0 })
  })
})

it('undoes the whole sale when one record cannot be written', async () => {
  await idb.put('products', product('P1', 12))
  // IndexedDB can't clone a function, so this sale fails at the writing, after the stock was found
  // to suffice.
  const broken = Object.assign({ ...sale }, { print: () => undefined })
  expect(await idb.saveTransactionAndStock(broken, [line('P1', 1)])).toMatchObject({
    error: 'Gagal menyimpan transaksi, stok, dan mutasi ke database lokal.',
  })
  expect(await stored()).toEqual({ stocks: [12], sales: 0, mutations: 0 })
})

it('saves a document with its stock, or nothing of it', async () => {
  const record = normalizeReturnRecord({ id: 'RTR-1' })
  // The first movement and the product can be stored; this second movement can't be cloned, and it
  // has to take them down with it.
  const broken = Object.assign(mutation('MUT-2'), { print: () => undefined })
  expect(await idb.saveReturnAndProducts(record, [product('P1', 5)], [mutation('MUT-1'), broken])).toBe(false)
  expect(await idb.saveReturnAndProducts({ ...record, id: '' }, [product('P1', 5)])).toBe(false)
  expect(await stored()).toEqual({ stocks: [], sales: 0, mutations: 0 })
  expect(await idb.saveReturnAndProducts(record, [product('P1', 5)], [mutation('MUT-1')])).toBe(true)
  expect(await stored()).toEqual({ stocks: [5], sales: 0, mutations: 1 })
  expect(await idb.getAll('returns')).toEqual([record])
})

it('saves a repack once', async () => {
  const log = normalizeRepackRecord({ id: 'RPK-1' })
  expect(await idb.saveRepackAndStock(log, [product('P1', 5)], [mutation('MUT-1')])).toEqual({
    success: true,
    alreadySaved: false,
  })
  // The same log with another stock and movement: 9 and MUT-2 are dropped, so 5 and one movement
  // remain.
  expect(await idb.saveRepackAndStock(log, [product('P1', 9)], [mutation('MUT-2')])).toEqual({
    success: true,
    alreadySaved: true,
  })
  expect(await stored()).toEqual({ stocks: [5], sales: 0, mutations: 1 })
})

it('keeps no document without a database', async () => {
  // Unlike a sale, a cash drop isn't kept in memory alone: the answer is false and the list stays
  // empty.
  vi.stubGlobal('indexedDB', undefined)
  expect(await idb.saveCashDrop(normalizeCashDropRecord({ id: 'DROP-1' }))).toBe(false)
  expect(await idb.getAll('cashdrops')).toEqual([])
})
