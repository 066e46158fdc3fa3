/*
 * Drives the sign-in and the opening of a shift through the mounted page, and checks both the
 * screen and what the disk holds afterwards. A test sets up a shop first and mounts the page on
 * it, then signs somebody in with a PIN. An owner or a resumed shift goes straight to the till,
 * while others come to the step that asks for the float. Reloads, power cuts and refused writes in
 * between show what outlasts the running page.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import { scanKeys, typeKeys } from '../../../test/support/keyboard.js'
import {
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  signInAs,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { storedPin } from '../../../test/support/pins.js'
import { scan } from '../../../test/support/selling.js'
import {
  cashier,
  failNextWrite,
  kopi,
  owner,
  reloadShop,
  STORE_ID,
  stored,
  storeHead,
  testShop,
  withPowerCut,
} from '../../../test/support/shop.js'
import { formatLocalIsoDate, STORAGE_KEYS, summarizeAttendanceShifts } from '../../domain/index.js'
import { openModal, topmostOverlay } from '../../shell/dialogs/overlays.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { beginOwnerSession } from '../../store/disk/owner_session.js'
import { openOwnerDashboardWithAuth } from '../approval/owner_dashboard.js'
import { isShiftActive } from './active_shift.js'
import { populateLoginEmployeeDropdown } from './login_form.js'
import { lockCashierScreen } from './screen_lock.js'
import { confirmOpenShiftAction, openShiftModalFromCart } from './shift_opening.js'

/**
 * The options are spread last, so a test can still name a user of its own.
 */
async function atSignIn(options: ShopOptions = {}) {
  const shop = await testShop({ user: null, ...options })
  mountPage()
  return shop
}

async function openShift(): Promise<void> {
  click('[data-pos-action="confirm-open-shift"]')
  // The click returns before the drawer is claimed and the clock-in written, and the shift counts
  // as active only after both.
  await expect.poll(isShiftActive).toBe(true)
}

test('a second press on the button that opens the shift clocks nobody in twice', async () => {
  await testShop({ shift: null })
  mountPage()
  // The pay key leads to the opening step, since the user is signed in but has no shift.
  press('F12')
  // An entry's id ends with the millisecond, and no two presses share one.
  let now = Date.now()
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now++)
  // The second call starts before the first can have finished, as two quick presses would.
  await Promise.all([confirmOpenShiftAction(), confirmOpenShiftAction()])
  clock.mockRestore()
  expect([isShiftActive(), (await stored('attendance')).length]).toEqual([true, 1])
})

test('goods scanned at the sign-in are refused aloud, and are no PIN', async () => {
  await atSignIn()
  // With the focus here, the scanner's keys would otherwise end up in the PIN field.
  element('login-employee-pin').focus()
  scanKeys(kopi.barcode)
  expect([fieldValue('login-employee-pin'), toastText()]).toEqual(['', 'Barcode tidak diproses'])
  typeKeys(cashier.pin)
  expect(fieldValue('login-employee-pin')).toBe(cashier.pin)
})

test('a cashier signs in, counts the float and sells; the shift outlasts a reload', async () => {
  await atSignIn()
  expect([textOf('btn-main-pay-desktop'), textOf('header-user-info')]).toEqual([
    expect.stringContaining('Masuk Kasir (NIK)'),
    'Belum Login Kasir',
  ])
  await signInAs(cashier)
  expect([textOf('step2-cashier-label'), fieldValue('login-employee-pin')]).toEqual(['Sari [NIK: 1001]', ''])
  click('[name="shift-choice"][value="2"]')
  // The letter is dropped and the digits stay, so this is a float of 150,000.
  fill('step2-initial-cash', '15a0000')
  // The opening step is already on top, so this press must change nothing. Filling the step anew
  // would write the drawer's cash over the typed 150,000.
  press('F12')
  await openShift()
  expect([toastText(), textOf('header-shift-info'), textOf('[data-desktop-shift-label]')]).toEqual([
    '✅ Shift 2 dibuka (Modal: Rp 150.000)',
    'Shift 2',
    'Shift 2 aktif',
  ])
  // With the shift open, the same key now complains about the empty cart instead.
  press('F12')
  expect(toastText()).toContain('Keranjang belanja masih kosong')
  scan(kopi)
  expect([element('btn-main-pay-desktop').dataset.state, textOf('pay-btn-total-desktop')]).toEqual([
    'ready',
    'Rp 5.000',
  ])

  const { pos } = await reloadShop()
  expect(pos.activeShift).toMatchObject({ shift: '2', initialCash: 150_000, cashierNik: '1001', terminalSlot: 'K1' })
  // The shift's name goes into the settings by saveSettings(false), so they aren't marked as
  // changed.
  expect([isShiftActive(), pos.settings.shiftName, pos._settingsDirty]).toEqual([true, 'Shift 2', false])
})

