/*
 * Plays the sign-in against a test backend with a primary and a mirror, in a real page: login by
 * PIN, sign-up by code, PIN reset, two stores on one number, and the return from Google. A test
 * fills fields, calls the widget and then checks the toast, the page, the stored account and the
 * requests that arrived. Where a step opens a dialog, its promise is held back, the dialog is
 * answered, and only then is the step awaited.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { approveAs } from '../../../test/support/approval.js'
import { TEST_STORE, testBackend } from '../../../test/support/backend.js'
import {
  answerConfirm,
  answerInWriting,
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { storedPin } from '../../../test/support/pins.js'
import { owner, reloadShop, stored, testShop } from '../../../test/support/shop.js'
import { STORAGE_KEYS, toPlainRecord } from '../../domain/index.js'
import { setShown } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { getStoreAccount } from '../account/account_record.js'
import { connectionManager } from '../connection/connection_manager.js'
import { expectGoogleReturn, NOT_ASKED_FOR } from '../connection/google_return.js'
import { storeAuthService } from '../connection/store_auth.js'
import { syncToSupabase } from '../cycle/sync_cycle.js'
import { sessionGuardService } from '../guard/session_guard.js'
import { getSyncVendorWhatsAppNumber } from '../vendor_contact.js'
import { NO_ANSWER } from './web_api.js'
import { storeAccountModalWidget as widget } from './widget.js'

let primary: Awaited<ReturnType<typeof testBackend>>['primary']
let mirror: Awaited<ReturnType<typeof testBackend>>['mirror']

const NO_STORE = { [STORAGE_KEYS.LICENSE]: null, [STORAGE_KEYS.SETTINGS]: null }
const codeSentTo = async (to: string) => String(toPlainRecord(await primary.handle(`GET /__test/otp?to=${to}`)).code)
/**
 * An empty list proves that no request went to the path, which the toast alone couldn't show.
 */
const bodiesOf = async (path: string) =>
  (await primary.requests()).filter((request) => request.path === path).map(({ body }) => body)

/**
 * Hands back the login's promise instead of awaiting it, so that a test can answer a dialog that
 * opens halfway.
 */
function logIn(identifier: string, pin: string): Promise<void> {
  fill('act-store-id-input', identifier)
  fill('act-store-pin-input', pin)
  return widget.loginWithStorePin()
}

function comeBackWith(query: string): void {
  // The & takes for granted that the page's address already has a query. replaceState changes the
  // address without loading the page again.
  history.replaceState(null, '', `${location.href}&${query}`)
}

async function newDevice(): Promise<void> {
  await testShop({ user: null, employees: [], products: [], storage: NO_STORE })
  mountPage()
}

// Runs before the beforeEach of a nested describe, which can therefore use primary already.
beforeEach(async () => {
  ;({ primary, mirror } = await testBackend())
  // The connection manager is shared by the tests, and one that refuses the primary may leave it
  // on the mirror.
  connectionManager.switchToPrimary()
  onTestFinished(() => {
    widget.stopOtpCountdown()
    vi.restoreAllMocks()
  })
})

