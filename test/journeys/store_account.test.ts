/*
 * Checks who owns a till's data as stores sign up, log in, log out and replace one another, and as
 * several tabs or devices share a store. The tests work through the real dialogs where the dialog
 * matters, and reach into the page's app for state and for actions without a screen. Many provoke
 * trouble first, such as refused requests, old localStorage or cut sockets, and then look at what
 * is left on the device, in the page and in the backend. Waits for a reload or a reconnection
 * start together with the action that causes it, because the event could otherwise pass unseen.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { MEMBERS, SHOP } from '../../backend/demo/shop.js'
import { TEST_STORE } from '../../backend/testing/test_client.js'
import { LOST_REQUEST } from './support/backend.js'
import { approve, signIn, stopSyncingUnasked, untilAllIsSent } from './support/counter.js'
import {
  everythingOn,
  inPage,
  kopi,
  openTab,
  openTill,
  owner,
  STORE_ID,
  sell,
  test,
  untilLoaded,
} from './support/fixture.js'
import { openOwnerPage } from './support/owner.js'
import { addStore, signUp } from './support/store_accounts.js'

const LOGIN = '#modal-activation-lock'
const OTHER_TAB = '#modal-duplicate-instance'

/**
 * Returns once Enter is pressed, without waiting for an outcome, so it also serves logins that are
 * refused or that a dialog interrupts. The caller waits for what it expects.
 */
async function logIn(till: Page, identifier: string, pin: string): Promise<void> {
  await till.fill('#act-store-id-input', identifier)
  await till.fill('#act-store-pin-input', pin)
  await till.press('#act-store-pin-input', 'Enter')
}

/** A page that has served one store is loaded anew for the next. */
async function switchTo(till: Page, identifier: string, pin: string): Promise<void> {
  // The wait for the load is set up before the login is sent; set up afterwards, it could miss a
  // quick reload and hang.
  await Promise.all([till.waitForEvent('load'), logIn(till, identifier, pin)])
  await untilLoaded(till)
}

test('a newcomer signs up with the printed code and is at the till', async ({ newDevice, backend }) => {
  const till = await openTill(await newDevice())
  await till.keyboard.press('Escape')
  await signUp(till, backend, {
    email: 'sri@warung.example',
    storeName: 'Warung Bu Śri',
    phone: '0857 0000 1111',
    pin: '135790',
  })
  await expect.poll(() => backend.primary.rows('employees')).toMatchObject([{ nik: '1000', role: 'OWNER' }])

  // The new account must survive a reload: neither the login form nor the notice about another tab
  // may cover the till.
  await till.reload()
  await untilLoaded(till)
  expect([await till.isVisible(LOGIN), await till.isVisible(OTHER_TAB)]).toEqual([false, false])
  await signIn(till, { nik: '1000', pin: '135790' })
  await expect.poll(() => till.textContent('#header-user-info')).toBe('Kepala Toko (Warung Bu Śri)')
})

test('after signing in to the demo shop, its goods, staff and members arrive, and its owner stays who she is', async ({
  newDevice,
  backend,
}) => {
  await backend.primary.handle('POST /__test/reset', { demo: true })
  // Read before the till logs in, so the expected stock is the backend's own and not something
  // this till has sent.
  const goods = (await backend.primary.rows('products')).filter(({ store_id }) => store_id === SHOP.id)
  const till = await openTill(await newDevice())
  await logIn(till, SHOP.id, SHOP.pin)

  // Sorted, because the order in which people arrive doesn't matter. Duplicates stay in the list
  // and would fail the comparison.
  const namesOf = (people: readonly { name?: unknown }[]) => people.map(({ name }) => name).sort()
  const onTill = async () => {
    const { products, employees, members } = await inPage(till, ({ pos: { products, employees, members } }) => ({
      products,
      employees,
      members,
    }))
    return [Object.fromEntries(products.map(({ id, stock }) => [id, stock])), namesOf(employees), namesOf(members)]
  }
  const stock = Object.fromEntries(goods.map(({ id, stock }) => [id, stock]))
  await expect.poll(onTill).toEqual([stock, namesOf(SHOP.staff), namesOf(MEMBERS)])
  // Once the till has sent what it had, the backend's staff must be unchanged. An owner record
  // made on the device and uploaded would appear here as an extra or altered name.
  await untilAllIsSent(till)
  expect(namesOf(await backend.primary.rows('employees'))).toEqual(namesOf(SHOP.staff))
})

