/*
 * Drives the owner's page against two test backends, a primary and a mirror, from the PIN gate to
 * the loaded figures. Tests open the page through `openPage`, which prepares the backends, the
 * shop and the address; `signIn` then passes a PIN through the gate and loads the data. The
 * address, the session storage, the records on the device and the state of the backends decide
 * what a PIN opens, so the tests vary these. The later ones look at what is joined, kept after a
 * failure or counted past one page.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { testBackend } from '../../../test/support/backend.js'
import type { ShopOptions } from '../../../test/support/device.js'
import {
  cashier,
  daysAgo,
  fill,
  isVisible,
  kopi,
  owner,
  STORE_ID,
  saleOf,
  showDashboard,
  storeHead,
  textOf,
} from '../../../test/support/owner_page.js'
import { testShop } from '../../../test/support/shop.js'
import { answerConfirm } from '../../../test/support/user.js'
import { pinDigest, pinMatches, STORAGE_KEYS, withDoubtedPin } from '../../domain/index.js'
import { byId } from '../../shell/page_elements.js'
import { writeStorageItem } from '../../store/disk/key_value.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { forgetStore } from '../../store/state/forget_store.js'
import { noteWrongPin } from '../../store/state/pin_brake.js'
import { startSealingPins } from '../../store/state/pin_sealer.js'
import { pos } from '../../store/state/pos.js'
import { cleanStoreScopedData } from '../../sync/account/store_wipe.js'
import { dashboardData } from '../data/state.js'
import { autoPurgeLegacyDemoData } from '../loading/demo_purge.js'
import { fetchDashboardData } from '../loading/load.js'
import { renderMutationsTable } from '../views/stock/mutations.js'
import { cleanSupabaseUrl } from './backend_settings.js'
import { stayOnMirror } from './endpoint.js'
import { isAccessedFromVel } from './mode.js'
import { validateOwnerPin } from './pin_check.js'
import { checkOwnerPinAuth, GATE, lockOwnerDashboard, submitOwnerPinAuth } from './pin_gate.js'
import { isOwnerAuthenticated } from './session.js'
import { getActiveStoreId } from './store_identity.js'
import { forgetPin } from './store_login.js'

const AT_TILL = `?from=vel&store=${STORE_ID}`
const BY_LINK = `?store=${STORE_ID}`
const API = { path: '/rest/' }
const DIGEST = STORAGE_KEYS.OWNER_PIN_HASH_PREFIX + STORE_ID
const SNAPSHOT = STORAGE_KEYS.OWNER_SNAPSHOT_PREFIX + STORE_ID

/** The gate in a tab that the till has been in. */
async function openPage(query: string, shop?: ShopOptions) {
  const backend = await testBackend()
  await testShop(shop)
  const { href } = location
  history.replaceState(null, '', location.pathname + query)
  // Set for every query, so that in the cases below the address makes the difference between the
  // till's tab and a link.
  sessionStorage.setItem(STORAGE_KEYS.ACCESS_SOURCE, 'vel')
  showDashboard()
  checkOwnerPinAuth()
  // The session and the address would outlast the test, so both are put back for the next one.
  onTestFinished(() => {
    lockOwnerDashboard()
    history.replaceState(null, '', href)
  })
  const goDown = () => Promise.all([backend.primary.loseRequests(API), backend.mirror.loseRequests(API)])
  return { ...backend, goDown }
}

/**
 * The load is awaited here too, so that figures can be read at once. It runs even when the PIN was
 * refused.
 */
async function signIn(pin = owner.pin): Promise<void> {
  fill('owner-pin-input', pin)
  await submitOwnerPinAuth()
  await fetchDashboardData()
}

test('an address alone does not make a tab the shop’s own', async () => {
  await openPage(AT_TILL)
  expect([isAccessedFromVel(), isVisible('btn-login-back-kasir')]).toEqual([true, true])
  sessionStorage.clear()
  checkOwnerPinAuth()
  expect([isAccessedFromVel(), isVisible('btn-login-back-kasir')]).toEqual([false, false])
})