describe('the login', () => {
  test('binds a new device by a number as people write it, and leaves no PIN in the page', async () => {
    await newDevice()
    await logIn('0812  1111 2222', '000000')
    expect([toastText(), fieldValue('act-store-pin-input'), getStoreAccount()]).toEqual(['PIN Toko salah.', '', null])

    await logIn('0812  1111 2222', TEST_STORE.pin)
    expect(toastText()).toBe('✅ Selamat Datang! Kasir Toko Uji siap digunakan.')
    // The typed number has been turned into the store's ID before the PIN is sent.
    expect((await bodiesOf('/rest/v1/rpc/store_login')).at(-1)).toMatchObject({ p_store_id: TEST_STORE.id })
    expect([isVisible('modal-activation-lock'), fieldValue('act-store-pin-input')]).toEqual([false, ''])
    // Checked after a reload, to show that the binding lasts.
    await reloadShop()
    expect(getStoreAccount()).toMatchObject({
      storeId: TEST_STORE.id,
      ownerPhone: TEST_STORE.phone,
      pin: TEST_STORE.pin,
    })
    expect(await stored('employees')).toMatchObject([{ nik: '1000', role: 'OWNER', pin: storedPin(TEST_STORE.pin) }])
    expect(storeAuthService.load()?.storeId).toBe(TEST_STORE.id)
  })

  test("doesn't overwrite the store's owner with its placeholder while the staff can't be read", async () => {
    // The owner that a new device makes for itself also has nik 1000, so sending it up could
    // replace this row's name.
    await primary.insert('employees', [{ nik: '1000', name: 'Bu Sri', role: 'OWNER' }])
    // Only reading is refused. A write would still get through, so the device itself has to hold
    // its placeholder back.
    await primary.refuse({ method: 'GET', path: '/rest/v1/employees' }, 400)
    await newDevice()
    await logIn(TEST_STORE.id, TEST_STORE.pin)
    expect((await syncToSupabase()).success).toBe(false)
    await primary.recover()
    await syncToSupabase()
    expect(await primary.rows('employees')).toMatchObject([{ name: 'Bu Sri' }])
    // The backend's row was inserted without a PIN: the name comes from there, the PIN from the
    // login.
    expect(pos.employees).toMatchObject([{ name: 'Bu Sri', pin: storedPin(TEST_STORE.pin) }])
  })

  test("can't be led to another store by what is typed", async () => {
    await newDevice()
    // The quote and the comma could close a filter value and add a condition on whatsapp that
    // other stores fulfil.
    await logIn('12345678",whatsapp.neq."', TEST_STORE.pin)
    expect(toastText()).toBe('Toko tidak ditemukan.')
  })

  test.each([
    ['yes', 'Kasir K2'],
    ['no', 'Kasir K1'],
  ] as const)('asks at a store with a K1 whether this is a second till: %s makes it %s', async (answer, slot) => {
    // A single attendance row from K1 is enough to bring up the question.
    await primary.insert('attendance', [{ id: 'ABS-1', store_id: TEST_STORE.id, terminal_id: 'K1' }])
    await newDevice()
    // Not awaited yet: the login stops at the dialog, so awaiting it here would hang.
    const login = logIn(TEST_STORE.id, TEST_STORE.pin)
    expect(await answerConfirm(answer)).toContain('sudah punya perangkat Kasir K1')
    await login
    await reloadShop()
    expect([isVisible('modal-activation-lock'), textOf('header-terminal-slot')]).toEqual([false, slot])
  })

  test("offline, knows the device's own store, which keeps its settings, its sales and its slot", async () => {
    await testShop({ settings: { storeAddress: 'Jl. Mawar 1' }, transactions: [{ id: 'TRX-1' }] })
    mountPage()
    // The slot is moved off K1 first, since a device that fell back to its starting slot would
    // otherwise go unnoticed.
    click('header-terminal-slot')
    await answerConfirm('yes')
    expect([toastText(), textOf('header-terminal-slot')]).toEqual(['Slot kasir berpindah ke K2', 'Kasir K2'])
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    widget.openStoreLoginModal()
    // The ID is in lower case because the local match ignores case. The wrong PIN comes first, to
    // show that the ID alone opens nothing.
    await logIn('str-uji1', '000000')
    expect(toastText()).toBe('Perangkat offline dan data toko tidak cocok dengan database lokal.')
    await logIn('str-uji1', TEST_STORE.pin)
    expect(isVisible('modal-activation-lock')).toBe(false)
    await reloadShop()
    expect([pos.settings.storeAddress, pos.transactions.length]).toEqual(['Jl. Mawar 1', 1])
    expect(sessionGuardService.getTerminalSlot()).toBe('K2')
  })
})