test('a store leaves with unsent records only by force, and the next one finds nothing of it', async ({
  openShop,
  backend,
  errors,
}) => {
  errors.allow(/status of 400/)
  const otherId = await addStore(backend, '6285700002222', '864200')
  // With these uploads refused, the sale and the other seeded records stay unsent, which is what
  // makes the logout guard step in.
  for (const table of ['transactions', 'stock_mutations', 'kasbon_records', 'cash', 'attendance']) {
    await backend.primary.refuse({ method: 'POST', path: `/rest/v1/${table}` }, 400)
  }
  const till = await openShop({
    user: owner,
    members: [{ id: 'MBR-1', name: 'Ibu Lama', createdAt: '2026-01-05T03:00:00Z', updatedAt: '2026-01-05T03:00:00Z' }],
    kasbonRecords: [{ id: 'KBN-1', memberName: 'Ibu Lama' }],
    cashDrops: [{ id: 'CDP-LAMA', amount: 50_000 }],
    attendance: [{ id: 'ABS-1', nik: owner.nik }],
    storage: { drovi_pos_latest_auto_snapshot: { members: ['Ibu Lama'] }, velmoran_quick_fav_ids: [kopi.id] },
  })
  await sell(till, 'TRX-1', [kopi, 2])
  // The open cart and the receipt draft are unfinished work rather than saved documents, so they
  // are put in place here to show that they go as well.
  await inPage(till, (app, id) => app.addToCart(id), kopi.id)
  const draftLine = { id: kopi.id, name: kopi.name, barcode: '', unit: 'pcs', qty: 3, cost: 3_000 }
  await inPage(till, (app, line) => app.velLpbDraft.push(line), draftLine)
  // A second page of the same browser holds the old store's data in its own memory, and must let
  // go of it too.
  const ownerPage = await openOwnerPage(await till.context().newPage())
  await till.bringToFront()
  await inPage(till, (app) => app.handleVelAction('store-account'))
  await till.getByText('Keluar / Logout dari toko ini').click()
  // Beside a cycle that is running, the guard would only ask for patience.
  await stopSyncingUnasked(till)
  await till.click('#btn-sync-guard-primary')
  await till.getByText('Sebagian data gagal tersinkron').waitFor()
  // The failed attempt must not have removed anything: the unsent sale is still on the device.
  expect(await everythingOn(till)).toContain('TRX-1')

  await till.click('#btn-sync-guard-toggle-emergency')
  // A wrong PIN comes first and must stop the forced logout, before the owner's own PIN lets it
  // through.
  await till.fill('#sync-guard-pin-input', '000000')
  await till.click('#btn-sync-guard-emergency')
  await till.getByText('Paksa logout dibatalkan atau PIN Owner tidak cocok.').waitFor()
  await till.fill('#sync-guard-pin-input', owner.pin)
  // People type it, and so show that the next press is no second half.
  await till.keyboard.press('Shift')
  await till.click('#btn-sync-guard-emergency')
  await till.getByText('Ya, hapus lokal & logout').click()
  await till.locator(LOGIN).waitFor()

  await backend.primary.recover()
  // Empties the request log after the logout, so the later search covers just what is sent from
  // here on. The former store's own uploads would match otherwise.
  await backend.primary.handle('DELETE /__test/log')
  // The greeting may be gone before a poll looks for it. This script runs in the newly loaded page
  // and notes that the text was there; ||= keeps the note once it is true.
  await till.addInitScript(`new MutationObserver((changes) => {
    for (const { target } of changes) globalThis.wasWelcomed ||= target.textContent?.includes('Kasir Toko Lain siap')
  }).observe(document, { subtree: true, childList: true })`)
  await switchTo(till, otherId, '864200')
  await expect.poll(() => till.evaluate('globalThis.wasWelcomed')).toBe(true)
  await untilAllIsSent(till)
  expect(await inPage(till, (app) => app.velLpbDraft)).toEqual([])
  expect(await inPage(ownerPage, ({ pos }) => pos.transactions)).toEqual([])
  // One pattern for traces of the former store: its id, people, PIN, goods and records. It is held
  // against the device's storage, the logged requests and the visible page.
  const former = new RegExp(
    [STORE_ID, 'Ibu Lama', kopi.name, owner.name, owner.pin, 'TRX-1', 'CDP-LAMA', 'ABS-1'].join('|'),
  )
  expect(await everythingOn(till)).not.toMatch(former)
  expect(JSON.stringify(await backend.primary.requests())).not.toMatch(former)
  expect(await till.textContent('body')).not.toMatch(former)
})

