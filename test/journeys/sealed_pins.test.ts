/*
 * Walks a till through sign-in, approval, a PIN change, a backup and the owner page, and checks
 * that no PIN can be read from what these leave behind. The first test gathers console lines,
 * request addresses, page contents, a printed slip and the backup in one array and searches them
 * together at the end. The other two change what sealing rests on: a new salt while the backend
 * fails, and a deleted vault database. Sealing runs in the background, so each test waits for it
 * before it goes on.
 */
import { readFile } from 'node:fs/promises'
import { expect } from 'vitest'
import { pinDigest, STORAGE_KEYS } from '../../src/domain/index.js'
import { VAULT_DB_NAME } from '../../src/store/disk/schema.js'
import { approve, openShift, signIn, untilAllIsSent } from './support/counter.js'
import { cashier, everythingOn, inPage, kopi, openTill, owner, STORE_ID, storeHead, test } from './support/fixture.js'
import { openOwnerPage, signInAsOwner } from './support/owner.js'
import { plugInPrinter } from './support/printer.js'

/**
 * ANY_PIN is built from these very objects, so a person who joins a test with some other PIN must
 * be added there too, or a leak of that PIN goes unnoticed.
 */
const sari = { ...cashier, pin: '583917' }
const dewi = { ...storeHead, pin: '702648' }
const NEW_PIN = '419375'
/** On their own: the digits may turn up inside a time or a token. */
const ANY_PIN = new RegExp(`(?<![\\w.])(${[owner.pin, sari.pin, dewi.pin, NEW_PIN].join('|')})(?!\\w)`)

test('sealed PINs open all that they did, and stand nowhere', async ({ openShop, backend, errors }) => {
  errors.allow(/ERR_INTERNET_DISCONNECTED/)
  const till = await openShop({ user: null, employees: [owner, sari, dewi] })
  const seen: string[] = []
  till.on('console', (message) => seen.push(message.text()))
  // Only the address is kept. The bodies do carry PINs, as the checks on `pin` and `p_pin` below
  // expect.
  till.on('request', (request) => seen.push(request.url()))
  // What is typed into a field lives in its `value` property, which the serialised page does not
  // show, so the fields are read one by one besides the content.
  const look = async () => {
    const typed = await inPage(till, () => [...document.querySelectorAll('input')].map(({ value }) => value))
    seen.push(await till.content(), ...typed)
  }
  const untilSealed = () => expect.poll(() => everythingOn(till)).not.toMatch(ANY_PIN)
  await untilSealed()
  await openTill(till)

  await signIn(till, sari)
  await openShift(till, 100_000)

  const takeSlip = await plugInPrinter(till)
  await inPage(till, (app) => app.openVelModal('vel-modal-cashdrop'))
  await approve(till, dewi)
  await till.fill('#vel-cashdrop-amount', '20000')
  await till.click('[data-pos-action="save-vel-cashdrop"]')
  await approve(till, dewi)
  seen.push(await takeSlip())
  await look()

  // Offline, so that the new PIN is sealed before the push, which then needs the background login too.
  await till.context().setOffline(true)
  const change = (pins: [string, string]) => inPage(till, (app, pins) => app.saveVelSelfPin(...pins), pins)
  // The digest of the right PIN must not pass for the PIN itself; only the typed digits in the
  // next line may change it.
  expect(await change([pinDigest(sari.pin), NEW_PIN])).toMatchObject({ success: false })
  expect(await change([sari.pin, NEW_PIN])).toMatchObject({ success: true })
  await untilSealed()
  // With the store's login gone, coming back online calls for a new one, for which the till must
  // get the owner's PIN out of its seal.
  await inPage(till, ({ storeAuthService, pos }) => storeAuthService.clear(pos.settings.storeId))
  await backend.primary.handle('DELETE /__test/log')
  await till.context().setOffline(false)
  await openTill(till)
  // A body may be one object or a list of rows; `flatMap` brings both to single entries, so the
  // same helper serves the employees push and the login call.
  const bodiesOf = async (name: string) =>
    (await backend.primary.requests()).filter(({ path }) => path === `/rest/v1/${name}`).flatMap(({ body }) => body)
  await expect
    .poll(() => bodiesOf('employees'))
    .toContainEqual(expect.objectContaining({ nik: sari.nik, pin: NEW_PIN }))
  expect(await bodiesOf('rpc/store_login')).toContainEqual(expect.objectContaining({ p_pin: owner.pin }))

  await inPage(till, ({ pos }) => pos.saveCurrentUser(pos.employees[0] ?? null))
  // The wait for the download starts before the backup is asked for, since an event that fires
  // earlier would be missed.
  const [backup] = await Promise.all([
    till.waitForEvent('download'),
    inPage(till, (app) => app.downloadDatabaseBackup()),
  ])
  const file = await readFile(await backup.path(), 'utf8')
  expect(file).toContain(kopi.name)
  // ANY_PIN finds plain digits only, so the digest needs a check of its own. The product name
  // above proves that the file has contents at all.
  expect(file).not.toContain(pinDigest(owner.pin))
  seen.push(file)

  await inPage(till, (_, key) => sessionStorage.setItem(key, 'vel'), STORAGE_KEYS.ACCESS_SOURCE)
  await backend.primary.handle('DELETE /__test/log')
  await signInAsOwner(await openOwnerPage(till, '?from=vel'), owner.pin)
  expect(await bodiesOf('rpc/store_login'), 'the device itself knows the PIN').toEqual([])
  await look()

  // Each text yields the PIN found in it or nothing, so a failure names the leaked PIN instead of
  // printing whole pages.
  expect([...seen, await everythingOn(till)].flatMap((text) => ANY_PIN.exec(text)?.[0] ?? [])).toEqual([])
})