test('the right PIN is not called wrong on a bad line', async () => {
  await newDevice()
  // Both servers refuse, because with the primary alone down the mirror could still check the PIN.
  await primary.refuse({ path: '/rest/' }, 503)
  await mirror.refuse({ path: '/rest/' }, 503)
  await logIn(TEST_STORE.id, TEST_STORE.pin)
  expect(toastText()).toContain('PIN belum diperiksa')
})

describe('the sign-up by a code', () => {
  async function signUp(phone: string): Promise<void> {
    await newDevice()
    await fillSignUp(phone)
  }

  async function fillSignUp(phone: string): Promise<void> {
    widget.switchAuthLayer('signup')
    setShown('signup-manual-form-wrap', true)
    fill('signup-store-name', 'Warung Baru')
    fill('signup-store-wa', phone)
    fill('signup-store-pin', '135790')
    // Two submits at once act like a double click; the first test below expects a single request
    // for a code.
    await Promise.all([widget.submitDirectSignup(), widget.submitDirectSignup()])
  }

  test('takes the code that was sent last, and ends with a token', async () => {
    await signUp('0857 0000 1111')
    expect(await bodiesOf('/api/send-otp')).toEqual([
      { phone: '6285700001111', whatsapp: '6285700001111', storeName: 'Warung Baru', action: 'REGISTER' },
    ])
    expect([textOf('otp-target-display'), isVisible('btn-resend-otp')]).toEqual(['+6285700001111', false])
    // A countdown from 0 shows the resend button at once and spares the test the wait.
    widget.startOtpCountdown(0)
    expect(isVisible('btn-resend-otp')).toBe(true)
    await widget.resendSignupOtp()
    // The resend has started the countdown again, so the button can't be used twice in a row.
    expect(element('btn-resend-otp').matches(':disabled')).toBe(true)

    const code = await codeSentTo('6285700001111')
    // The real code could happen to be 000000, and then 000001 serves as the wrong one.
    fill('otp-input', code === '000000' ? '000001' : '000000')
    await widget.submitVerifyOtp()
    expect(textOf('otp-feedback')).toBe('Kode OTP tidak valid atau sudah kadaluarsa.')
    // The wrong code has left the pending sign-up in place, so the right one works without a new
    // form.
    fill('otp-input', code)
    await widget.submitVerifyOtp()
    expect(toastText()).toBe('✅ Toko Warung Baru berhasil diaktifkan!')
    expect(storeAuthService.load()?.storeId).toBe(pos.settings.storeId)
  })

  test('can have its code sent to an e-mail address, which the store then keeps', async () => {
    await signUp('0857 0000 1111')
    // The request ends only when its prompt is answered, so the two have to run side by side.
    await Promise.all([widget.requestOtpViaEmailPrompt(), answerInWriting('bukan alamat')])
    expect(toastText()).toBe('Format alamat email tidak valid!')
    // The code is looked up under the address without its blanks and capitals, the form in which
    // it has to be sent and kept.
    await Promise.all([widget.requestOtpViaEmailPrompt(), answerInWriting(' Sri@Warung.example ')])
    fill('otp-input', await codeSentTo('sri@warung.example'))
    await widget.submitVerifyOtp()
    // Without an address of its own the store would get a placeholder made from its number.
    expect(getStoreAccount()).toMatchObject({ ownerEmail: 'sri@warung.example', ownerPhone: '6285700001111' })
  })

  test('on a signed-in till makes no store before the owner lets it go, and a wrong code changes nothing', async () => {
    await testShop()
    mountPage()
    widget.openStoreLoginModal()
    await fillSignUp('0857 0000 1111')
    const code = await codeSentTo('6285700001111')
    fill('otp-input', code === '000000' ? '000001' : '000000')
    // The question about the former store comes before the code is sent for checking, so a "no"
    // leaves the list of verify requests empty.
    const first = widget.submitVerifyOtp()
    await answerConfirm('no')
    await first
    expect([await bodiesOf('/api/verify-otp'), getStoreAccount()?.storeId]).toEqual([[], TEST_STORE.id])

    // Letting the store go takes two steps in this order: a "yes" to the dialog, then the owner's
    // approval.
    const verifyAsOwner = async () => {
      const verified = widget.submitVerifyOtp()
      await answerConfirm('yes')
      await approveAs(owner)
      await verified
    }
    // The field still holds the wrong code, since the "no" before changed nothing. The owner
    // agrees this time, and the backend refuses.
    await verifyAsOwner()
    expect([isVisible('otp-feedback'), getStoreAccount()?.storeId]).toEqual([true, TEST_STORE.id])
    // The former store's data has to outlast the refusal: agreeing to let it go isn't enough to
    // clear it.
    expect(await stored('products')).not.toEqual([])

    fill('otp-input', code)
    await verifyAsOwner()
    expect(getStoreAccount()?.clientName).toBe('Warung Baru')
    expect(isVisible('modal-activation-lock')).toBe(false)
  })

  test('leads a number that has a store to the login', async () => {
    await signUp(TEST_STORE.phone)
    // The login field gets the ID of the existing store and not the number that was typed.
    expect([isVisible('auth-layer-login'), fieldValue('act-store-id-input')]).toEqual([true, TEST_STORE.id])
  })
})