test('a power cut right after a change of store takes the till neither back to the former one nor out of the new one', async ({
  openShop,
  backend,
  errors,
}) => {
  errors.allow(LOST_REQUEST)
  const otherId = await addStore(backend, '6285700002222', '864200')
  const till = await openShop({ user: owner, products: [kopi] })
  await untilAllIsSent(till)
  // A power cut is imitated by putting an earlier localStorage back while IndexedDB keeps its
  // newer records. That needs copies from before the logout and from between the two stores.
  const keyValues = () => till.evaluate<[string, string][]>('Object.entries(localStorage)')
  const ofFormerStore = await keyValues()
  // void drops the promise, so the call returns while the app still waits for its confirmation.
  // Awaiting it would block the click that follows.
  await inPage(till, (app, pin) => void app.forceLogoutStoreAccountWithOwnerPin(pin), owner.pin)
  await till.getByText('Ya, hapus lokal & logout').click()
  await till.locator(LOGIN).waitFor()
  const ofNoStore = await keyValues()
  await switchTo(till, otherId, '864200')
  // From here the server can't supply records, so whatever shows after a restart must come from
  // the device's own disk.
  await backend.loseAllRequests()
  await inPage(till, async ({ pos, upsertProduct }) => {
    upsertProduct({ id: 'PRD-TEH', name: 'Teh', barcode: '8991', priceA: 5000, stock: 9 })
    await pos.saveProducts()
  })
  const teh = { ...kopi, id: 'PRD-TEH', name: 'Teh', barcode: '8991' }
  expect(await sell(till, 'TRX-1', [teh, 2])).toMatchObject({ success: true })

  const comeBackWith = async (onDisk: [string, string][]) => {
    // Leaves the till for another page of the same origin, so that its localStorage can be
    // replaced while the till isn't open.
    await till.goto('/privacy.html')
    await till.evaluate((entries) => {
      // Without this, keys written since the copy was taken would survive and mix two moments.
      localStorage.clear()
      for (const [key, text] of entries) localStorage.setItem(key, text)
    }, onDisk)
    // The till may navigate again while it starts, which makes goto reject. That error is dropped,
    // and the wait for the address decides instead.
    await Promise.all([till.waitForURL('/?from=owner'), till.goto('/?from=owner').catch(() => {})])
    const shop = () =>
      inPage(till, async ({ pos }) => {
        // Records load after the page does; reading earlier could show empty lists that mean
        // nothing. A page that goes away meanwhile counts as 'loading', and the poll tries again.
        await pos.loaded.all
        return [pos.settings.storeId, pos.products.map(({ name }) => name), pos.transactions.map(({ id }) => id)]
      }).catch(() => 'loading')
    return expect.poll(shop)
  }
  // Neither the old store's localStorage nor that of no store may win over the records on disk:
  // the new store, its product and its sale must come back both times.
  for (const onDisk of [ofFormerStore, ofNoStore]) {
    await (await comeBackWith(onDisk)).toEqual([otherId, ['Teh'], ['TRX-1']])
  }
  // As before its first records have come.
  await inPage(till, async ({ posDB }) => {
    const settings = await posDB.get('settings', 'store_config')
    // Keeps the settings record alone, so the new store's id is the one thing left to tell whose
    // till this is. The lists must then be empty, not filled from the former store.
    if (settings) await posDB.clearEverything([settings])
  })
  await (await comeBackWith(ofFormerStore)).toEqual([otherId, [], []])
})

