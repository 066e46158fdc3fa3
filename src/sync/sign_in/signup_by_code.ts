/*
 * Signs up a new store in two steps: a code goes to the number from the form, and the code typed
 * back creates the store and binds the device to it. signInState.pendingSignup carries the form
 * and the latest challenge from one step to the next. Sending again, by WhatsApp or e-mail,
 * replaces the challenge, and a successful verification clears it all. A later step that finds
 * nothing pending leads back to the form.
 */
import { deployment } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import { focusField, readText, refuse, warn, writeFields, writeText } from '../../shell/page_elements.js'
import { getDeviceId } from '../connection/device_id.js'
import { storeAuthService } from '../connection/store_auth.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { completeSignup, isFormerStoreLetGo } from './bind_device.js'
import { askForEmail, readNewStore, showMessage, whileAsking } from './form_parts.js'
import { switchAuthLayer } from './login_dialog.js'
import { startOtpCountdown, stopOtpCountdown } from './otp_countdown.js'
import { formatWaOfflineNotice, isOneTimeCode, type NewStore } from './sign_in_rules.js'
import { type PendingSignup, signInState } from './sign_in_state.js'
import {
  askForStore,
  challengeOf,
  failureText,
  isAlreadyRegistered,
  type OtpAnswer,
  sendCode,
  signedUpStore,
} from './web_api.js'

const SENDING = 'Mengirim Kode OTP...'
const NO_CODE = 'Masukkan 6 digit kode OTP yang dikirim ke WhatsApp Anda.'

export async function submitDirectSignup(): Promise<void> {
  const store = readNewStore({ storeName: 'signup-store-name', phone: 'signup-store-wa', pin: 'signup-store-pin' })
  if (!store) return
  await whileAsking('btn-submit-signup', { busy: SENDING, failed: 'Gagal menghubungi server OTP' }, async () => {
    const answer = await sendSignupCode(store)
    // Comes before the check for success, so that a number with a store leads to the login and not
    // to an error.
    if (isAlreadyRegistered(answer)) {
      writeFields({ 'act-store-id-input': answer.existingStoreId || store.phone })
      switchAuthLayer('login')
      const text = answer.message || 'Nomor WhatsApp ini sudah terdaftar. Silakan masuk dengan PIN toko Anda.'
      return toast(text, 'warning', 6_000)
    }
    if (!answer.success) return refuse(failureText(answer, 'Gagal mengirim kode OTP pendaftaran.'))

    // The number as the backend returns it goes before the typed one, because it is sent back with
    // the code.
    const phone = answer.phone || store.phone
    signInState.pendingSignup = { ...store, phone, ...challengeOf(answer) }
    writeText('otp-target-display', `+${phone}`)
    writeFields({ 'otp-input': '' })
    showMessage('otp-feedback', '')
    switchAuthLayer('otp')
    focusField('otp-input')
    awaitCode(answer, `Kode OTP dikirim ke WhatsApp +${phone}.`)
  })
}

export async function resendSignupOtp(): Promise<void> {
  const pending = signInState.pendingSignup
  if (!pending) return startOver('Data pendaftaran tidak ditemukan. Silakan isi ulang form pendaftaran.')
  const texts = { busy: 'Mengirim Ulang...', failed: 'Gagal mengirim ulang OTP' }
  const answer = await whileAsking('btn-resend-otp', texts, () => sendSignupCode(pending))
  if (!answer) return
  if (!answer.success) return refuse(failureText(answer, 'Gagal mengirim ulang OTP.'))
  // Changes the object in signInState itself, so the next verification sends the newest challenge.
  // A failed resend returns earlier and keeps the old one.
  Object.assign(pending, challengeOf(answer))
  awaitCode(answer, `Kode OTP baru dikirim ke +${pending.phone}.`)
}

export async function requestOtpViaEmailPrompt(): Promise<void> {
  const pending = signInState.pendingSignup
  if (!pending) return startOver('Silakan isi form pendaftaran terlebih dahulu sebelum meminta OTP Email.')
  const email = await askForEmail('Masukkan alamat Email aktif Anda untuk menerima kode OTP darurat:', pending.email)
  if (!email) return
  await whileAsking('btn-otp-via-email', { busy: SENDING, failed: 'Gagal mengirim OTP email' }, async () => {
    const answer = await sendSignupCode(pending, email)
    if (!answer.success) return refuse(failureText(answer, 'Gagal mengirim OTP via email.'))
    // The address is noted only after a successful send. From then on it goes along with the
    // verification and becomes the store's own.
    Object.assign(pending, challengeOf(answer), { email })
    startOtpCountdown()
    toast(answer.message || `Kode OTP dikirim ke email ${email}.`, 'success', 5_000)
  })
}

export async function submitVerifyOtp(): Promise<void> {
  const pending = signInState.pendingSignup
  const otp = readText('otp-input')
  if (!pending) return startOver('Sesi pendaftaran tidak ditemukan. Silakan isi form daftar toko.')
  showMessage('otp-feedback', isOneTimeCode(otp) ? '' : NO_CODE)
  if (!isOneTimeCode(otp)) return warn(NO_CODE, 'otp-input')
  await whileAsking('btn-verify-otp', { busy: 'Memverifikasi...', failed: 'Gagal memverifikasi OTP' }, () =>
    createStore(pending, otp).catch((error) => {
      // Shown beside the field and thrown on, so that whileAsking learns of the failure too.
      showMessage('otp-feedback', getErrorMessage(error))
      throw error
    }),
  )
}

async function createStore(pending: PendingSignup, otp: string): Promise<void> {
  // Asked before the request: after a "no" no store has been made, and the code hasn't been handed
  // in.
  if (!(await isFormerStoreLetGo())) return
  const { phone, email = '', storeName, pin } = pending
  const request = { phone, whatsapp: phone, email, storeName, pin, otp, ...challengeOf(pending) }
  const answer = await askForStore('/api/verify-otp', { ...request, deviceId: getDeviceId() })
  if (!answer.success) {
    const text = failureText(answer, 'Kode OTP tidak valid atau sudah kadaluarsa.')
    showMessage('otp-feedback', text)
    return refuse(text, 'otp-input')
  }
  // Cleared only on success. After a wrong code the sign-up stays pending, and the user can simply
  // type again.
  signInState.pendingSignup = null
  stopOtpCountdown()
  writeFields({ 'otp-input': '' })
  // Used when no code was asked for by e-mail: 6285700001111 becomes the part before the @. The
  // request above carries an empty address in that case, not this one.
  const placeholderEmail = `${phone}@${deployment.placeholderEmailDomain}`
  const store = signedUpStore(answer, { storeName, phone, email: email || placeholderEmail })
  await completeSignup(store, pin)
  // This sign-up brings no token.
  await storeAuthService.silentLogin('', true)
  toast(`✅ Toko ${store.store_name} berhasil diaktifkan!`, 'success', 5_000)
}

function sendSignupCode({ phone, storeName }: NewStore, email?: string): Promise<OtpAnswer> {
  return sendCode({ phone, whatsapp: phone, email, storeName, action: 'REGISTER' })
}

function awaitCode({ waSent, message }: OtpAnswer, sentText: string): void {
  // An empty notice also clears the alert of an earlier attempt. The countdown runs either way, so
  // a failed WhatsApp delivery has to wait for its resend as well.
  const notice = waSent ? '' : formatWaOfflineNotice(message)
  showMessage('otp-wa-offline-alert', notice)
  startOtpCountdown()
  toast(notice || message || sentText)
}

function startOver(reason: string): void {
  warn(reason)
  switchAuthLayer('signup')
}