describe('a forgotten PIN', () => {
  // Each identifier is typed in another form than the recipient in the last column: in capitals,
  // or with dashes and a leading 0.
  test.for([
    ['email', TEST_STORE.email.toUpperCase(), 'btn-send-forgot-email-otp', TEST_STORE.email],
    ['whatsapp', '0812-1111-2222', 'btn-send-forgot-otp', TEST_STORE.phone],
  ] as const)('is replaced with a code by %s', async ([channel, identifier, button, recipient]) => {
    await newDevice()
    fill('act-store-id-input', identifier)
    // The identifier is typed only in the login form, so the reset has to take it over from there.
    click('[data-layer="forgot-pin"]')
    widget.switchForgotChannel(channel)
    click(button)
    // A click returns no promise to await, so the page is polled. Until the second step is visible
    // the expression is false and matches no text.
    await expect.poll(() => isVisible('forgot-pin-step-2') && textOf('btn-resend-forgot-otp')).toBe('Kirim Ulang OTP')
    await widget.resendForgotPinOtp()
    fill('forgot-otp-input', await codeSentTo(recipient))
    fill('forgot-new-pin-input', '975310')
    await widget.submitResetPinWithOtp()
    expect(await bodiesOf('/api/reset-pin')).toMatchObject([{ identifier: recipient, newPin: '975310' }])
    // A reset binds no device; that takes the login that follows.
    expect(getStoreAccount()).toBeNull()
    // Nothing is filled in here, because the reset leaves the identifier and the new PIN in the
    // login form.
    await widget.loginWithStorePin()
    expect(getStoreAccount()?.pin).toEqual(storedPin('975310'))
  })

  test("of a store known by its number is sent to the store's own address, and to no other", async () => {
    await newDevice()
    widget.switchAuthLayer('forgot-pin')
    widget.switchForgotChannel('whatsapp')
    fill('forgot-pin-phone-input', TEST_STORE.phone)
    // This address isn't the one the store has on record, so the step for entering a code must
    // stay closed.
    await Promise.all([widget.requestForgotPinViaEmailPrompt(), answerInWriting('asing@mail.example')])
    expect(isVisible('forgot-pin-step-2')).toBe(false)
    await Promise.all([widget.requestForgotPinViaEmailPrompt(), answerInWriting(TEST_STORE.email)])
    fill('forgot-otp-input', await codeSentTo(TEST_STORE.email))
    fill('forgot-new-pin-input', '975310')
    await widget.submitResetPinWithOtp()
    await widget.loginWithStorePin()
    expect(getStoreAccount()?.storeId).toBe(TEST_STORE.id)
  })

  test('gets no code for an unknown number, and says when the line is down', async () => {
    await newDevice()
    widget.switchAuthLayer('forgot-pin')
    fill('forgot-pin-email-input', TEST_STORE.email)
    widget.switchForgotChannel('whatsapp')
    fill('forgot-pin-phone-input', '085799990000')
    await widget.requestForgotPinOtp()
    // The unknown number is turned down before a code is requested, hence no body at all.
    expect([toastText(), await bodiesOf('/api/send-otp')]).toEqual([expect.stringContaining('belum terdaftar'), []])
    await primary.loseRequests()
    await widget.requestForgotPinEmailOtp()
    expect(toastText()).toContain(`Gagal mengirim OTP email: ${NO_ANSWER}`)
    // After a failure the button has to work again, or the user couldn't retry without a reload.
    expect(element('btn-send-forgot-email-otp').matches(':disabled')).toBe(false)
  })

  test('ends on a line that never answers', async () => {
    await newDevice()
    // Ten minutes, far beyond the 30 seconds by which the clock is moved below.
    await primary.delay({ path: '/api/' }, 600_000)
    // Only the timeouts are faked; Date and setInterval keep running as usual.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    widget.switchAuthLayer('forgot-pin')
    fill('forgot-pin-email-input', TEST_STORE.email)
    const asking = widget.requestForgotPinEmailOtp()
    // The clock may move only once the request is under way; moved earlier, it could pass before
    // the time limit was set.
    await expect.poll(() => bodiesOf('/api/send-otp')).toHaveLength(1)
    await vi.advanceTimersByTimeAsync(30_000)
    await asking
    expect(toastText()).toContain(NO_ANSWER)
  })
})