test('a power cut right after a logout leaves a till without a shop', async ({ openShop }) => {
  const till = await openShop({ user: owner, settings: { paperWidth: '80mm' } })
  await untilAllIsSent(till)
  const ofShop = await till.evaluate<[string, string][]>('Object.entries(localStorage)')
  await inPage(till, (app, pin) => void app.forceLogoutStoreAccountWithOwnerPin(pin), owner.pin)
  await till.getByText('Ya, hapus lokal & logout').click()
  await till.locator(LOGIN).waitFor()

  await till.goto('/privacy.html')
  await till.evaluate((entries) => {
    // Writes the shop's old keys over the present ones, as if the logout had not reached
    // localStorage.
    for (const [key, text] of entries) localStorage.setItem(key, text)
  }, ofShop)
  await till.goto('/?from=owner').catch(() => {})
  const paper = () => inPage(till, ({ pos }) => [pos.settings.storeId, pos.settings.paperWidth]).catch(() => 'loading')
  // The store is gone, but the paper width stays, since it belongs to the device and not to the
  // shop.
  await expect.poll(paper).toEqual(['STR-GUEST', '80mm'])
  await till.locator(LOGIN).waitFor()
  expect(await everythingOn(till)).not.toMatch(new RegExp([owner.name, kopi.name, owner.pin].join('|')))
  expect(await till.evaluate('JSON.stringify(localStorage)')).not.toContain(STORE_ID)

  // The same store may log in again after this, and a further reload must keep it.
  await logIn(till, STORE_ID, owner.pin)
  await till.locator(LOGIN).waitFor({ state: 'hidden' })
  await till.reload()
  await untilLoaded(till)
  expect(await inPage(till, ({ pos }) => pos.settings.storeId)).toBe(STORE_ID)
})

test('a second tab waits for the owner, and then knows what the first has sold', async ({ openShop, backend }) => {
  const first = await openShop()
  await first.reload()
  // The first tab has to hold the till before the second opens; otherwise either of them could
  // become the primary one.
  await expect.poll(() => inPage(first, (app) => app.sessionGuard?.isPrimaryInstance)).toBe(true)
  const second = await openTab(first.context())
  await second.locator(OTHER_TAB).waitFor()
  // Sold after the second tab has loaded, so that tab can know of the sale only by reading the
  // records again when it takes over.
  await sell(first, 'TRX-1', [kopi, 3])

  // Typed without choosing a field, which works only if the dialog has put the focus in its PIN
  // field.
  await second.keyboard.type('000000')
  await second.click('#sq-btn-submit-pin')
  await second.getByText('PIN Owner salah!').waitFor()
  await second.fill('#sq-owner-pin-input', TEST_STORE.pin)
  await second.click('#sq-btn-submit-pin')
  await second.locator(OTHER_TAB).waitFor({ state: 'hidden' })
  await first.getByText('Sesi Kasir Dialihkan ke Tab Lain di Komputer Ini').waitFor()
  expect(await inPage(second, ({ pos }) => pos.transactions.map(({ id }) => id))).toEqual(['TRX-1'])

  // Both tabs sync, the replaced one included. The stock must still fall by exactly 3: not sent
  // back to its old figure, nor reduced twice.
  await inPage(first, (app) => app.syncToSupabase(true))
  await inPage(second, (app) => app.syncToSupabase(true))
  await untilAllIsSent(second)
  expect(await backend.primary.rows('products')).toContainEqual(
    expect.objectContaining({ id: kopi.id, stock: kopi.stock - 3 }),
  )
})

test('a second tab takes the right PIN also while the server is out of reach', async ({ openShop, errors }) => {
  errors.allow(/ERR_FAILED/)
  // The PIN is also in the device's settings, which is what it can be compared with when the
  // server gives no answer.
  const first = await openShop({ settings: { supervisorPin: owner.pin } })
  await expect.poll(() => inPage(first, (app) => app.sessionGuard?.isPrimaryInstance)).toBe(true)
  const second = await openTab(first.context())
  await second.locator(OTHER_TAB).waitFor()
  await second.route('**/rpc/verify_store_pin', (route) => route.abort())
  await second.fill('#sq-owner-pin-input', '000000')
  await second.click('#sq-btn-submit-pin')
  // A wrong PIN reports the silent server instead of being accepted, so losing the connection
  // doesn't open the till to just anyone.
  await second.getByText('Server tidak menjawab').waitFor()
  await second.fill('#sq-owner-pin-input', owner.pin)
  await second.click('#sq-btn-submit-pin')
  await second.locator(OTHER_TAB).waitFor({ state: 'hidden' })
})

test.for([
  ['where the browser has no locks', 'delete Navigator.prototype.locks'],
  ['that is a duplicate of the first', "if (location.host) sessionStorage.drovi_pos_tab_id = 'TAB-SAME'"],
] as const)('a second tab %s leaves the till where it is', async ([, script], { openShop }) => {
  const first = await openShop()
  // An init script affects documents loaded after it is added, hence the reload of the first tab.
  await first.context().addInitScript(script)
  await first.reload()
  const isTill = (tab: Page) => inPage(tab, (app) => app.sessionGuard?.isPrimaryInstance)
  await expect.poll(() => isTill(first)).toBe(true)
  const second = await openTab(first.context())
  await second.locator(OTHER_TAB).waitFor()
  expect([await isTill(first), await isTill(second)]).toEqual([true, false])
})