// A typed zero is a real float of 0. Only an empty field stands for the usual opening cash of
// 200,000.
test.each([
  ['0', 0],
  ['', 200_000],
])('a float that reads "%s" is %i', async (text, initialCash) => {
  const { pos } = await atSignIn()
  await signInAs(cashier)
  // Setting the value directly fires no input event, so the form reads exactly this text.
  Object.assign(element('step2-initial-cash'), { value: text })
  await openShift()
  expect(pos.activeShift?.initialCash).toBe(initialCash)
})

test('a float that was typed is offered again when its shift ends before the first sale', async () => {
  await atSignIn()
  await signInAs(cashier)
  fill('step2-initial-cash', '500000')
  await openShift()
  // Nothing was sold, so there is no drawer to close and the shift is cleared. The 500,000 lives
  // on in the settings, from which the next opening takes its float.
  await lockCashierScreen()
  await reloadShop()
  await signInAs(storeHead)
  expect(fieldValue('step2-initial-cash')).toBe('500.000')
})

test.each([
  ['nobody', () => {}],
  ['a cashier', () => signInAs(cashier)],
])('whoever has left is gone after a power cut, and %s has signed in since', async (_, since) => {
  await testShop({ user: owner, shift: null })
  mountPage()
  const { pos } = await withPowerCut(async () => {
    // The sign-out is awaited before its toast appears, so once the toast is up a restart can't
    // bring the owner back.
    await lockCashierScreen()
    expect(toastText()).toContain('telah dilogout')
    await since()
  })
  expect([pos.currentUser, isVisible('modal-employee-login')]).toEqual([null, true])
})

test('a disk that refuses the sign-out locks the till all the same', async () => {
  const { pos } = await testShop({ user: owner, shift: null })
  mountPage()
  await lockCashierScreen()
  await signInAs(owner)
  // Set only after the owner is in again, so that it is the sign-out that the disk refuses.
  failNextWrite()
  await lockCashierScreen()
  await reloadShop()
  expect([pos.currentUser, isVisible('modal-employee-login')]).toEqual([null, true])
})

test('whoever comes back from the owner page is the owner, though somebody had left the till before', async () => {
  const { pos } = await testShop({ user: owner, shift: null })
  mountPage()
  await lockCashierScreen()
  // The disk's last word is that nobody is signed in. The session of the owner page has to win
  // over that at the reload.
  beginOwnerSession(STORE_ID)
  sessionStorage.setItem(STORAGE_KEYS.OWNER_SESSION_ROLE, 'OWNER')
  await reloadShop()
  expect(pos.currentUser?.nik).toBe(owner.nik)
})

test('whoever has signed in while the object store was closed stays when it opens again', async () => {
  await testShop({ user: owner, shift: null })
  mountPage()
  await lockCashierScreen()
  vi.spyOn(console, 'warn').mockReturnValue()
  // The shop starts without its object store, so the cashier's sign-in can't be written there.
  const blocked = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new Error('diblokir')
  })
  const { pos } = await reloadShop()
  await signInAs(cashier)
  blocked.mockRestore()
  // A write that succeeds shows that the store is open again. What it last held was the owner's
  // sign-out, which must not throw out the cashier who came later.
  expect(await pos.saveRecords({ products: [kopi] })).toEqual({ success: true })
  await pos.loaded.all
  expect(pos.currentUser?.nik).toBe(cashier.nik)
})

test("another employee's PIN, even the owner's, signs nobody in", async () => {
  const { pos } = await atSignIn()
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  // The drawer isn't locked, so only the chosen cashier is a candidate. An official's PIN counts
  // in place of another's only at a locked drawer.
  await signInAs({ ...cashier, pin: owner.pin })
  expect([textOf('login-error-msg'), pos.currentUser]).toEqual(['PIN keamanan salah! Masukkan PIN yang sesuai.', null])
  // Escape must not be a way past the sign-in.
  press('Escape')
  expect(isVisible('modal-employee-login')).toBe(true)
})