describe('a number that two stores have', () => {
  const OTHER_PIN = '975310'

  beforeEach(async () => {
    const send = async (path: string, body: object) =>
      toPlainRecord((await primary.anon.send(`POST ${path}`, body)).body)
    // The second store signs up under a number of its own, because a number that has a store is
    // led to the login.
    const { challenge } = await send('/api/send-otp', { whatsapp: '6285700002222' })
    const otp = await codeSentTo('6285700002222')
    await send('/api/verify-otp', { challenge, otp, pin: OTHER_PIN, storeName: 'Toko Dua' })
    // Without a where clause the update reaches both stores, which then share one number.
    await primary.sql('update store_licenses set whatsapp = $1', [TEST_STORE.phone])
    await newDevice()
  })

  test('opens the older one by its own PIN, and asks where both have the same', async () => {
    await logIn(TEST_STORE.phone, '000000')
    expect([toastText(), getStoreAccount()]).toEqual(['PIN Toko salah.', null])
    await logIn(TEST_STORE.phone, TEST_STORE.pin)
    expect(getStoreAccount()?.storeId).toBe(TEST_STORE.id)

    // The login above bound the device, so the second half starts from a fresh one.
    await newDevice()
    // Copying the hash gives both stores the same PIN, so the PIN no longer tells them apart.
    await primary.sql(
      'update store_licenses set pin_hash = (select pin_hash from store_licenses where store_id = $1)',
      [TEST_STORE.id],
    )
    const isIn = logIn(TEST_STORE.phone, TEST_STORE.pin)
    // The stores are offered one at a time: "no" to the first brings up the next.
    expect(await answerConfirm('no')).toContain('"Toko Dua"')
    expect(await answerConfirm('yes')).toContain('"Toko Uji"')
    await isIn
    expect(getStoreAccount()?.storeId).toBe(TEST_STORE.id)
  })

  test('resets the PIN of the store that is meant', async () => {
    widget.switchAuthLayer('forgot-pin')
    widget.switchForgotChannel('whatsapp')
    fill('forgot-pin-phone-input', TEST_STORE.phone)
    // No PIN is typed for a reset, so the store has to be asked for before a code goes out.
    const isAsked = widget.requestForgotPinOtp()
    expect(await answerConfirm('no')).toContain('"Toko Dua"')
    expect(await answerConfirm('yes')).toContain('"Toko Uji"')
    await isAsked
    fill('forgot-otp-input', await codeSentTo(TEST_STORE.phone))
    fill('forgot-new-pin-input', '864200')
    await widget.submitResetPinWithOtp()
    // No dialog is answered here: the new PIN fits only one of the two stores.
    await widget.loginWithStorePin()
    expect(getStoreAccount()?.storeId).toBe(TEST_STORE.id)
  })
})

