/*
 * These tests run the whole start in a browser with a real object store and check what the lists
 * of `pos` hold afterwards. `testShop` sets up the object store and the mirrors in localStorage,
 * `reloadShop` starts the page again, and `stored` reads the object store itself, so a test can
 * tell the page, the mirrors and the object store apart. Most cases make the two storages disagree
 * and then check which one wins, and whether a later save keeps the records that the page doesn't
 * show.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { cashier, gula, kopi, mie, reloadShop, stored, testShop } from '../../../../test/support/shop.js'
import { normalizeKasbonRecord, STORAGE_KEYS } from '../../../domain/index.js'
import { readJson } from '../../disk/key_value.js'
import { indexedDbHelper } from '../../disk/object_store.js'
import { pos } from '../pos.js'

const sales = (count: number) =>
  Array.from({ length: count }, (_, id) => ({ id: `TRX-${id}`, klerkId: 'KLR-1', synced: true }))

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('keeps the whole history through restarts and saves', async () => {
  const attendance = Array.from({ length: 400 }, (_, id) => ({ id: `ABS-${id}`, synced: true }))
  await testShop({ transactions: sales(1200), attendance })
  expect([pos.transactions.length, pos.attendance.length]).toEqual([1200, 400])
  pos.transactions.pop()
  await Promise.all([pos.saveTransactions(), pos.saveAttendance(false)])
  // The mirror has room for 120 sales only, so the 1199 after the restart can't come from it: the
  // object store has kept the rest, and has dropped the popped one.
  expect(readJson(STORAGE_KEYS.TRANSACTIONS)).toHaveLength(120)
  await reloadShop()
  expect([pos.transactions.length, pos.attendance.length]).toEqual([1199, 400])
})

it('keeps what it could not read, and says that the history is incomplete', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  await testShop({ transactions: sales(300) })
  // Taken before the spy is set, or the replacement would call itself. It is a `function` because
  // it needs the store as `this`.
  const getAll = IDBObjectStore.prototype.getAll
  vi.spyOn(IDBObjectStore.prototype, 'getAll').mockImplementation(function (this: IDBObjectStore, ...range) {
    if (this.name === 'transactions') throw new Error('rusak')
    return getAll.apply(this, range)
  })
  await reloadShop()
  // `stored` has to read the transactions below, which the spy would still refuse.
  vi.restoreAllMocks()
  expect([pos.transactions.length, pos.loaded.isComplete]).toEqual([120, false])
  // The page knows 120 of the 300 sales. Emptying its list must delete none while the history is
  // incomplete.
  pos.transactions = []
  await pos.saveTransactions()
  expect(await stored('transactions')).toHaveLength(300)
})

it('takes the stock from the object store, less what was sold meanwhile', async () => {
  await testShop({ products: [{ ...gula, stock: 0 }, kopi, mie] })
  localStorage.setItem(STORAGE_KEYS.PRODUCTS, JSON.stringify([gula, { ...kopi, stock: 9 }]))
  pos.start()
  // Nothing is awaited since the start, so the page has only the two mirrored products and the
  // last is kopi. Its stock goes from 9 to 8, one sold, and the merge takes that one off the 12 in
  // the object store: 11.
  Object.assign(pos.products.at(-1) ?? {}, { stock: 8 })
  await pos.loaded.all
  const stocks = Object.fromEntries(pos.products.map(({ id, stock }) => [id, stock]))
  expect(stocks).toEqual({ [gula.id]: 0, [kopi.id]: 11, [mie.id]: 100 })
})

it('leaves an emptied catalogue empty', async () => {
  await testShop()
  pos.products = []
  await pos.saveProducts()
  await reloadShop()
  expect(pos.products).toEqual([])
})

it('fills an empty object store from the mirrors', async () => {
  await testShop({ products: [], storage: { [STORAGE_KEYS.PRODUCTS]: [kopi] } })
  expect([pos.products, await stored('products')]).toEqual([[kopi], [kopi]])
  // Once the mirrors have filled the object store, an empty list is a real removal and must reach
  // it.
  pos.products = []
  await pos.saveProducts()
  expect(await stored('products')).toEqual([])
})

it('shows the debts of its own store only, and keeps those of others', async () => {
  await testShop({ kasbonRecords: [{ id: 'KBN-1' }, normalizeKasbonRecord({ id: 'KBN-2' }, 'STR-LAIN')] })
  expect(pos.kasbonRecords).toMatchObject([{ id: 'KBN-1' }])
  // The save removes KBN-1, which the page had shown, but not KBN-2, which it never showed.
  pos.kasbonRecords = []
  await pos.saveKasbonRecords()
  expect(await stored('kasbonRecords')).toMatchObject([{ id: 'KBN-2' }])
})

it('signs out who was dismissed, when only the object store knows the employees', async () => {
  const dismissed = { ...cashier, isActive: false, status: 'INACTIVE' } as const
  await testShop({ employees: [dismissed], storage: { [STORAGE_KEYS.EMPLOYEES]: null } })
  expect([pos.employees, pos.currentUser]).toEqual([[dismissed], null])
})

it('hides the goods while no store is signed in', async () => {
  await testShop({ storage: { [STORAGE_KEYS.LICENSE]: null } })
  expect([pos.products, localStorage.getItem(STORAGE_KEYS.PRODUCTS)]).toEqual([[], null])
  // The page's list is empty only because the products are hidden, so saving it must not delete
  // the three in the object store.
  await pos.saveProducts()
  expect(await stored('products')).toHaveLength(3)
})

it('works on with the mirrors when the device could not be wiped', async () => {
  await testShop()
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const renderInventoryTable = vi.fn()
  vi.stubGlobal('AppBootstrapService', { waitForCleanSlate: () => Promise.reject(new Error('terkunci')) })
  vi.stubGlobal('renderInventoryTable', renderInventoryTable)
  // The start has to open the database again, and the rejected wait comes before that. The stages
  // still end, with the three products of the mirrors, but the history counts as incomplete.
  indexedDbHelper.close()
  await pos.initIndexedDB()
  expect([pos.products.length, pos.loaded.has('all'), pos.loaded.isComplete]).toEqual([3, true, false])
  expect(warn).toHaveBeenCalledWith(expect.stringMatching(/^\[POSStore\].*fallback to storage:$/), expect.any(Error))
  expect(renderInventoryTable).toHaveBeenCalledOnce()
})
