/*
 * Checks PINs against a test backend for the case that they were set on another device and this
 * till doesn't know them. The backend gets the new PIN, the shop is opened with an empty or older
 * one, and the PIN is typed at the login, the approval dialog or the drawer's unlock prompt. A
 * confirmed PIN is kept, so several tests then go offline and use it again. Others make sure that
 * a missing answer is never reported as a wrong PIN.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { TEST_STORE, testBackend } from '../../../test/support/backend.js'
import {
  answerInWriting,
  approveAs,
  click,
  fill,
  mountPage,
  signInAs,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { cashier, owner, reloadShop, STORE_ID, storeHead, testShop } from '../../../test/support/shop.js'
import { holdAnswer } from '../../../test/support/sync.js'
import { formatLocalIsoDate, pinMatches, STORAGE_KEYS } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { getOwnerFallbackPins } from '../owner_pin.js'
import { lockCashierScreen } from './screen_lock.js'

const sale = { id: 'TRX-1', date: formatLocalIsoDate(), cashierNik: cashier.nik, terminalId: 'K1', klerkId: null }

test("a cashier's PIN from another device is confirmed once and then works offline", async () => {
  const { primary } = await testBackend()
  await primary.insert('employees', [{ store_id: STORE_ID, nik: cashier.nik, pin: '8642' }])
  await testShop({ user: null, employees: [owner, { ...cashier, pin: '' }] })
  // `verify_employee_pin` gives a verdict only to a request with a token, so the store needs a
  // session first. Without one, even 0000 would count as unanswered and not as wrong.
  await lookup('storeAuthService')?.reauthenticateWithPin(STORE_ID, TEST_STORE.pin)
  mountPage()
  await signInAs({ ...cashier, pin: '0000' })
  expect(textOf('login-error-msg')).toContain('PIN keamanan salah!')
  await signInAs({ ...cashier, pin: '8642' })
  expect(pinMatches('8642', pos.currentUser?.pin)).toBe(true)

  await reloadShop()
  // The PIN came from the backend and is saved with `markDirty: false`, so it leaves nothing to
  // send.
  expect(pos._employeesDirty).toBe(false)
  // From here on, 8642 can only be confirmed by what the first sign-in has stored.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await lockCashierScreen()
  await signInAs({ ...cashier, pin: '8642' })
  expect(pos.currentUser?.nik).toBe(cashier.nik)
})

test("the store's PIN, changed elsewhere, becomes the owner's", async () => {
  await testBackend()
  // Both the owner's record and the stored licence hold the old 0101, so the typed PIN fails on
  // the device and only the backend can confirm it.
  await testShop({
    user: null,
    employees: [{ ...owner, pin: '0101' }],
    storage: { [STORAGE_KEYS.LICENSE]: { storeId: STORE_ID, pin: '0101' } },
  })
  mountPage()
  await signInAs({ ...owner, pin: TEST_STORE.pin })
  // The set shrinks to one value only if the signed-in owner and all the fallback PINs have the
  // new PIN.
  expect(new Set([pos.currentUser?.pin, ...getOwnerFallbackPins()])).toEqual(new Set([TEST_STORE.pin]))
  // The backend has just confirmed it, so there is nothing to send before a logout.
  expect([pos._employeesDirty, pos._settingsDirty]).toEqual([false, false])
})

test('a wrong PIN is refused at once, whatever the line does, where the device knows those of all officials', async () => {
  await testBackend()
  // The unclosed sale is what locks the drawer further down, where the unlock prompt is needed.
  await testShop({ transactions: [sale] })
  mountPage()
  // Spied on after the page is up, so that only requests made by the PIN checks count. With no
  // official whose PIN is unknown, there is nobody to ask about and the refusal comes without a
  // request.
  const asked = vi.spyOn(globalThis, 'fetch')
  await withRight({ action: 'CASH_DROP', prompt: 'Setor' }, vi.fn())
  await expect(approveAs({ ...owner, pin: '0000' })).rejects.toThrow('salah!')
  await lockCashierScreen()
  click('[data-pos-action="unlock-cashier-override"]')
  await answerInWriting('0000')
  await expect.poll(toastText).toContain('PIN Pejabat Toko salah')
  expect(asked).not.toHaveBeenCalled()
})

describe("a store head's PIN that this device doesn't know", () => {
  let backend: Awaited<ReturnType<typeof testBackend>>

  // The device knows the store head but has no PIN for her, while the backend holds 8642. The sale
  // keeps the drawer lockable in the tests that need it.
  beforeEach(async () => {
    backend = await testBackend()
    await backend.primary.insert('employees', [{ store_id: STORE_ID, nik: storeHead.nik, pin: '8642' }])
    await testShop({ employees: [owner, { ...storeHead, pin: '' }, cashier], transactions: [sale] })
    await lookup('storeAuthService')?.reauthenticateWithPin(STORE_ID, TEST_STORE.pin)
    mountPage()
  })

  // The official is found by the PIN and not by the chosen name: with Budi chosen, her PIN
  // approves and `run` receives her record. The second approval is offline and works because the
  // first has stored the PIN.
  test('approves, whoever is chosen in the list', async () => {
    const run = vi.fn()
    const ask = () => withRight({ action: 'CASH_DROP', prompt: 'Setor' }, run)
    await ask()
    await expect(approveAs({ ...owner, pin: '0000' })).rejects.toThrow(/PIN Pejabat untuk Budi \(OWNER\) salah!/)
    await approveAs({ ...owner, pin: '8642' })
    expect(run.mock.lastCall).toMatchObject([{ nik: storeHead.nik }])

    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    await ask()
    await approveAs({ ...owner, pin: '8642' })
    expect(run).toHaveBeenCalledTimes(2)
  })

  test('is taken at once while the line still ponders a mistyped one', async () => {
    const { held } = holdAnswer('POST', 'rpc/verify_employee_pin')
    const run = vi.fn()
    await withRight({ action: 'CASH_DROP', prompt: 'Setor' }, run)
    // Two digits are swapped, and the backend's answer to this PIN is held back. The corrected PIN
    // must not have to wait for it.
    fill('auth-supervisor-pin', '8624')
    click('btn-supervisor-approve')
    await held
    fill('auth-supervisor-pin', '8642')
    // Gives the page one frame to react to the changed field before the next approval.
    await new Promise(requestAnimationFrame)
    await approveAs({ ...storeHead, pin: '8642' })
    // Exactly one run: the mistyped PIN must not add an approval of its own.
    expect(run).toHaveBeenCalledOnce()
  })

  // Her PIN under the cashier's NIK is a takeover, not a sign-in as the cashier.
  test('signs her in at the locked NIK', async () => {
    await lockCashierScreen()
    await signInAs({ ...cashier, pin: '8642' })
    expect(pos.activeShift).toMatchObject({ cashierNik: storeHead.nik, takenOverFrom: cashier.nik })
  })

  test('unlocks the drawer', async () => {
    await lockCashierScreen()
    click('[data-pos-action="unlock-cashier-override"]')
    await answerInWriting('8642')
    await expect.poll(toastText).toContain('Gembok dibuka oleh Dewi')
  })

  // Neither answer says whether the PIN is right, so the text must speak of the missing answer.
  // Calling the PIN wrong would mislead somebody who typed it correctly.
  test.each([
    ['the server fails to answer', new Response('', { status: 503 })],
    ["a hot spot's login page answers", new Response('<html>')],
  ])('is not called wrong when %s', async (_, answer) => {
    // A response body can be read only once, so each request gets its own copy.
    vi.spyOn(globalThis, 'fetch').mockImplementation(async () => answer.clone())
    // Failed requests may move the connection to the mirror, which would carry over into later
    // tests.
    onTestFinished(() => lookup('connectionManager')?.switchToPrimary())
    await withRight({ action: 'CASH_DROP', prompt: 'Setor' }, vi.fn())
    await expect(approveAs({ ...storeHead, pin: '8642' })).rejects.toThrow('server tidak menjawab')
    click('[data-pos-action="cancel-supervisor-auth"]')
    await lockCashierScreen()
    await signInAs({ ...cashier, pin: '8642' })
    expect(textOf('login-error-msg')).toContain('server tidak menjawab')
    // The cashier's own PIN is known to the device, so she gets in although the server still
    // fails.
    await signInAs(cashier)
    expect(pos.currentUser?.nik).toBe(cashier.nik)
  })
})