test('a day has one clock-in, whose id no other store can make', async () => {
  const { pos } = await atSignIn()
  await signInAs(cashier)
  await expect.poll(() => textOf('badge-attendance-status')).toBe('1 Log Absen')
  await lockCashierScreen()
  // Whoever was last at the till is offered first.
  expect(fieldValue('login-employee-nik')).toBe(cashier.nik)
  await signInAs(cashier)
  await reloadShop()
  // The local date without its dashes, so 2026-07-04 becomes 20260704.
  const day = formatLocalIsoDate().replaceAll('-', '')
  // An array has to match in length too, so a second entry for the day would fail here. The
  // store's id keeps employee 1001 of one store apart from 1001 of another.
  expect(pos.attendance).toMatchObject([{ id: expect.stringContaining(`ABS-${STORE_ID}-${day}-1001-`), type: 'MASUK' }])
})

test('hours are counted in the shift that was worked: two in a day, and over a sign-in after midnight', async () => {
  // Only the date is faked. Polling needs timers that really run.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const at = (time: string) => vi.setSystemTime(`2026-07-${time}+07:00`)
  at('04T15:00:01')
  const { pos } = await atSignIn()
  await signInAs(cashier)
  await openShift()
  at('04T19:00:02')
  await klerkRepository.saveClosing(0)

  at('04T23:00:03')
  openShiftModalFromCart()
  await openShift()
  at('05T02:00:04')
  // Signs out without lockCashierScreen, which would also lock the drawer or clear the shift.
  pos.saveCurrentUser(null)
  openShiftModalFromCart()
  await signInAs(cashier)
  at('05T07:00:05')
  await klerkRepository.saveClosing(0)

  // From 15:00:01 to 19:00:02 are 240 whole minutes, and from 23:00:03 to 07:00:05 are 480. The
  // night shift keeps the date on which it began, and the sign-in at two neither splits nor
  // shortens it.
  expect(summarizeAttendanceShifts(await stored('attendance'))).toMatchObject([
    { date: '2026-07-04', shift: 'Shift 3', durationMinutes: 480 },
    { date: '2026-07-04', shift: 'Shift 2', durationMinutes: 240 },
  ])
})

test('an owner comes in without a shift, and the pay key then asks for one', async () => {
  await atSignIn()
  await signInAs(owner)
  expect(isVisible('modal-employee-login')).toBe(false)
  press('F12')
  expect(toastText()).toBe('⛔ Kasir belum dibuka! Silakan buka shift kasir terlebih dahulu.')
  // Standby closes the dialog without a shift but keeps the user, so the header still names the
  // owner.
  click('#modal-login-view-step2 footer [data-pos-action="close-shift-modal-to-standby"]')
  expect([isShiftActive(), textOf('header-user-info'), textOf('[data-desktop-shift-label]')]).toEqual([
    false,
    'Budi',
    'Shift belum dibuka',
  ])
})

test('a form that was opened over the opening of the shift leads back to that', async () => {
  await atSignIn()
  await signInAs(cashier)
  openModal('vel-modal-expense')
  fill('vel-expense-amount', 5000)
  fill('vel-expense-notes', 'Kresek')
  click('[data-pos-action="save-vel-expense"]')
  // The expense form lay on top, so the sign-in has to be raised above it again, although its
  // opening step was already shown beneath.
  expect(topmostOverlay()?.id).toBe('modal-employee-login')
})

test('unclosed sales resume a shift whose record is gone', async () => {
  // No closing has taken in this sale, as its klerkId is null, and it names the cashier only by
  // name. That is enough to rebuild the shift, with the float from the settings.
  const sale = { id: 'TRX-1', date: formatLocalIsoDate(), cashier: 'Sari', terminalId: 'K1', klerkId: null }
  const { pos } = await atSignIn({ transactions: [sale], settings: { defaultInitialCash: 50_000 } })
  await signInAs(cashier)
  expect([isVisible('modal-employee-login'), pos.activeShift?.initialCash]).toEqual([false, 50_000])
})

test("the owner page's session doesn't pass to a cashier", async () => {
  await atSignIn()
  const key = STORAGE_KEYS.OWNER_SESSION_PREFIX + STORE_ID
  sessionStorage.setItem(key, 'active')
  // Of the vendor's support, who was on the page while the owner had the till.
  sessionStorage.setItem(STORAGE_KEYS.VENDOR_JWT, 'jwt')
  // For anybody but an owner, the start of a session ends the owner's visit, and both keys go with
  // it.
  await signInAs(cashier)
  expect([key, STORAGE_KEYS.VENDOR_JWT].map((each) => sessionStorage.getItem(each))).toEqual([null, null])
  openOwnerDashboardWithAuth()
  expect(textOf('auth-action-description')).toContain('Dashboard Online Owner')
})

