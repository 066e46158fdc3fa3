/*
 * These tests call the save methods of a `POSStore` that has loaded nothing, on empty storage and
 * a database of its own. They compare three places after a save: the fields of the page, the
 * mirrors and flags in local storage, and in the last test the object store. Several expectations
 * follow a save that isn't awaited, so they also fix what has to be done by the time the call
 * returns.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { normalizeEmployeeRecord, normalizeProductRecord, normalizeTransactionRecord } from '../../domain/index.js'
import { readJson } from '../disk/key_value.js'
import { IndexedDbHelper } from '../disk/object_store.js'
import { POSStore } from './pos_state.js'

/**
 * Synced by default, because a single unsynced product is enough to make `saveProducts` set the
 * dirty flag.
 */
const product = (id: string, changes = {}) => normalizeProductRecord({ id, synced: true, ...changes })

let db: IndexedDbHelper
let pos: POSStore

beforeEach(async () => {
  localStorage.clear()
  sessionStorage.clear()
  db = new IndexedDbHelper(`pos_state_${crypto.randomUUID()}`)
  await db.init()
  vi.stubGlobal('posDB', db)
  pos = new POSStore()
})
afterEach(() => vi.unstubAllGlobals())

// The columns are the argument, the flag on the page before the save, the flag after it, and the
// stored flag after it.
it.each([
  ['a local change', true, false, true, 'true'],
  ['pulled records', false, false, false, null],
  ['pulled records beside a local change', false, true, true, 'true'],
])('marks %s', (_, markDirty, alreadyDirty, dirty, stored) => {
  // Set in advance, so the second row proves that saving pulled records removes a stale flag, and
  // the third that a local change keeps it.
  localStorage.setItem('drovi_pos_members_dirty', 'true')
  pos._membersDirty = alreadyDirty
  pos.saveMembers(markDirty)
  expect([pos._membersDirty, localStorage.getItem('drovi_pos_members_dirty')]).toEqual([dirty, stored])
})

it('marks products as changed while one of them is unsynced', () => {
  pos.products = [product('P1'), product('P2', { synced: false })]
  pos.saveProducts(false)
  expect([pos._productsDirty, localStorage.getItem('drovi_pos_products_dirty')]).toEqual([true, 'true'])
})

it('joins the copies of a sale and gives every sale its store', () => {
  const sale = (id: string, changes = {}) => ({ ...normalizeTransactionRecord({ id }), ...changes })
  pos.settings = { storeId: 'TOKO1' }
  // The two copies of TRX-1 become one: the first keeps its total of 5000, and the second adds
  // that it is synced, klerked and what it cost. The sale without an id is dropped, and `toko2`
  // becomes the store id in capitals.
  pos.transactions = [
    sale('TRX-1', { grandTotal: 5000 }),
    sale(''),
    sale('TRX-2', { storeId: '', store_id: 'toko2' }),
    sale('TRX-1', { grandTotal: 9000, synced: true, klerked: true, klerkId: 'KLR-1', totalCost: 3000 }),
  ]
  pos.saveTransactions()
  expect(pos.transactions).toMatchObject([
    { id: 'TRX-1', storeId: 'TOKO1', grandTotal: 5000, synced: true, klerked: true, klerkId: 'KLR-1', totalCost: 3000 },
    { id: 'TRX-2', storeId: 'TOKO2' },
  ])
  // Nothing was awaited since the save, so the mirror must already hold the joined list.
  expect(readJson('drovi_pos_transactions')).toEqual(pos.transactions)
})

it('remembers who is signed in without the PIN', () => {
  const authStore = { currentUser: null }
  vi.stubGlobal('authStore', authStore)
  pos.saveCurrentUser(normalizeEmployeeRecord({ nik: '1002', name: 'Ani', pin: '4321' }))
  expect(pos.currentUser).toMatchObject({ nik: '1002', pin: '4321' })
  expect(authStore.currentUser).toEqual(pos.currentUser)
  expect(readJson('drovi_pos_active_employee')).toMatchObject({ nik: '1002' })
  // The page keeps the PIN in memory, but neither the device's copy nor the equal one of the tab
  // may contain it.
  expect(localStorage.getItem('drovi_pos_active_employee')).not.toContain('4321')
  expect(readJson('drovi_pos_active_employee', true)).toEqual(readJson('drovi_pos_active_employee'))

  pos.saveCurrentUser(null)
  // The one entry left on the device is the last active `nik`, which survives the sign-out.
  expect([authStore.currentUser, localStorage.length, sessionStorage.length]).toEqual([null, 1, 0])
  expect(localStorage.getItem('drovi_pos_last_active_nik')).toBe('1002')
})

it('resets to an empty store that keeps its id and name', async () => {
  pos.settings = { storeId: 'TOKO1', store_name: 'Toko Ani', taxPercent: 11 }
  pos.saveSettings()
  expect(await db.get('settings', 'store_config')).toMatchObject({ key: 'store_config', value: pos.settings })
  pos.products = [product('P1')]
  await pos.resetAllToDemo()
  expect(pos.products).toEqual([])
  // The tax falls from 11 back to 0, while the id and the name are carried over.
  expect(readJson('drovi_pos_settings')).toMatchObject({ storeId: 'TOKO1', storeName: 'Toko Ani', taxPercent: 0 })
})
