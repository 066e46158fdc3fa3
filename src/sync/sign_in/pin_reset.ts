/*
 * Replaces a forgotten PIN by means of a one-time code sent through WhatsApp or email. Every
 * successful request ends in awaitCode, which records the reset in signInState.pendingForgotPin
 * and opens the second step. submitResetPinWithOtp then sends the code, the stored challenge and
 * the new PIN together. The pending reset survives failed attempts and is cleared once the backend
 * has accepted the new PIN, after which the user goes on to the login.
 */
import { DATABASE_TABLES } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import { focusField, readText, refuse, warn, whileBusy, writeFields } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { getStoreAccount } from '../account/account_record.js'
import { isOnline } from '../connection/online.js'
import { supabaseClient } from '../connection/rest_client.js'
import { askForEmail, showMessage, whileAsking } from './form_parts.js'
import { fillIfEmpty, switchAuthLayer } from './login_dialog.js'
import {
  formatWaOfflineNotice,
  isEmail,
  isOneTimeCode,
  isPhone,
  isStorePin,
  normalizeWaDigits,
  type StoreLoginData,
} from './sign_in_rules.js'
import { type PendingPinReset, signInState } from './sign_in_state.js'
import { askWhichStore } from './stores_by_phone.js'
import { challengeOf, failureText, parseStore, resetPin, sendCode } from './web_api.js'

const NOT_REGISTERED =
  '❌ Nomor WhatsApp ini belum terdaftar di sistem Velmoran. Silakan periksa kembali atau daftar toko baru.'

export async function requestForgotPinOtp(): Promise<void> {
  // What is typed comes first; the pending number serves a resend when the field is empty.
  const phone = normalizeWaDigits(readText('forgot-pin-phone-input') || signInState.pendingForgotPin?.phone)
  if (!isPhone(phone))
    return warn('Masukkan Nomor WhatsApp toko yang valid (minimal 9 digit)!', 'forgot-pin-phone-input')
  const texts = { busy: 'Mengirim Kode OTP...', failed: 'Gagal mengirim OTP reset PIN' }
  // Two buttons are kept busy, the resend button outside and the send button inside, so neither
  // can start a second request meanwhile.
  await whileResending(() => whileAsking('btn-send-forgot-otp', texts, () => sendByWhatsApp(phone)))
}

export async function requestForgotPinEmailOtp(): Promise<void> {
  const email = (readText('forgot-pin-email-input') || signInState.pendingForgotPin?.email || '').toLowerCase()
  if (!isEmail(email)) return warn('Masukkan alamat Email Google terdaftar yang valid!', 'forgot-pin-email-input')
  const texts = { busy: 'Mengirim OTP ke Email...', failed: 'Gagal mengirim OTP email' }
  await whileResending(() => whileAsking('btn-send-forgot-email-otp', texts, () => sendByEmail(email)))
}

/**
 * Without a recorded channel, email is chosen only if no phone is known. With nothing pending at
 * all it falls to WhatsApp, where the phone field is checked.
 */
export function resendForgotPinOtp(): Promise<void> {
  const { channel, phone, email } = signInState.pendingForgotPin ?? {}
  return channel === 'email' || (!phone && email) ? requestForgotPinEmailOtp() : requestForgotPinOtp()
}