// With both backends down the device's own records decide. They help in a tab of the till and for
// its own store; by a link or for another store even the owner's PIN fails.
test.for([
  ['the owner', AT_TILL, owner.pin, { supervisorName: 'Owner (Toko Uji)', verifiedRole: 'OWNER' }],
  ['a store head who sees the money', AT_TILL, storeHead.pin, { supervisorName: 'Dewi', verifiedRole: 'KEPALA TOKO' }],
  ['a cashier', AT_TILL, cashier.pin, { success: false }],
  ['blanks', AT_TILL, '  ', { error: 'Silakan masukkan PIN!' }],
  ['the owner, by a link', BY_LINK, owner.pin, { success: false }],
  ['the owner, for another store', '?from=vel&store=STR-LAIN', owner.pin, { success: false }],
] as const)('without a backend, the PIN of %s', async ([, query, pin, result]) => {
  const page = await openPage(query, { employees: [owner, { ...storeHead, canViewFinancials: true }, cashier] })
  await page.goDown()
  expect(await validateOwnerPin(pin)).toMatchObject(result)
})

test('the longest PIN that an owner can choose at the till opens the gate', async () => {
  const pin = '13572468'
  await openPage(AT_TILL, { storage: { [STORAGE_KEYS.LICENSE]: { storeId: STORE_ID, pin } } })
  await userEvent.fill(byId('owner-pin-input'), pin)
  await submitOwnerPinAuth()
  expect(isOwnerAuthenticated()).toBe(true)
})

test('a number and a PIN that two stores have open the one that the owner names', async () => {
  const { primary } = await openPage('', { user: null, employees: [], storage: { [STORAGE_KEYS.LICENSE]: null } })
  // Copies the number and the PIN's hash, so both stores match the same sign-in.
  await primary.sql(
    `insert into store_licenses(store_id, store_name, whatsapp, pin_hash)
     select 'STR-DUA', 'Toko Dua', whatsapp, pin_hash from store_licenses where store_id = $1`,
    [STORE_ID],
  )
  fill('owner-store-id-input', '0812-1111-2222')
  // Not awaited yet: the sign-in stands still until both questions are answered. The no to the
  // first store leads on to the second.
  const isIn = signIn()
  const answers = [await answerConfirm('no'), await answerConfirm('yes')]
  expect(answers).toEqual([expect.stringContaining('Toko Dua'), expect.stringContaining(STORE_ID)])
  await isIn
  expect([isVisible(GATE), getActiveStoreId()]).toEqual([false, STORE_ID])
})

test('a store head’s PIN is never kept as the owner’s', async () => {
  await openPage(AT_TILL, { employees: [owner, { ...storeHead, canViewFinancials: true }] })
  await signIn(storeHead.pin)
  // Were the digest written, the store head's PIN could pass as the owner's when offline.
  expect([isVisible(GATE), localStorage.getItem(DIGEST)]).toEqual([false, null])
  expect(sessionStorage.getItem(STORAGE_KEYS.OWNER_SESSION_ROLE)).toBe('KEPALA TOKO')
})

test('a PIN that was accepted online works offline, until the lock', async () => {
  const page = await openPage(BY_LINK)
  await signIn()
  await page.goDown()
  expect(await validateOwnerPin(owner.pin)).toMatchObject({ supervisorName: 'Owner (Offline)' })
  // The lock has to take away what the sign-in left for offline use; the backends are still down,
  // so nothing else has changed.
  lockOwnerDashboard()
  expect(await validateOwnerPin(owner.pin)).toMatchObject({ success: false })
})

test('a sign-in that comes before a new device was emptied goes on, until a logout', async () => {
  await openPage(BY_LINK)
  await signIn()
  await forgetStore()
  expect(isOwnerAuthenticated()).toBe(true)
  await cleanStoreScopedData()
  expect(isOwnerAuthenticated()).toBe(false)
})

test('a former PIN opens nothing, whether it was changed at this till or elsewhere', async () => {
  const page = await openPage(AT_TILL)
  await signIn()
  expect(pinMatches(owner.pin, localStorage.getItem(DIGEST))).toBe(true)
  pos.syncOwnerPinEverywhere('864200')
  // The change was made at this till, so even with no backend in reach the old PIN must already be
  // of no use.
  await page.goDown()
  expect(await validateOwnerPin(owner.pin)).toMatchObject({ success: false })

  await page.primary.recover()
  // A digest whose PIN the backend does not accept: the primary, reachable again, refuses it, and
  // the refusal also removes the digest.
  localStorage.setItem(DIGEST, pinDigest('975310'))
  expect(await validateOwnerPin('975310')).toMatchObject({ success: false })
  expect(localStorage.getItem(DIGEST)).toBeNull()
})