test('a changed salt locks nobody out of a till whose backend is away', async ({ openShop, backend, errors }) => {
  errors.allow(/\/rest\/v1\//)
  // Requests that a service worker handles would slip past the routes set below.
  const till = await openShop({ user: null, employees: [owner, sari] }, { serviceWorkers: 'block' })
  await expect.poll(() => everythingOn(till)).not.toMatch(ANY_PIN)

  await till.route('**/rest/v1/**', (route) => route.abort())
  // Fetched by the test process, not by the page, so the route below does not touch it. The
  // statement appended there runs last and replaces the salt.
  const settings = await (await fetch(`${backend.address}/deployment.js`)).text()
  await till.route('**/deployment.js', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: `${settings};VELMORAN_DEPLOYMENT.pinSalt = 'another'` }),
  )
  await openTill(till)
  // Sealing is asked for under the new salt before Sari signs in, so the sign-in shows that her
  // PIN still opens, with every REST call aborted.
  await inPage(till, ({ pos }) => pos.pinSealer?.seal())
  await signIn(till, sari)
  expect(await everythingOn(till)).not.toMatch(ANY_PIN)
})

test("a till that has lost its vault sends no digest, and the owner's sign-in lets it log in again", async ({
  openShop,
  backend,
  errors,
}) => {
  errors.allow(/status of 401/)
  const till = await openShop({ user: null, employees: [owner, sari] })
  await expect.poll(() => everythingOn(till)).not.toMatch(ANY_PIN)
  // Away from the till, which may log in again at any moment.
  const loseToken = async () => {
    await till.goto('/privacy.html')
    const keys = [STORAGE_KEYS.STORE_AUTH, STORAGE_KEYS.STORE_AUTH_PREFIX + STORE_ID]
    for (const key of keys) await till.evaluate((key) => localStorage.removeItem(key), key)
  }
  await loseToken()
  // A database is deleted only once its connections are closed, so this has to come after
  // `loseToken` has left the till's page.
  await till.evaluate(
    (vault) => new Promise((deleted) => indexedDB.deleteDatabase(vault).addEventListener('success', deleted)),
    VAULT_DB_NAME,
  )
  await openTill(till)
  await signIn(till, owner)
  // The owner's typed PIN has brought a record back. Waiting for it keeps the next loss of the
  // token from coming too early.
  await expect.poll(() => everythingOn(till)).toContain(`{"digest":"${pinDigest(owner.pin)}"`)

  await loseToken()
  // Marks the end of the log so far, so that a login sent before the second loss cannot satisfy
  // the poll below.
  const earlier = (await backend.primary.requests()).length
  await openTill(till)
  const sent = async (from = 0) => JSON.stringify((await backend.primary.requests()).slice(from))
  await expect.poll(() => sent(earlier)).toContain(`"p_pin":"${owner.pin}"`)
  await untilAllIsSent(till)
  // Without an argument the whole log is searched, from the first request on, and only after the
  // queue has emptied, so that a late push is included.
  expect(await sent()).not.toMatch(new RegExp([owner.pin, sari.pin].map(pinDigest).join('|')))
})