// The rows also fix which parameter wins: google_error and google_reg each go before a
// google_ticket in the same address.
test.for([
  ['google_error=access_denied&google_ticket=x', 'Masuk dengan Google dibatalkan atau gagal (access_denied).', false],
  ['google_ticket=spent', 'Tiket masuk Google sudah tidak berlaku.', false],
  [
    'google_reg=%25.x&google_ticket=x',
    'Email Google berhasil diverifikasi! Lengkapi Nama Toko, No. WA, dan PIN.',
    true,
  ],
] as const)('the return from Google with %s is played once', async ([query, text, isTakenUp]) => {
  await newDevice()
  const { search } = location
  // Marks the return as expected; without it the link would be turned away, as in the next test.
  expectGoogleReturn()
  comeBackWith(query)
  onTestFinished(widget.cancelGoogleSignup)
  expect([await widget.handleGoogleAuthCallbackFromUrl(), toastText()]).toEqual([isTakenUp, text])
  // The Google parameters must be gone and the others kept, or a reload would play the return
  // again. Pairs are compared, so a different escaping doesn't matter.
  expect([...new URLSearchParams(location.search)]).toEqual([...new URLSearchParams(search)])
  expect(isVisible('signup-google-step-2')).toBe(isTakenUp)
})

test.for([
  ['google_ticket=x', 'that was never begun here', () => {}],
  ['google_reg=x.y', 'that was never begun here', () => {}],
  [
    'google_ticket=x',
    'that was begun long ago',
    () => {
      // The argument is worked out before the one-time value is set, so it is the real time less
      // 20 minutes. The next call of Date.now gets it, and later calls are real again.
      vi.spyOn(Date, 'now').mockReturnValueOnce(Date.now() - 20 * 60_000)
      expectGoogleReturn()
    },
  ],
] as const)('a link with %s does nothing for a sign-in %s', async ([query, , begin]) => {
  await newDevice()
  // Comes after newDevice, which might otherwise use up the one-time value of Date.now.
  begin()
  comeBackWith(query)
  expect([await widget.handleGoogleAuthCallbackFromUrl(), toastText()]).toEqual([false, NOT_ASKED_FOR])
  expect([location.search.includes('google'), widget.hasPendingGoogleSignup()]).toEqual([false, false])
  // The ticket isn't even sent to the server when the return wasn't expected.
  expect(await bodiesOf('/api/auth/google/exchange')).toEqual([])
})

test('a sign-in with Google stays in the app while the server is out of reach', async () => {
  await newDevice()
  await primary.loseRequests()
  // The server has to be tried before the browser leaves: a navigation would replace the page and
  // end the test.
  await widget.startGoogleAuth()
  expect(toastText()).toContain('Server tidak dapat dihubungi')
})

test("the help links lead to the vendor's current number, which the device keeps", async () => {
  await newDevice()
  await primary.sql('delete from app_config')
  await primary.sql(`insert into app_config(key, value) values ('app_about_config', '{"helpdeskWa":"0811-222-333"}')`)
  fill('act-store-id-input', 'STR-1234')
  await widget.syncVendorWhatsAppLinks()
  // 0811-222-333 becomes 62811222333, and the message carries the open layer and the typed ID.
  expect(decodeURIComponent(element('.auth-help-wa-link').getAttribute('href') ?? '')).toMatch(
    /62811222333.*\(mode: login\)\. \(ID \/ No\. WA Toko: STR-1234\)$/,
  )
  // With the global gone, the number has to come from what the device has kept.
  Reflect.deleteProperty(globalThis, 'SYS_VENDOR_WA')
  expect(getSyncVendorWhatsAppNumber()).toBe('62811222333')
})