test('a backend that asks for patience has refused no PIN, and the one that works offline opens', async () => {
  const { primary } = await openPage(BY_LINK)
  localStorage.setItem(DIGEST, pinDigest('975310'))
  // The reply has status 200 and `success: false`, yet it says nothing about the PIN. The check
  // runs twice, since a first try that dropped the digest would make the second fail.
  await primary.refuse({ path: '/rest/v1/rpc/store_login' }, 200, { success: false, message: 'Coba lagi nanti.' })
  for (const _ of [1, 2]) expect(await validateOwnerPin('975310')).toMatchObject({ supervisorName: 'Owner (Offline)' })
})

test('wrong PINs hold up those on whom they were tried, for ten seconds', async () => {
  const page = await openPage(AT_TILL, { employees: [owner, { ...storeHead, canViewFinancials: true }] })
  await page.goDown()
  // Only `Date` is faked: real timers keep the awaited work going, and the clock stands still, so
  // that each wait starts at the same instant and is over exactly 10,000 ms later.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const wait = { error: 'Terlalu banyak PIN salah. Coba lagi dalam 10 detik.' }
  for (let tries = 0; tries < 5; tries++) noteWrongPin([owner.nik])
  expect([await validateOwnerPin(owner.pin), await validateOwnerPin(storeHead.pin)]).toMatchObject([
    wait,
    { success: true, supervisorName: 'Dewi' },
  ])
  // A PIN that fits nobody counts against both, so the store head is now held up as well.
  for (let tries = 0; tries < 5; tries++) await validateOwnerPin('0000')
  for (const pin of [owner.pin, storeHead.pin]) expect(await validateOwnerPin(pin)).toMatchObject(wait)
  vi.setSystemTime(Date.now() + 10_000)
  for (const pin of [owner.pin, storeHead.pin]) expect(await validateOwnerPin(pin)).toMatchObject({ success: true })
})

test('a PIN that the primary refuses is not tried at the mirror, where a former one may live on', async () => {
  const { mirror } = await openPage(BY_LINK)
  const logins = async () => (await mirror.requests()).filter(({ path }) => path === '/rest/v1/rpc/store_login').length
  // The array is filled from left to right, so the log is read after the PIN was checked. A
  // refusal for the shop's own store leaves the mirror at 0; for the other store code the PIN does
  // go on there, which makes 1.
  expect([await validateOwnerPin('975310'), await logins()]).toMatchObject([{ success: false }, 0])
  expect([await validateOwnerPin('975310', 'STR-LAIN'), await logins()]).toMatchObject([{ success: false }, 1])
})

test('the mirror, which has no PIN of an employee, keeps nobody out whose rights were edited elsewhere', async () => {
  const edited = withDoubtedPin({ ...storeHead, canViewFinancials: true })
  const { primary } = await openPage(AT_TILL, { employees: [owner, edited] })
  await primary.refuse(API, 503)
  stayOnMirror()
  expect(await validateOwnerPin(storeHead.pin)).toMatchObject({ success: true, supervisorName: 'Dewi' })
})

test('on the web a PIN that only the device knows fetches a token, or the gate stays', async () => {
  const page = await openPage('')
  await page.goDown()
  await signIn()
  expect(textOf('owner-pin-error')).toBe('Silakan masukkan Email, No. WA, atau Kode Toko!')
  fill('owner-store-id-input', STORE_ID)
  await signIn()
  // The store is named now and the PIN is right, but no backend can issue a token, so the gate
  // stays shut.
  expect(textOf('owner-pin-error')).toBe('Terjadi gangguan saat memverifikasi PIN. Silakan coba lagi.')
  await page.mirror.recover()
  await signIn()
  expect([isVisible(GATE), textOf('refresh-timer')]).toEqual([false, 'Cloud Mirror'])
})

test.for([
  [AT_TILL, 1],
  [BY_LINK, 0],
] as const)('after a reload at %s, the sealed PIN signs in at the mirror %i times', async ([query, times]) => {
  const { primary, mirror } = await openPage(query)
  await startSealingPins(pos)
  await signIn()
  // Drops the PIN held in memory, as a reload does, so that the sealed one has to serve.
  forgetPin()
  await primary.loseRequests(API)
  await fetchDashboardData()
  const logins = (await mirror.requests()).filter(({ path }) => path === '/rest/v1/rpc/store_login')
  expect(logins).toMatchObject(Array(times).fill({ body: { p_pin: owner.pin } }))
})

