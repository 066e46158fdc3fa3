/*
 * Runs tills against a primary backend and a mirror to see which PIN counts after it was changed
 * here, at another till or directly in the database. The tests sync, change a PIN, break or
 * restore an endpoint, and then try the old and the new PIN at the sign-in, in the supervisor's
 * dialog or at the backend itself. Order matters throughout: what a till accepts depends on what
 * it had synced or been told before the break.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { TEST_STORE } from '../../../test/support/backend.js'
import { approveAs, mountPage, signInAs, textOf } from '../../../test/support/page.js'
import { cashier, owner, STORE_ID, shiftOf, storeHead, testShop } from '../../../test/support/shop.js'
import { connectedShop, syncNow } from '../../../test/support/sync.js'
import { STORAGE_KEYS } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { withRight } from '../../shell/rights.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { storeActiveShift } from '../../store/state/active_shift.js'
import { pos } from '../../store/state/pos.js'
import { requestOwnerPin } from '../approval/supervisor_dialog.js'
import { employeeModalWidget } from '../employees/employee_widget.js'
import { saveSelfPin } from '../own_pin/own_pin_dialog.js'
import { lockCashierScreen } from './screen_lock.js'

/**
 * Refusing this path alone stops the function calls, while the requests for tables still get
 * through.
 */
const RPC = { path: '/rest/v1/rpc/' }
const newPin = '864209'

// The old PIN has to fail in three places: as proof for a new PIN, at the sign-in and in the
// supervisor's dialog. It counts again only while no endpoint can deny it.
test('a PIN that was changed at the other till ends the old one here', async () => {
  const { primary, mirror } = await connectedShop({ user: storeHead })
  onTestFinished(() => lookup('connectionManager')?.switchToPrimary())
  mountPage()
  await syncNow()
  // Dated a minute ahead, so the change is later than the row this till has just synced.
  await primary.sql("update employees set pin = $1, updated_at = now() + interval '1 minute' where nik = $2", [
    newPin,
    storeHead.nik,
  ])
  await syncNow()

  // Whoever has seen the old one could make it the new one again.
  expect(await saveSelfPin(storeHead.pin, '975310')).toMatchObject({ success: false, message: 'PIN lama salah!' })
  await lockCashierScreen()
  await signInAs(storeHead)
  expect(textOf('login-error-msg')).toContain('PIN keamanan salah!')
  const run = vi.fn()
  // Each call opens the dialog for one approval, and `run` counts the approvals that went through.
  const ask = () => withRight({ action: 'CASH_DROP', prompt: 'Setor' }, run)
  await ask()
  await expect(approveAs(storeHead)).rejects.toThrow('salah!')

  // Without an answer the shop must go on. The mirror has no PIN at first, then the old one.
  await primary.refuse(RPC, 503)
  // Answers the dialog that is still open from the refused attempt, so there is no new `ask`
  // before it.
  await approveAs(storeHead)
  await mirror.insert('employees', [{ nik: storeHead.nik, pin: storeHead.pin }])
  await ask()
  await approveAs(storeHead)
  await mirror.refuse(RPC, 503)
  await ask()
  await approveAs(storeHead)
  // One approval each with the mirror lacking the PIN, with the mirror holding the old one, and
  // with both endpoints refusing.
  expect(run).toHaveBeenCalledTimes(3)

  await Promise.all([primary.recover(), mirror.recover()])
  lookup('connectionManager')?.switchToPrimary()
  await ask()
  await expect(approveAs(storeHead)).rejects.toThrow('salah!')
  await approveAs({ ...storeHead, pin: newPin })
  // Without a line the till has to decide from what it keeps, and that must be the new PIN by now.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await ask()
  await expect(approveAs(storeHead)).rejects.toThrow('salah!')
  await approveAs({ ...storeHead, pin: newPin })
  // The three from the outage, then one with the new PIN online and one offline.
  expect(run).toHaveBeenCalledTimes(5)
})

// The mirror's outdated answer may open the till during an outage, but the till must not carry
// that PIN back to the primary.
test('an old PIN that the mirror still has lets in until the primary is back, and never replaces the new one there', async () => {
  const { primary, mirror } = await connectedShop({ user: owner, shift: null })
  onTestFinished(() => lookup('connectionManager')?.switchToPrimary())
  mountPage()
  await syncNow()
  await mirror.insert('employees', [{ nik: cashier.nik, pin: cashier.pin }])
  const change = "update employees set pin = $1, updated_at = now() + interval '1 minute' where nik = $2"
  await primary.sql(change, [newPin, cashier.nik])
  await syncNow()
  await lockCashierScreen()
  await signInAs({ ...cashier, pin: newPin })
  await lockCashierScreen()
  await primary.refuse({ path: '/rest/v1/' }, 503)
  await signInAs(cashier)
  expect(pos.currentUser?.nik).toBe(cashier.nik)

  await primary.recover()
  const { employees } = pos
  // Stamps every employee far in the future, so this till's rows look newer than the primary's. If
  // the old PIN travelled with them, the next sync would overwrite the new one.
  await pos.saveRecords({ employees: employees.map((each) => ({ ...each, updatedAt: '2099-01-01T00:00:00.000Z' })) })
  await syncNow()
  expect((await primary.rows('employees')).find(({ nik }) => nik === cashier.nik)).toMatchObject({ pin: newPin })
  await lockCashierScreen()
  await signInAs(cashier)
  // Both are compared at once, so a failure shows who got in as well as the message.
  expect([pos.currentUser, textOf('login-error-msg')]).toEqual([null, expect.stringContaining('PIN keamanan salah!')])
})

