/*
 * These tests start a `POSStore` the way a page does: `initData` loads the mirrors from local
 * storage, then `initIndexedDB` merges the object store into the lists. Opening a second page on
 * the same database and storage plays a restart, so a test can compare what a save left behind
 * with what the next start makes of it. Most cases turn on the difference between a record that
 * the page has removed, which a save must delete, and one that the page never took up, which must
 * stay stored.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  normalizeAttendanceRecord,
  normalizeEmployeeRecord,
  normalizeKasbonRecord,
  normalizeProductRecord,
  normalizeTransactionRecord,
} from '../../domain/index.js'
import { readJson } from '../disk/key_value.js'
import { IndexedDbHelper } from '../disk/object_store.js'
import { POSStore } from './pos_state.js'

/**
 * The last character of the id tells the products apart, and the stock test uses it as a key.
 */
const product = (id: string, stock = 12) =>
  normalizeProductRecord({ id: `PRD-TOKO1-${id}`, stock, synced: true }, 'TOKO1')
const sale = (id: number) => normalizeTransactionRecord({ id: `TRX-${id}`, klerkId: 'KLR-1', synced: true }, 'TOKO1')
const clockIn = (id: number) => normalizeAttendanceRecord({ id: `ABS-${id}`, synced: true }, 'TOKO1')
const kasbon = (id: string, storeId: string) => normalizeKasbonRecord({ id, storeId })
/**
 * Ids count from 0, so 300 sales are TRX-0 to TRX-299 and `sale(300)` is a new one.
 */
const many = <Item>(count: number, make: (id: number) => Item) => Array.from({ length: count }, (_, id) => make(id))

let dbName = ''

/** A page that is opened on this device. */
async function openPage(): Promise<{ pos: POSStore; db: IndexedDbHelper }> {
  const db = new IndexedDbHelper(dbName)
  // `_getPosDB` looks this global up, so it has to be set before the merge asks for it.
  vi.stubGlobal('posDB', db)
  const pos = new POSStore()
  pos.initData()
  await pos.initIndexedDB()
  return { pos, db }
}