test('a token that has run out brings the gate back and takes the figures away', async () => {
  const { primary } = await openPage(BY_LINK)
  await primary.insert('transactions', [{ id: 'T', date: daysAgo(0), grand_total: 9000 }])
  await signIn()
  expect(textOf('kpi-omzet')).toBe('Rp 9.000')
  localStorage.setItem(STORAGE_KEYS.STORE_AUTH_PREFIX + STORE_ID, JSON.stringify({ token: 'old', exp: 1 }))
  await fetchDashboardData()
  expect([isVisible(GATE), textOf('kpi-omzet'), dashboardData.transactions]).toEqual([true, 'Rp 0', []])
})

// An age of minus four seconds is a time slightly ahead of the clock and is accepted; 61 seconds
// is too old, and a fresh hand-off for another store is refused.
test.for([
  [61_000, STORE_ID, false],
  [-4_000, STORE_ID, true],
  [0, 'STR-LAIN', false],
] as const)('a vendor’s hand-off of %i ms ago for %s is taken: %s', async ([age, store, isTaken]) => {
  await openPage(BY_LINK)
  vi.spyOn(Date, 'now').mockReturnValue(1e12)
  onTestFinished(() => void vi.restoreAllMocks())
  localStorage.setItem(STORAGE_KEYS.VENDOR_SSO_STORE_ID, store)
  localStorage.setItem(STORAGE_KEYS.VENDOR_SSO_IS_ADMIN, 'true')
  localStorage.setItem(STORAGE_KEYS.VENDOR_SSO_TIME, String(Date.now() - age))
  // A hand-off that is taken is also removed from storage; a refused one stays there.
  expect([isOwnerAuthenticated(), STORAGE_KEYS.VENDOR_SSO_TIME in localStorage]).toEqual([isTaken, !isTaken])
})

test('the device’s records are joined with the backend’s, whose copy counts', async () => {
  const deleted = { ...kopi, isActive: false }
  const { primary } = await openPage(AT_TILL, {
    products: [deleted],
    transactions: [saleOf(kopi, 1, { id: 'BOTH', synced: true })],
  })
  await indexedDbHelper.putMany('transactions', [saleOf(kopi, 2), saleOf(kopi, 9, { storeId: 'STR-LAIN' })])
  localStorage.setItem(STORAGE_KEYS.RETURNS, '[null]')
  await primary.insert('transactions', [{ id: 'BOTH', date: daysAgo(0), grand_total: 6000 }])
  await primary.insert('products', [{ id: kopi.id, name: kopi.name }])
  await primary.insert('supplier_returns', [{ id: 'CLAIM' }])
  await primary.insert('expenses', [{ id: 'EXP-1', amount: 1 }])
  // EXP-1 already has its expense row and may not count twice; EXP-2 has none and is turned into
  // an expense. Neither stays among the movements.
  await primary.insert(
    'stock_mutations',
    ['EXP-1', 'EXP-2'].map((id) => ({ id, type: 'OPEX_EXPENSE' })),
  )
  await signIn()
  // The backend's 6,000 for BOTH replaces the device's copy, and the device's sale of two adds
  // 10,000. The other store's sale is left out.
  expect(textOf('kpi-omzet')).toBe('Rp 16.000')
  // The product deleted on the device stays out although the backend still lists it.
  expect(dashboardData).toMatchObject({
    products: [],
    mutations: [],
    supplierReturns: [{ id: 'CLAIM' }],
    expenses: [{ id: 'EXP-1', amount: 1 }, { id: 'EXP-2' }],
  })
})

test('a device without records shows its last picture, which gives way when the till needs room', async () => {
  const page = await openPage(AT_TILL, { products: [] })
  await page.primary.insert('transactions', [{ id: 'T', date: daysAgo(0), grand_total: 9000 }])
  await signIn()
  // The online load has left a snapshot; after the lock and the loss of both backends, the 9,000
  // has to come from there.
  lockOwnerDashboard()
  await page.goDown()
  await signIn()
  expect([textOf('kpi-omzet'), textOf('refresh-timer')]).toEqual(['Rp 9.000', 'Data Offline (Tersimpan)'])

  // Browsers give local storage about five million characters, so two texts of three million
  // cannot both stay: the cart's write succeeds by giving up the snapshot.
  localStorage.setItem(SNAPSHOT, 'x'.repeat(3_000_000))
  expect(writeStorageItem(STORAGE_KEYS.ACTIVE_CART, 'x'.repeat(3_000_000))).toBe(true)
})