type Endpoint = Awaited<ReturnType<typeof connectedShop>>['primary']

const EVERYTHING = { path: '/rest/v1/' }

// Two states of the mirror times three failures of the primary make six cases.
describe.each([
  ['is up', () => {}],
  ['is down', (mirror: Endpoint) => mirror.refuse(EVERYTHING, 503)],
])('while the mirror %s', (_, breakMirror) => {
  // The primary's answer comes late, is an error or never comes, and the sign-in has to cope with
  // each.
  test.each([
    ['is slow', (primary: Endpoint) => primary.delay(EVERYTHING, 600_000)],
    ['refuses', (primary: Endpoint) => primary.refuse(EVERYTHING, 503)],
    ['is away', (primary: Endpoint) => primary.loseRequests(EVERYTHING)],
  ])('whoever has closed a shift is let in the next morning, though the primary %s', async (_, breakPrimary) => {
    const { primary, mirror } = await connectedShop({ user: storeHead })
    onTestFinished(() => lookup('connectionManager')?.switchToPrimary())
    lookup('storeAuthService')?.clear()
    mountPage()
    await syncNow()
    // Both employees close a shift, as the cashier signs in later and the store head approves.
    for (const user of [storeHead, cashier]) {
      pos.saveCurrentUser({ ...user })
      storeActiveShift(pos, shiftOf(user))
      await klerkRepository.saveClosing(0)
      const rowOf = async () => (await primary.rows('employees')).find(({ nik }) => nik === user.nik)
      // Polled, because the closed shift may reach the primary after `saveClosing` has returned.
      await expect.poll(rowOf).toMatchObject({ shift_status: 'CLOSED' })
    }
    await syncNow()
    await lockCashierScreen()

    // Broken only after the last sync and the lock, so the till has had its chance to learn both
    // PINs.
    await Promise.all([breakPrimary(primary), breakMirror(mirror)])
    // An outage must not let in just any PIN.
    await signInAs({ ...cashier, pin: '1112' })
    expect([pos.currentUser, textOf('login-error-msg')]).toEqual([null, expect.stringContaining('PIN')])
    await signInAs(cashier)
    expect(pos.currentUser?.nik).toBe(cashier.nik)
    const run = vi.fn()
    await withRight({ action: 'CASH_DROP', prompt: 'Setor' }, run)
    await approveAs(storeHead)
    expect(run).toHaveBeenCalledOnce()
  })
})

// This till starts with the former PIN in both the owner's record and the stored licence, while
// the backend knows another.
test("the owner's old PIN ends when the backend refuses it for the store's login", async () => {
  await connectedShop()
  const former = { ...owner, pin: '0101' }
  await testShop({
    employees: [former, storeHead],
    storage: { [STORAGE_KEYS.LICENSE]: { storeId: STORE_ID, pin: former.pin } },
  })
  mountPage()
  // The backend's refusal has to come first: the steps after it expect the till to have dropped
  // the former PIN.
  expect(await lookup('storeAuthService')?.silentLogin('', true)).toBe(false)
  expect(await lookup('forceLogoutStoreAccountWithOwnerPin')?.(former.pin)).toBe(false)
  // Not awaited here, since it settles only once the dialog is answered; awaiting it at this point
  // would hang the test.
  const isOwnerThere = requestOwnerPin('Keluar')
  await expect(approveAs(former)).rejects.toThrow('PIN OWNER salah!')
  await approveAs({ ...owner, pin: TEST_STORE.pin })
  expect(await isOwnerThere).toBe(true)
  // The PIN that the backend confirmed has become the till's own setting.
  expect(pos.settings.supervisorPin).toBe(TEST_STORE.pin)
})