test('a device without staff offers an owner who never outranks the real one', async () => {
  const { pos } = await atSignIn({ employees: [], storage: { [STORAGE_KEYS.LICENSE]: { storeId: STORE_ID } } })
  expect(textOf('#login-employee-nik [value="1000"]')).toBe('1000 - Owner (Toko) (OWNER)')
  // The owner made up for an empty list isn't marked as a change to send.
  expect(pos._employeesDirty).toBe(false)
  pos.settings.supervisorPin = '135790'
  await signInAs({ nik: '1000', pin: '135790' })
  await reloadShop()
  // The supervisor PIN has become that of the stored owner. Dated to the epoch, the record looks
  // older than a real one.
  expect(await stored('employees')).toMatchObject([{ pin: storedPin('135790'), updatedAt: '1970-01-01T00:00:00.000Z' }])
})

test('the first set-up replaces the placeholder owner and keeps the staff', async () => {
  const placeholder = { ...owner, pin: '', updatedAt: '1970-01-01T00:00:00.000Z' }
  const storage = { [STORAGE_KEYS.LICENSE]: { storeId: STORE_ID } }
  await testShop({ user: null, employees: [placeholder, cashier], storage })
  mountPage()
  openModal('modal-first-time-setup')
  fill('setup-cos-name', 'Hasan')
  const submit = (pin: string, again: string) => {
    fill('setup-cos-pin', pin)
    fill('setup-cos-pin-confirm', again)
    click('btn-first-time-setup-submit')
  }
  // Each refusal has a text of its own, so the poll can't pass on the message of the round before.
  // The third meets Sari's number, since no NIK has been filled in yet.
  for (const [pin, again, refusal] of [
    ['12', '12', 'PIN keamanan minimal harus 4 digit angka!'],
    ['4321', '4322', 'Konfirmasi PIN tidak cocok dengan PIN baru!'],
    ['4321', '4321', '⚠️ NIK "1001" sudah digunakan oleh Sari!'],
  ] as const) {
    submit(pin, again)
    await expect.poll(() => textOf('setup-cos-error-msg')).toBe(refusal)
  }
  fill('setup-cos-nik', '2000')
  // A space after the repeated PIN doesn't count as a difference.
  submit('4321', '4321 ')
  await expect.poll(() => isVisible('modal-first-time-setup')).toBe(false)

  const { pos } = await reloadShop()
  // The placeholder Budi is gone, and Sari has stayed.
  expect(pos.employees.map(({ name }) => name)).toEqual(['Sari', 'Hasan'])
  expect(pos.currentUser).toMatchObject({ nik: '2000', role: 'OWNER', pin: storedPin('4321') })
  expect(pos.attendance[0]?.id).toMatch(/^ABS-STR-UJI1-\d{8}-2000-01$/)
})

test.each([
  ['an owner', owner],
  ["the owner that the store's sign-in has made", { ...owner, updatedAt: '1970-01-01T00:00:00.000Z' }],
])("the first set-up doesn't replace %s for anybody else", async (_, boss) => {
  // Even the right to manage employees isn't enough to put another owner in place.
  const official = { ...storeHead, canManageEmployees: true }
  await testShop({ user: official, employees: [boss, official] })
  mountPage()
  openModal('modal-first-time-setup')
  fill('setup-cos-name', 'Hasan')
  fill('setup-cos-nik', '2000')
  fill('setup-cos-pin', '4321')
  fill('setup-cos-pin-confirm', '4321')
  click('btn-first-time-setup-submit')
  await expect.poll(() => textOf('setup-cos-error-msg')).toContain('sudah punya Owner')
})

test('an employee without a PIN is told who sets one', async () => {
  await atSignIn({ employees: [owner, { ...cashier, pin: '' }] })
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await signInAs(cashier)
  expect(textOf('login-error-msg')).toContain('Bila Sari belum punya PIN, minta Owner menyetelnya')
})

test('a sync between the choice of a name and its PIN leaves the choice', async () => {
  await atSignIn()
  fill('login-employee-nik', owner.nik)
  // Fills the list anew, as a sync would, and must not fall back to its default choice.
  populateLoginEmployeeDropdown()
  expect(fieldValue('login-employee-nik')).toBe(owner.nik)
})