beforeEach(async () => {
  localStorage.clear()
  sessionStorage.clear()
  // Without a license the merge hides the products, so the tests start signed in to TOKO1.
  localStorage.setItem('drovi_pos_license', '{"storeId":"TOKO1"}')
  dbName = `pos_merge_${crypto.randomUUID()}`
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('keeps the whole history through restarts and saves', async () => {
  const first = await openPage()
  first.pos.transactions = many(1200, sale)
  first.pos.attendance = many(400, clockIn)
  first.pos.saveTransactions()
  first.pos.saveAttendance(false)
  // The saves above aren't awaited. The test counts on this read to end after them, before the
  // second page opens.
  await first.db.getAll('attendance')

  const { pos, db } = await openPage()
  expect(readJson('drovi_pos_transactions')).toHaveLength(120)
  expect([pos.transactions.length, pos.attendance.length]).toEqual([1200, 400])
  // The mirror gave this page 120 sales and the merge the other 1080. One removal must therefore
  // leave 1199, not cut the store down to the mirror.
  pos.transactions.pop()
  pos.saveTransactions()
  pos.saveAttendance(false)
  expect(await db.getAll('transactions')).toHaveLength(1199)
  expect(await db.getAll('attendance')).toHaveLength(400)
})

it('keeps what it could not read', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const first = await openPage()
  first.pos.transactions = many(300, sale)
  first.pos.saveTransactions()
  await first.db.getAll('transactions')

  // Kept so that the other stores can still be read while `transactions` fails.
  const getAll = IDBObjectStore.prototype.getAll
  vi.spyOn(IDBObjectStore.prototype, 'getAll').mockImplementation(function (this: IDBObjectStore, ...range) {
    if (this.name === 'transactions') throw new Error('rusak')
    return getAll.apply(this, range)
  })
  const { pos, db } = await openPage()
  vi.restoreAllMocks()
  expect(pos.transactions).toHaveLength(120)
  // The page drops its 120 mirrored sales for one new sale. As the failed merge adopted no
  // baseline, the save deletes nothing: 300 stored and 1 new make 301.
  pos.transactions = [sale(300)]
  pos.saveTransactions()
  expect(await db.getAll('transactions')).toHaveLength(301)
})

it('takes the stock from the object store, except what was sold meanwhile', async () => {
  const first = await openPage()
  first.pos.products = [product('1', 0), product('2'), product('3')]
  first.pos.saveProducts(false)
  await first.db.getAll('products')
  // Makes the mirror older than the object store, which holds 0, 12 and 12. Product 3 is missing
  // from it.
  localStorage.setItem('drovi_pos_products', JSON.stringify([product('1', 5), product('2', 9)]))

  const pos = new POSStore()
  pos.initData()
  const merging = pos.initIndexedDB()
  // Runs before the merge has read anything, but after it noted the loaded stocks. Product 2 goes
  // from 9 to 8, and that one sold piece comes off the stored 12.
  Object.assign(pos.products.at(-1) ?? {}, { stock: 8 })
  await merging
  const stocks = Object.fromEntries(pos.products.map(({ id, stock }) => [id.at(-1), stock]))
  expect(stocks).toEqual({ 1: 0, 2: 11, 3: 12 })
})

it('leaves an emptied catalogue empty', async () => {
  const first = await openPage()
  first.pos.products = [product('1')]
  first.pos.saveProducts()
  first.pos.products = []
  first.pos.saveProducts()
  await first.db.getAll('products')
  expect((await openPage()).pos.products).toEqual([])
})

it('fills an empty object store from the mirrors', async () => {
  localStorage.setItem('drovi_pos_products', JSON.stringify([product('1')]))
  const { pos, db } = await openPage()
  expect(pos.products).toHaveLength(1)
  expect(await db.getAll('products')).toEqual(pos.products)
  // The merge has put the mirrored product into the object store and adopted it as known, so an
  // empty list now deletes it there.
  pos.products = []
  pos.saveProducts()
  expect(await db.getAll('products')).toEqual([])
})

it('shows the debts of its own store only, and keeps those of others', async () => {
  const db = new IndexedDbHelper(dbName)
  await db.putMany('kasbon_records', [kasbon('KBN-1', 'TOKO1'), kasbon('KBN-2', 'TOKO2')])
  const { pos } = await openPage()
  expect(pos.kasbonRecords.map(({ id }) => id)).toEqual(['KBN-1'])
  // The merge remembers only the records of its own store, so emptying the list deletes KBN-1 and
  // can't reach KBN-2.
  pos.kasbonRecords = []
  pos.saveKasbonRecords()
  expect((await db.getAll('kasbon_records')).map(({ id }) => id)).toEqual(['KBN-2'])
})

it('signs out who was dismissed, when only the object store knows the employees', async () => {
  const db = new IndexedDbHelper(dbName)
  const dismissed = normalizeEmployeeRecord({ nik: '1001', isActive: false }, 'TOKO1')
  await db.put('employees', dismissed)
  // The remembered user still counts as active. The dismissal shows up once the merge has brought
  // in the employees.
  localStorage.setItem('drovi_pos_active_employee', JSON.stringify({ ...dismissed, isActive: true, status: 'ACTIVE' }))
  const { pos } = await openPage()
  expect([pos.employees, pos.currentUser]).toEqual([[dismissed], null])
})

it('hides the goods while no store is signed in', async () => {
  const first = await openPage()
  first.pos.products = [product('1')]
  first.pos.saveProducts()
  localStorage.removeItem('drovi_pos_license')
  const { pos, db } = await openPage()
  expect([pos.products, localStorage.getItem('drovi_pos_products')]).toEqual([[], null])
  // The list is empty because the goods are hidden, not removed. Their baseline wasn't adopted, so
  // this save must not delete the stored product.
  pos.saveProducts()
  expect(await db.getAll('products')).toHaveLength(1)
})

it('works on with the mirrors when the device could not be wiped', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  vi.stubGlobal('AppBootstrapService', { waitForCleanSlate: () => Promise.reject(new Error('terkunci')) })
  // This screen comes before the inventory table in the list of screens, so its error would stop
  // the table if errors weren't caught one by one.
  vi.stubGlobal(
    'renderPosCart',
    vi.fn(() => {
      throw new Error('belum siap')
    }),
  )
  const renderInventoryTable = vi.fn()
  vi.stubGlobal('renderInventoryTable', renderInventoryTable)
  const { pos } = await openPage()
  expect(pos._idbHydrated).toBe(true)
  expect(warn).toHaveBeenCalledWith(expect.stringMatching(/^\[POSStore\].*fallback to storage:$/), expect.any(Error))
  expect(renderInventoryTable).toHaveBeenCalledOnce()
})