/** For a store that is known by its number, when WhatsApp doesn't deliver. */
export async function requestForgotPinViaEmailPrompt(): Promise<void> {
  const phone = knownPhone()
  if (!isPhone(phone)) return warn('Masukkan Nomor WhatsApp toko yang valid terlebih dahulu sebelum meminta OTP Email.')
  const question = 'Masukkan alamat Email aktif Anda untuk menerima kode OTP reset PIN:'
  const email = await askForEmail(question, signInState.pendingForgotPin?.email)
  // Covers both a cancelled question and an invalid address, which askForEmail has already
  // reported.
  if (!email) return
  const texts = { busy: 'Mengirim OTP ke Email...', failed: 'Gagal mengirim OTP reset PIN email' }
  await whileAsking('btn-forgot-otp-via-email', texts, async () => {
    const answer = await sendCode({ phone, whatsapp: phone, email, storeName: ownStoreName(), action: 'RESET_PIN' })
    if (!answer.success) return refuse(failureText(answer, 'Gagal mengirim OTP reset PIN via email.'))
    // The number given by the backend takes precedence, so the later submit names the store as the
    // backend does.
    awaitCode({ phone: answer.phone || phone, email, ...challengeOf(answer) }, sentToEmail(email))
    toast(answer.message || `Kode OTP reset PIN dikirim ke email ${email}.`, 'success', 5_000)
  })
}

/** Sets the new PIN and leads to the login; it signs nobody in. */
export async function submitResetPinWithOtp(): Promise<void> {
  const pending = signInState.pendingForgotPin
  const phone = knownPhone()
  const email = (pending?.email || readText('forgot-pin-email-input')).toLowerCase()
  const [otp, newPin] = [readText('forgot-otp-input'), readText('forgot-new-pin-input')]
  // Either a phone or an email is enough. With neither, the user is led back to the first step,
  // where those fields are.
  if (!isPhone(phone) && !email.includes('@')) {
    switchAuthLayer('forgot-pin')
    return warn('Masukkan Email Google atau Nomor WhatsApp toko terlebih dahulu!')
  }
  if (!isOneTimeCode(otp)) return warn('Masukkan 6 digit kode OTP keamanan!', 'forgot-otp-input')
  if (!isStorePin(newPin)) return warn('PIN Baru wajib berupa 4-6 digit angka!', 'forgot-new-pin-input')

  await whileAsking('btn-submit-new-pin', { busy: 'Menyimpan...', failed: 'Gagal memperbarui PIN' }, async () => {
    // Empty values are left out of the request instead of being sent. With both known, the phone
    // becomes the identifier.
    const store = { ...(phone && { phone }), ...(email && { email }), identifier: phone || email }
    // The challenge is the one awaitCode recorded with the latest request, which replaced any
    // earlier one.
    const answer = await resetPin({ ...store, otp, ...challengeOf(pending ?? { challenge: '', expiresAt: 0 }), newPin })
    if (!answer.success) return refuse(failureText(answer, 'Gagal memperbarui PIN toko.'))
    signInState.pendingForgotPin = null
    // The login is prepared for a single press: the identifier fills an empty field only, while
    // the new PIN replaces whatever was there.
    fillIfEmpty('act-store-id-input', store.identifier)
    writeFields({ 'act-store-pin-input': newPin, 'forgot-otp-input': '', 'forgot-new-pin-input': '' })
    switchAuthLayer('login')
    toast(answer.message || 'PIN berhasil diperbarui! Silakan masuk dengan PIN baru.', 'success', 5_000)
  })
}

/**
 * The lookup has three outcomes. Undefined means offline or no answer, and the request goes on; an
 * empty list means the number is unknown and ends it. One store is taken as it is, and several
 * make the user choose.
 */