test("the owner's PIN that was changed without a line is the store's with the next sync", async () => {
  const { primary } = await connectedShop({ user: owner })
  lookup('storeAuthService')?.clear()
  mountPage()
  await syncNow()
  // The change has to succeed here although the primary can't take it yet; it reaches the store's
  // login with the sync after `recover`.
  await primary.refuse(RPC, 503)
  expect(await saveSelfPin(owner.pin, newPin)).toMatchObject({ success: true })
  // The mirror answers, and lets nobody in by the new one.
  expect(await lookup('storeAuthService')?.silentLogin('', true)).toBe(false)
  const isOwnerThere = requestOwnerPin('Keluar')
  await approveAs({ ...owner, pin: newPin })
  expect(await isOwnerThere).toBe(true)
  await primary.recover()
  await syncNow()
  // Asks the primary without a signed-in session, so the answer depends on the PIN alone.
  const isStorePin = async (pin: string) =>
    (await primary.anon.call('verify_store_pin', { p_store_id: STORE_ID, p_pin: pin })).body
  expect([await isStorePin(newPin), await isStorePin(owner.pin)]).toEqual([{ success: true }, { success: false }])
})

test('an owner who has a new PIN from the other till can change it here', async () => {
  const { primary } = await connectedShop({ user: owner })
  lookup('storeAuthService')?.clear()
  mountPage()
  await syncNow()
  const otherTill = await primary.signIn()
  // The other till changes the store's PIN by a function call, and this till hears of it only
  // afterwards.
  await otherTill.call('set_store_pin', { p_store_id: STORE_ID, p_pin: newPin, p_phone: null })
  // It ends this till's session, and the old PIN opens no other.
  await syncNow()
  expect(await saveSelfPin(newPin, '975310')).toMatchObject({ success: true })
  await syncNow()
  const { body } = await primary.anon.call('verify_store_pin', { p_store_id: STORE_ID, p_pin: '975310' })
  expect(body).toEqual({ success: true })
})

// Saving one employee must not send along a PIN that this till merely picked up for another.
test('a PIN that was learned from the backend undoes no later change of another till', async () => {
  const { primary } = await connectedShop({ user: owner, employees: [owner, { ...storeHead, pin: '' }, cashier] })
  lookup('storeAuthService')?.clear()
  mountPage()
  await syncNow()
  const changeElsewhere = (pin: string, minutes: number) =>
    primary.sql(`update employees set pin = $1, updated_at = now() + interval '${minutes} minutes' where nik = $2`, [
      pin,
      storeHead.nik,
    ])
  await changeElsewhere(newPin, 1)
  await lockCashierScreen()
  // No sync runs between the change and this sign-in, so the till learns the PIN while signing in.
  await signInAs({ ...storeHead, pin: newPin })
  expect(pos.currentUser?.nik).toBe(storeHead.nik)
  // A later change that this till hasn't seen when it saves the cashier's new name.
  await changeElsewhere('975310', 20)
  await pos.saveRecords({ employees: [{ ...cashier, name: 'Siti Baru', updatedAt: new Date().toISOString() }] })
  await syncNow()
  const rows = await primary.sql('select name, pin from employees where nik in ($1, $2) order by nik', [
    cashier.nik,
    storeHead.nik,
  ])
  // Rows are matched by position, so the cashier's `nik` has to sort before the store head's.
  expect(rows).toMatchObject([{ name: 'Siti Baru' }, { pin: '975310' }])
})

// The second `give` sends the same PIN as the first, yet it is a fresh decision and has to win
// over the 7788 set in between.
test('a PIN that is given once more holds, though another till has changed it since', async () => {
  const { primary } = await connectedShop({ user: owner })
  mountPage()
  const give = async (pin: string) => {
    const { nik, name } = cashier
    employeeModalWidget.editingNik = nik
    expect(await employeeModalWidget.saveEmployee({ nik, name, pin })).toMatchObject({ success: true })
    await syncNow()
  }
  await give(newPin)
  await primary.sql("update employees set pin = '7788', updated_at = now() where nik = $1", [cashier.nik])
  await syncNow()
  await give(newPin)
  expect(await primary.sql('select pin from employees where nik = $1', [cashier.nik])).toEqual([{ pin: newPin }])
  // Offline, the sign-in shows that this till holds the PIN too, not just the primary.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await lockCashierScreen()
  await signInAs({ ...cashier, pin: newPin })
  expect(pos.currentUser?.nik).toBe(cashier.nik)
})

test('an own PIN that is taken back holds, though the answer to the one between was lost', async () => {
  const { primary } = await connectedShop({ user: storeHead })
  mountPage()
  await syncNow()
  expect(await saveSelfPin(storeHead.pin, newPin)).toMatchObject({ success: true })
  await syncNow()
  // The request arrives and only its answer is lost, so this till can't tell whether the primary
  // has 7788.
  await primary.loseAnswers({ method: 'POST', path: '/rest/v1/employees' })
  expect(await saveSelfPin(newPin, '7788')).toMatchObject({ success: true })
  await syncNow()
  await primary.recover()
  // Equal to the last PIN whose saving was answered. A till that compared only with that one would
  // send nothing and leave 7788 in place.
  expect(await saveSelfPin('7788', newPin)).toMatchObject({ success: true })
  await syncNow()
  expect(await primary.sql('select pin from employees where nik = $1', [storeHead.nik])).toEqual([{ pin: newPin }])
})