test('a change of staff reaches the other device at once, also after a cut and after a failover', async ({
  openShop,
  backend,
  errors,
}) => {
  errors.allow(/WebSocket/)
  const [here, there] = [await openShop(), await openShop()]
  // The tick would bring the change as well, only later.
  for (const till of [here, there]) await inPage(till, (app) => app.syncRepository.stopAutoSync())
  // The app's console line is the sign that the channel is live. A change made before it could be
  // missed, and with the tick stopped nothing would fetch it later.
  const joined = (till: Page) => till.waitForEvent('console', (line) => line.text().endsWith('channel: SUBSCRIBED'))
  const afterBothRejoin = (trouble: () => Promise<unknown>) => Promise.all([joined(here), joined(there), trouble()])
  const expectToArrive = async (name: string) => {
    await inPage(
      here,
      async ({ pos, syncToSupabase }, name) => {
        // The fresh updatedAt marks this as the newer version of the employee.
        Object.assign(pos.employees[0] ?? {}, { name, updatedAt: new Date().toISOString() })
        await pos.saveEmployees()
        await syncToSupabase(true)
      },
      name,
    )
    await expect.poll(() => inPage(there, ({ pos }) => pos.employees.map(({ name }) => name))).toContain(name)
  }
  const focusBoth = () => Promise.all([here, there].map((till) => till.evaluate("dispatchEvent(new Event('focus'))")))
  await afterBothRejoin(focusBoth)
  await afterBothRejoin(() => backend.primary.cutSockets())
  await expectToArrive('Nama Baru')

  // Goes to the mirror and back, waiting for a new subscription both times, so that the second
  // change tests the channel opened after the return.
  await Promise.all([joined(there), inPage(there, (app) => app.connectionManager.switchToCloudMirror())])
  await Promise.all([joined(there), inPage(there, (app) => app.connectionManager.switchToPrimary())])
  await expectToArrive('Nama Lain')
})

test("a second tab can't hand the device to another store over the first one's unsent sale", async ({
  openShop,
  backend,
  errors,
}) => {
  errors.allow(/status of 400/)
  const otherId = await addStore(backend, '6285700002222', '864200')
  const first = await openShop()
  await untilAllIsSent(first)
  const second = await openTab(first.context())
  // Declines to take over the till; the second tab then offers the login form used below.
  await second.click('#sq-btn-close-tab')
  // Keeps the first tab's sale unsent, so the change of store must fail although the PIN is right.
  await backend.primary.refuse({ method: 'POST', path: '/rest/v1/transactions' }, 400)
  await sell(first, 'TRX-1', [kopi, 3])
  await logIn(second, otherId, '864200')
  await second.getByText('Gagal berganti toko').waitFor()

  await backend.primary.recover()
  await inPage(first, (app) => new app.KlerkRepository().saveClosing(0))
  await inPage(first, (app) => app.syncToSupabase(false))
  await untilAllIsSent(first)
  // Not awaited yet, because the switch stops at the confirmation and the owner's approval given
  // below. The first tab must reload as well, or it would go on working for the former store.
  const isSwitched = Promise.all([first.waitForEvent('load'), switchTo(second, otherId, '864200')])
  await second.getByText('Ya, logout').click()
  await approve(second, owner)
  await isSwitched
  expect(await everythingOn(second)).not.toMatch(new RegExp(`${STORE_ID}|TRX-1|${kopi.name}`))
})

test("an open owner page doesn't lock the till out, and has none of its dialogs", async ({ openShop }) => {
  const page = await openShop()
  await page.goto('/owner.html?from=vel')
  // Waits until the owner page's own code has run, so that it had its chance to claim the till
  // before the till opens.
  await page.waitForFunction(() => 'storeAuthService' in globalThis)
  const till = await openTab(page.context())
  await expect.poll(() => inPage(till, (app) => app.sessionGuard.isPrimaryInstance)).toBe(true)
  expect(await inPage(page, (app) => [app.sessionGuard.isInitialized, 'loginWithStorePin' in app])).toEqual([
    false,
    false,
  ])
})
