/*
 * Tests how the start of the app tells a device with a shop from a new one, and what it keeps or
 * wipes. Most tests lay down a state in localStorage and IndexedDB, call initBootstrap, await
 * waitForCleanSlate and then look at both stores. The outcome of a wipe is held in static fields
 * that outlive a test, so they are reset before each one. The last cases cover the repair of
 * stored settings.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { kopi, reloadShop, STORE_ID, STORE_NAME, stored, testShop } from '../../test/support/shop.js'
import { APP_CONFIG, deployment, STORE_SENTINELS } from '../domain/index.js'
import { readJson } from '../store/disk/key_value.js'
import { indexedDbHelper } from '../store/disk/object_store.js'
import { posStore } from '../store/live/cart_store.js'
import { pos } from '../store/state/pos.js'
import { AppBootstrapService } from './bootstrap.js'

const STORE_KEYS = [
  'drovi_pos_products',
  'drovi_pos_kasbon_records',
  'drovi_pos_attendance',
  'drovi_pos_pending_cart',
  'drovi_pos_members_dirty',
]
/**
 * Keeps the order of STORE_KEYS, so the result can be compared with that list directly.
 */
const remainingKeys = () => STORE_KEYS.filter((key) => localStorage.getItem(key) !== null)

/** What a device has that was tried out and never signed in. */
async function serveGuestsOnly(): Promise<void> {
  // The guest id is set and saved first, so both the settings in memory and the saved ones name no
  // real store.
  pos.settings.storeId = STORE_SENTINELS.GUEST
  await pos.saveSettings()
  await indexedDbHelper.clearEverything()
  // One product goes back in, so that an empty list after the start proves a wipe and not a
  // database that was empty before.
  await indexedDbHelper.put('products', { ...kopi, storeId: STORE_SENTINELS.GUEST })
}

beforeEach(async () => {
  // Before the shop, whose start would take the last test's failed wipe for its own.
  AppBootstrapService.cleanSlatePromise = null
  AppBootstrapService.cleanSlateError = null
  await testShop({ products: [kopi] })
  // Cleared after the shop is set up, so a case starts with the STORE_KEYS and the entries it adds
  // itself, and nothing left by the set-up.
  localStorage.clear()
  sessionStorage.clear()
  for (const key of STORE_KEYS) localStorage.setItem(key, '[]')
})
afterEach(() => vi.restoreAllMocks())

// Each case gives a name, the entries in localStorage and whether the records survive. A marker or
// a real store id is enough to keep them. Guest ids and unreadable JSON count as no store, and the
// latter mustn't make the start fail.
test.each([
  ['a device that was set up by an older version', { drovi_pos_installed: 'true', drovi_pos_epoch: '2025' }, true],
  ['a device that lost its marker but serves a store', { drovi_pos_license: '{"storeId":"TOKO1"}' }, true],
  ['a new device', {}, false],
  ['a device that has only served guests', { drovi_pos_license: '{"storeId":"STR-GUEST"}' }, false],
  ['a device with a broken store account', { drovipos_license_data: '{"storeId":' }, false],
])('%s starts', async (_, keyValues, keepsRecords) => {
  // Cases that expect a wipe need the shop from beforeEach out of the database, because its
  // records alone would speak for a device in use.
  if (!keepsRecords) await serveGuestsOnly()
  Object.assign(localStorage, keyValues)
  AppBootstrapService.initBootstrap()
  await AppBootstrapService.waitForCleanSlate()
  expect(remainingKeys()).toEqual(keepsRecords ? STORE_KEYS : [])
  expect(await stored('products')).toHaveLength(keepsRecords ? 1 : 0)
  // The marker and the current epoch are written in every case, whether or not anything was wiped.
  expect(localStorage.getItem('drovi_pos_installed')).toBe('true')
  expect(localStorage.getItem('drovi_pos_epoch')).toBe(APP_CONFIG.CURRENT_EPOCH)
})

test('a device that has lost its key-value store alone has its shop back, with all that is unsent', async () => {
  const transactions = Array.from({ length: 10 }, (_, index) => ({ id: `TRX-${index}`, synced: false }))
  await testShop({ transactions, settings: { receiptFooter: 'Sampai jumpa', terminalSlot: 'K2' } })
  localStorage.clear()
  sessionStorage.clear()
  // The reloaded pos hides the imported one on purpose: the checks must read the state that was
  // rebuilt from disk, not the one still in memory.
  const { pos } = await reloadShop()
  expect([pos.transactions.length, pos.unsentKeys('transactions').size, pos.employees.length]).toEqual([10, 10, 3])
  expect(pos.settings).toMatchObject({ storeId: STORE_ID, receiptFooter: 'Sampai jumpa' })
  expect(readJson('drovi_pos_license')).toMatchObject({ storeId: STORE_ID, clientName: STORE_NAME, activeSlot: 'K2' })
})

