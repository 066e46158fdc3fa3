/*
 * Signs a store in or up with a Google account by a round trip through the web API.
 * startGoogleAuth leaves the page; on the way back, handleGoogleAuthCallbackFromUrl finds either a
 * registration token, which opens the sign-up form, or a ticket, which is exchanged for a store
 * session at once. The registration token waits in signInState.pendingGoogleSignup until
 * submitGoogleCompleteSignup sends it along with the form. Both paths keep the session token first
 * and then let bind_device move the device to the store.
 */
import { isPlainObject } from '../../domain/index.js'
import { isNativeApp } from '../../shell/device/device.js'
import { toast } from '../../shell/notices/toast.js'
import { focusField, refuse, warn, writeFields } from '../../shell/page_elements.js'
import { getOfficialApiUrl } from '../../store/backend_address.js'
import { PRIMARY_ENDPOINT } from '../connection/backend_url.js'
import { getDeviceId } from '../connection/device_id.js'
import {
  expectGoogleReturn,
  NOT_ASKED_FOR,
  returnAddressQuery,
  takeReturnParameters,
} from '../connection/google_return.js'
import { decodeBase64UrlJson } from '../connection/jwt.js'
import { isOnline } from '../connection/online.js'
import { fetchWithTimeout } from '../connection/rest_client.js'
import { jsonOf } from '../connection/signed_request.js'
import { rememberLogin } from '../connection/token_records.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { completeSignup, completeStoreTerminalLogin, isFormerStoreLetGo } from './bind_device.js'
import { readNewStore, whileAsking } from './form_parts.js'
import { cancelGoogleSignup, openStoreLoginModal, switchAuthLayer } from './login_dialog.js'
import type { NewStore } from './sign_in_rules.js'
import { type PendingGoogleSignup, signInState } from './sign_in_state.js'
import { askForStore, failureText, isAlreadyRegistered, type StoreSessionAnswer, signedUpStore } from './web_api.js'

const CONFIG_TIMEOUT_MS = 8_000

/** Leaves for the web API, which does the exchange with Google and sends the browser back. */
export async function startGoogleAuth(mode = 'login'): Promise<void> {
  if (!isOnline()) return warn('Perangkat sedang offline. Gunakan Email / No. WA / ID Toko + PIN untuk masuk offline.')
  // A failed request or an unreadable body becomes undefined here, so the user is told below
  // instead of the promise rejecting.
  const config = await fetchWithTimeout(getOfficialApiUrl('/api/auth/google/config'), {}, CONFIG_TIMEOUT_MS)
    .then(jsonOf)
    .catch(() => undefined)
  if (!isPlainObject(config))
    return refuse('Server tidak dapat dihubungi. Periksa koneksi internet, atau masuk dengan PIN.')
  // Only a literal true lets the login go on; a missing flag counts as not configured.
  if (config.enabled !== true) {
    return warn(
      'Login Google sedang menyiapkan kredensial Google Cloud OAuth. Sementara silakan gunakan PIN atau Daftar Manual.',
    )
  }
  // Any mode but 'signup' goes out as 'login'. Spreading false adds no key, so native is present
  // only in the app.
  const query = new URLSearchParams({
    target: 'pos',
    mode: mode === 'signup' ? mode : 'login',
    ...returnAddressQuery(),
    ...(isNativeApp() && { native: '1' }),
  })
  const address = getOfficialApiUrl(`/api/auth/google/start?${query}`)
  // Has to come before the navigation, since location.assign gives up this page.
  expectGoogleReturn()
  if (isNativeApp()) window.open(address, '_system')
  else location.assign(address)
}

/** True when the page has come back with a new account, or has signed a known one in. */
export async function handleGoogleAuthCallbackFromUrl(): Promise<boolean> {
  // An error wins over both tokens, and a registration token wins over a ticket.
  const [error, regToken, ticket] = takeReturnParameters()
  if (error === NOT_ASKED_FOR) warn(NOT_ASKED_FOR)
  else if (error === 'GOOGLE_NOT_CONFIGURED') warn('Login Google belum dikonfigurasi pada server.')
  else if (error) warn(`Masuk dengan Google dibatalkan atau gagal (${error}).`)
  else if (regToken) return beginSignup(regToken)
  else if (ticket) return signInWithTicket(ticket)
  // Reached after an error has been told as well as when the address held none of the three.
  return false
}

/**
 * Reads the part before the first dot, so 'abc.def' decodes 'abc'. The result is undefined when
 * that part yields no email string; a name of another type is dropped without losing the email.
 */