test('a burst of changes is one more load; sales that fail stay, and the page says so', async () => {
  const { primary } = await openPage(BY_LINK)
  await primary.insert('transactions', [{ id: 'T', date: daysAgo(0), grand_total: 9000 }])
  await signIn()
  await primary.handle('DELETE /__test/log')
  await primary.refuse({ path: '/rest/v1/transactions' }, 500)
  // The 21 calls come to two loads: the one that is running and one more for all that arrived
  // meanwhile.
  await Promise.all(Array.from({ length: 21 }, () => fetchDashboardData()))
  expect((await primary.requests()).filter(({ path }) => path === '/rest/v1/members')).toHaveLength(2)
  expect([textOf('kpi-omzet'), textOf('owner-load-notice')]).toEqual(['Rp 9.000', expect.stringContaining('Sebagian')])
})

test('refunds that fail to come are missed aloud; a table that the backend lacks is not', async () => {
  const { primary } = await openPage(BY_LINK)
  // A 404 is taken as a table that this backend does not have, whereas the 500 below is a failure
  // to be told.
  await primary.refuse({ path: '/rest/v1/repack_logs' }, 404)
  await signIn()
  expect(isVisible('owner-load-notice')).toBe(false)
  await primary.refuse({ path: '/rest/v1/returns' }, 500)
  await fetchDashboardData()
  expect(textOf('owner-load-notice')).toContain('Sebagian')
})

test('members, closings and hours worked are counted beyond their first page', async () => {
  const { primary } = await openPage(BY_LINK)
  const rows = (length: number, row = {}) => Array.from({ length }, (_, index) => ({ ...row, id: `R${index}` }))
  await primary.insert('members', rows(501))
  await primary.insert('klerk_records', rows(51))
  await primary.insert('attendance', rows(201, { date: daysAgo(0), nik: '1001' }))
  await signIn()
  const { members, klerkHistory, attendance } = dashboardData
  // Each count is one past a round 500, 50 or 200, so a load that ended with a full first page
  // would fall one short.
  expect([members.length, klerkHistory.length, attendance.length]).toEqual([501, 51, 201])
})

test('the movements say so when they have only the newest lines of the period’s sales', async () => {
  const { primary } = await openPage(BY_LINK)
  const sell = async (id: string, length: number) => {
    const lines = Array.from({ length }, (_, index) => ({ id: `${id}-${index}`, date: daysAgo(0), type: 'OUT_SALE' }))
    // The same lines go into the sale and the movements, so the sale tells how many movement lines
    // there ought to be.
    await primary.insert('transactions', [{ id, date: daysAgo(0), items: lines }])
    await primary.insert('stock_mutations', lines)
    await fetchDashboardData()
    renderMutationsTable()
    return document.querySelector('#mutations-history-tbody [data-notice]')?.textContent
  }
  await signIn()
  expect(await sell('A', 2)).toBeUndefined()
  // Now 302 lines were sold in the period, more than one load of movements brings.
  expect(await sell('B', 300)).toContain('hanya dimuat yang terbaru')
})

// STR-0012 begins with the purged code, so the comparison has to be exact and not by prefix.
test.for([
  ['STR-001', false],
  ['STR-0012', true],
] as const)('without an account, the lists of %s outlive the purge of demo data: %s', ([storeId, isKept]) => {
  localStorage.clear()
  localStorage.setItem(STORAGE_KEYS.PRODUCTS, JSON.stringify([kopi]))
  localStorage.setItem(STORAGE_KEYS.SETTINGS, JSON.stringify({ storeId }))
  autoPurgeLegacyDemoData()
  expect(STORAGE_KEYS.PRODUCTS in localStorage).toBe(isKept)
})

test('a pasted address is cut down to its base', () => {
  // Blanks, the path and the closing slash go, http becomes https and a missing scheme is added;
  // an empty text stays empty.
  const pasted = ['', ' http://db.toko.example/rest/v1/ ', 'db.toko.example/']
  expect(pasted.map(cleanSupabaseUrl)).toEqual(['', 'https://db.toko.example', 'https://db.toko.example'])
})