test('a shop whose database opens only at the second try is not taken for a new device', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The open connection has to go first, or the start could use it and never meet the failing
  // open.
  indexedDbHelper.close()
  // Only the next open throws. Later ones reach the real database, which lets the test look at the
  // products afterwards.
  vi.spyOn(indexedDB, 'open').mockImplementationOnce(() => {
    throw new DOMException('Internal error', 'UnknownError')
  })
  AppBootstrapService.initBootstrap()
  await expect(AppBootstrapService.waitForCleanSlate()).rejects.toThrow('tidak dapat dibuka')
  expect(await stored('products')).toHaveLength(1)
  // Without the marker this start leaves no claim that the device was set up, so the next one can
  // decide afresh.
  expect(localStorage.getItem('drovi_pos_installed')).toBeNull()
})

test('a wipe empties the lists that other services hold and the cart, and signs out the former employee', async () => {
  await serveGuestsOnly()
  // The array is taken before the wipe. Finding it empty afterwards shows that the list is cleared
  // in place, which others holding the same array depend on.
  const { products } = pos
  posStore.addItem(kopi)
  localStorage.setItem('drovi_pos_active_employee', '{"nik":"1001"}')
  AppBootstrapService.initBootstrap()
  await AppBootstrapService.waitForCleanSlate()
  expect([products, posStore.items]).toEqual([[], []])
  expect(localStorage.getItem('drovi_pos_active_cart')).toBeNull()
  expect(localStorage.getItem('drovi_pos_active_employee')).toBeNull()
})

// A rejected promise and a plain false both have to count as a failed wipe.
test.each([
  ['fails', () => Promise.reject(new Error('terkunci'))],
  ['is refused', () => Promise.resolve(false)],
])('a wipe that %s stops every reader and is tried at the next start only', async (_, clearAllStoreScopedData) => {
  await serveGuestsOnly()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const clear = vi.fn(clearAllStoreScopedData)
  Object.assign(indexedDbHelper, { clearAllStoreScopedData: clear })
  // The mock was assigned to the helper as a property, and restoreAllMocks doesn't remove such a
  // property, so it is deleted by hand.
  onTestFinished(() => void Reflect.deleteProperty(indexedDbHelper, 'clearAllStoreScopedData'))
  AppBootstrapService.initBootstrap()
  // The error is caught as a value, so that the checks can demand the very same object from
  // cleanSlateError and from the second wait.
  const failure = await AppBootstrapService.waitForCleanSlate().catch((error: unknown) => error)
  expect(failure).toBeInstanceOf(Error)
  expect(failure).toBe(AppBootstrapService.cleanSlateError)

  // A second call within the same page load must not wipe again: it reports the first failure, and
  // the clearing function has still been called once.
  AppBootstrapService.initBootstrap()
  await expect(AppBootstrapService.waitForCleanSlate()).rejects.toBe(failure)
  expect(clear).toHaveBeenCalledTimes(1)
  expect(localStorage.getItem('drovi_pos_installed')).toBeNull()

  // Called twice to show that the message isn't stacked. It is removed at the end, so the next
  // test finds a page without it.
  AppBootstrapService.showCleanSlateFailure()
  AppBootstrapService.showCleanSlateFailure()
  expect(document.querySelectorAll('#clean-slate-error')).toHaveLength(1)
  document.getElementById('clean-slate-error')?.remove()
})

const official = { supabaseUrl: deployment.primaryUrl, supabaseKey: deployment.primaryAnonKey }

// An address that is local, empty or absent gives way to the official pair, key included. Another
// server's address stays and gets no key added. The demo shop's name is emptied, a real one is
// kept, and an unrelated setting such as a tax rate of 11 passes through unchanged.
test.each([
  [{ supabaseUrl: 'http://localhost:54321', supabaseKey: 'lama' }, official],
  [
    { supabaseUrl: '', storeName: 'Toko Demo Velmoran' },
    { ...official, storeName: '' },
  ],
  [{ taxRate: 11 }, { ...official, taxRate: 11 }],
  [
    { supabaseUrl: 'https://pos.tokosari.example', storeName: 'Toko Sari' },
    { supabaseUrl: 'https://pos.tokosari.example', storeName: 'Toko Sari' },
  ],
])('the stored settings %o are repaired', (settings, repaired) => {
  localStorage.setItem('drovi_pos_settings', JSON.stringify(settings))
  AppBootstrapService.initGlobalConfig()
  expect(readJson('drovi_pos_settings')).toEqual(repaired)
})