export function decodeGoogleRegProfile(regToken: string): { email: string; name: string | undefined } | undefined {
  const { email, name } = decodeBase64UrlJson(regToken.split('.')[0] ?? '') ?? {}
  return typeof email === 'string' ? { email, name: typeof name === 'string' ? name : undefined } : undefined
}

/**
 * Without a pending token the server has nothing to tie the form to, so the layer goes back to its
 * first step. A faulty field has been reported by readNewStore, which is why an undefined form
 * ends here silently.
 */
export async function submitGoogleCompleteSignup(): Promise<void> {
  const pending = signInState.pendingGoogleSignup
  if (!pending) {
    cancelGoogleSignup()
    return warn('Sesi Google tidak ditemukan. Silakan klik Daftar dengan Google terlebih dahulu.')
  }
  const form = readNewStore({
    storeName: 'google-signup-store-name',
    phone: 'google-signup-store-wa',
    pin: 'google-signup-store-pin',
  })
  const texts = { busy: 'Mengaktifkan...', failed: 'Gagal mendaftarkan toko' }
  if (form) await whileAsking('btn-google-complete-signup', texts, () => createStore(pending, form))
}

async function createStore(
  { regToken, email }: PendingGoogleSignup,
  { storeName, phone, pin }: NewStore,
): Promise<void> {
  // Asked before the request: once the server has created the store, a refusal would come too
  // late.
  if (!(await isFormerStoreLetGo())) return
  const request = { regToken, storeName, phone, whatsapp: phone, pin, deviceId: getDeviceId() }
  const answer = await askForStore('/api/auth/google/complete-signup', request)
  if (isAlreadyRegistered(answer)) {
    // The known store ID goes into the login field, so that the user has only the PIN left to
    // type.
    if (answer.existingStoreId) writeFields({ 'act-store-id-input': answer.existingStoreId })
    cancelGoogleSignup()
    switchAuthLayer('login')
    return warn(answer.message || 'Akun Google, WhatsApp, atau perangkat ini sudah terdaftar. Silakan masuk.')
  }
  if (!answer.success) return refuse(failureText(answer, 'Gagal mengaktifkan toko.'))
  const store = signedUpStore(answer, { storeName, phone, email })
  // Stored before completeSignup, which starts the new store's first sync and may load the page
  // anew.
  keepToken(answer, store.store_id)
  // The store exists by now, so the registration token is dropped even if binding the device fails
  // below.
  cancelGoogleSignup()
  await completeSignup(store, pin)
  toast(`✅ Toko ${store.store_name} berhasil diaktifkan dengan Google!`, 'success', 5_000)
}

/**
 * The pending sign-up must be set before the dialog opens, because openStoreLoginModal chooses the
 * layer by it. The placeholder matters too: renderGoogleSignupLayerState shows the form only for a
 * non-empty email, so an undecodable token would otherwise lead back to the first step.
 */
function beginSignup(regToken: string): true {
  const { email, name } = decodeGoogleRegProfile(regToken) ?? {}
  signInState.pendingGoogleSignup = { regToken, email: email || 'Akun Google Terverifikasi', name }
  openStoreLoginModal()
  focusField('google-signup-store-name')
  toast('Email Google berhasil diverifikasi! Lengkapi Nama Toko, No. WA, dan PIN.', 'success', 5_000)
  return true
}

/**
 * No button started this, so errors are caught here and not by whileAsking. That includes the
 * rejection by completeStoreTerminalLogin when the device stays in its former store.
 */
async function signInWithTicket(ticket: string): Promise<boolean> {
  try {
    const answer = await askForStore('/api/auth/google/exchange', { ticket, deviceId: getDeviceId() })
    const { success, license, storeName, message } = answer
    // Success without a store ID counts as a failure, since the device can't be bound without one.
    if (!success || !license.store_id) {
      refuse(message || 'Gagal menyelesaikan login Google.')
      return false
    }
    const store = { ...license, store_name: license.store_name || storeName || 'Toko Duzud' }
    keepToken(answer, store.store_id)
    // No PIN is known on this path; it defaults to empty, and bindTo then skips provisionOwner.
    await completeStoreTerminalLogin(store)
    toast(`✅ Berhasil masuk dengan Google (${store.store_name})!`, 'success', 5_000)
    return true
  } catch (error) {
    refuse(`Gagal menukar sesi Google: ${getErrorMessage(error)}`)
    return false
  }
}

/**
 * The last two keys follow the spread, so they override fields of the same name in auth.
 */
function keepToken({ auth }: StoreSessionAnswer, storeId: string): void {
  rememberLogin(PRIMARY_ENDPOINT.url, { ...auth, success: true, store_id: storeId })
}