async function sendByWhatsApp(number: string): Promise<void> {
  const stores = isOnline() ? await findStoresByNumber(number) : undefined
  if (stores?.length === 0) return refuse(NOT_REGISTERED, 'forgot-pin-phone-input')
  const store = stores && stores.length > 1 ? await askWhichStore(stores) : stores?.[0]
  // The lookup found stores but none was chosen. Without a lookup result, the device's own store
  // name is used below.
  if (stores && !store) return
  const storeName = store?.store_name || ownStoreName()
  const answer = await sendCode({ phone: number, whatsapp: number, storeName, action: 'RESET_PIN' })
  // The backend may still not know the number, for instance when the lookup was skipped offline or
  // failed.
  if (answer.status === 404 || answer.code === 'NOT_REGISTERED') {
    return refuse(answer.message || NOT_REGISTERED, 'forgot-pin-phone-input')
  }
  if (!answer.success) return refuse(failureText(answer, 'Gagal mengirim kode OTP reset PIN.'))

  const phone = answer.phone || number
  const banner = answer.waSent ? `Kode OTP telah dikirim ke WhatsApp +${phone}.` : ''
  awaitCode({ phone, channel: 'whatsapp', ...challengeOf(answer) }, banner)
  if (answer.waSent) return toast(answer.message || `Kode OTP reset PIN dikirim ke WhatsApp +${phone}.`)
  // Has to follow awaitCode, which clears this alert. The second step is open even though WhatsApp
  // didn't deliver, so the notice explains what the user sees there.
  showMessage('forgot-wa-offline-alert', formatWaOfflineNotice(answer.message))
  toast(formatWaOfflineNotice(answer.message), 'warning', 7_000)
}

async function sendByEmail(address: string): Promise<void> {
  const answer = await sendCode({ email: address, channel: 'email', action: 'RESET_PIN' })
  if (!answer.success) {
    // Only a 404 points at the email field; other failures aren't the fault of what was typed.
    const faulty = answer.status === 404 ? ['forgot-pin-email-input'] : []
    return refuse(failureText(answer, 'Gagal mengirim OTP reset PIN ke email.'), ...faulty)
  }
  const email = answer.email || address
  awaitCode({ phone: answer.phone, email, channel: 'email', ...challengeOf(answer) }, sentToEmail(email))
  toast(answer.message || `Kode OTP dikirim ke email ${email}.`, 'success', 5_000)
}

/** Nothing when the backend can't say; that doesn't stop the reset. */
async function findStoresByNumber(digits: string): Promise<StoreLoginData[] | undefined> {
  // Looks for the number in both spellings, 6281234567890 and 081234567890, and inside
  // owner_email. The value becomes part of the filter text, so callers must pass bare digits, as
  // normalizeWaDigits is used for here. Newest stores come first.
  const { data, error } = await supabaseClient.select(DATABASE_TABLES.STORE_LICENSES, {
    select: 'store_id,store_name,whatsapp',
    filters: { or: `(whatsapp.eq.${digits},whatsapp.eq.${digits.replace(/^62/, '0')},owner_email.ilike.*${digits}*)` },
    order: 'created_at.desc',
  })
  if (error) console.warn('[ForgotPIN] Pre-check store_licenses notice:', error)
  // Anything but a list gives undefined and not an empty list, which sendByWhatsApp would take for
  // an unregistered number.
  return Array.isArray(data) ? data.map(parseStore) : undefined
}

/**
 * The layer is switched before the focus is set, because a hidden field can't take it. Both
 * messages are set anew, so nothing from an earlier request stays on show.
 */
function awaitCode(reset: PendingPinReset, banner: string): void {
  signInState.pendingForgotPin = reset
  showMessage('forgot-wa-sent-banner', banner)
  showMessage('forgot-wa-offline-alert', '')
  switchAuthLayer('reset-pin')
  focusField('forgot-otp-input')
}

/** The second step has a button of its own for the same request. */
function whileResending(send: () => Promise<void>): Promise<void> {
  return whileBusy('btn-resend-forgot-otp', 'Mengirim Ulang...', send)
}

function sentToEmail(email: string): string {
  return `Kode OTP 6-digit telah dikirim ke email ${email}. Cek Kotak Masuk atau Spam.`
}

/**
 * The pending number wins over the field, so editing the field after the code was sent doesn't
 * change whose PIN is reset.
 */
function knownPhone(): string {
  return signInState.pendingForgotPin?.phone || normalizeWaDigits(readText('forgot-pin-phone-input'))
}

/**
 * The stored account comes before the settings; the result may be empty on a device that has known
 * no store.
 */
function ownStoreName(): string {
  return (getStoreAccount()?.clientName || pos.settings.storeName || '').trim()
}
