/*
 * Keeps the owner dashboard behind a PIN dialog and decides when the page may connect and load.
 * Submitting the dialog has the PIN checked, opens a session for the store and then goes through
 * enterDashboard again, so it is the check of the session, not the accepted PIN, that closes the
 * dialog. A failed check takes the opposite path: the live channels, the held PIN and the held
 * store are let go before the dialog is shown. No sign-in state is kept here; each check asks the
 * session anew.
 */
import { normalizeStoreId, pinDigest, STORAGE_KEYS, USER_ROLES } from '../../domain/index.js'
import {
  byId,
  focusField,
  focusOnOpening,
  readText,
  setShown,
  whileBusy,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { clearOwnerDashboardSession } from '../../store/disk/owner_session.js'
import { blankPage } from '../frame/blank_page.js'
import { initDeviceAwareNavigation } from '../frame/till_links.js'
import { releaseStore } from '../loading/held_store.js'
import { fetchDashboardData } from '../loading/load.js'
import { closeModal, openModal } from '../ui/dialogs.js'
import { showToast } from '../ui/toast.js'
import { isPlainWebMode } from './mode.js'
import { type AcceptedPin, NO_PIN, normalizeIdentifier, validateOwnerPin } from './pin_check.js'
import { disconnect, initOwnerSupabase } from './realtime.js'
import { closeOwnerSession, isOwnerAuthenticated, openOwnerSession } from './session.js'
import { getActiveStoreId, normalizeOwnerStoreId, updateOwnerStoreHeader } from './store_identity.js'
import { forgetPin, holdPin, logInAnywhere } from './store_login.js'

export const GATE = 'modal-owner-pin-gate'

const STORE_FIELD = 'owner-store-id-input'
const PIN_FIELD = 'owner-pin-input'
const MARKED_MS = 1_000

const ASKS_FOR_STORE = 'Masukkan Email Google / No. WA / Kode Toko dan PIN COS / Owner Anda untuk membuka dashboard.'
const ASKS_FOR_PIN =
  'Dashboard ini memuat laporan omzet dan data rahasia toko. Masukkan PIN COS / Owner untuk membuka akses.'
const TROUBLE = 'Terjadi gangguan saat memverifikasi PIN. Silakan coba lagi.'

/** Connects and loads for whoever is signed in, and shows everyone else the gate. */
export async function enterDashboard(): Promise<void> {
  if (!checkOwnerPinAuth()) return
  updateOwnerStoreHeader()
  initOwnerSupabase()
  await fetchDashboardData()
}

/** Whether the gate is open. Behind a shut one the page has nothing of a store. */
export function checkOwnerPinAuth(): boolean {
  removeStorageItem(STORAGE_KEYS.LEGACY_OWNER_AUTH_TOKEN)
  const isSignedIn = isOwnerAuthenticated()
  if (!isSignedIn) leaveStore()
  prepareGate()
  if (isSignedIn) closeModal(GATE)
  else {
    openModal(GATE)
    // prepareGate has to run first: it may fill the store field from the remembered id, and only a
    // field still empty after that takes the focus from the PIN.
    focusOnOpening(isPlainWebMode() && readText(STORE_FIELD) === '' ? STORE_FIELD : PIN_FIELD)
  }
  return isSignedIn
}

export function lockOwnerDashboard(): void {
  // The session has to end before the check, which would otherwise find it active and close the
  // dialog again.
  closeOwnerSession()
  checkOwnerPinAuth()
}

export async function submitOwnerPinAuth(event?: Event): Promise<void> {
  event?.preventDefault()
  const pin = readText(PIN_FIELD)
  // In plain web mode a typed identifier wins; an empty one, or any other mode, falls back to the
  // active store.
  const store = (isPlainWebMode() && normalizeIdentifier(readText(STORE_FIELD))) || getActiveStoreId()
  if (isPlainWebMode() && store === '') return complain('Silakan masukkan Email, No. WA, atau Kode Toko!', STORE_FIELD)
  if (pin === '') return complain(NO_PIN)
  try {
    await whileBusy('btn-submit-owner-pin', 'Memverifikasi PIN...', () => signIn(store, pin))
  } catch (error) {
    console.warn('[OwnerAuth]', error)
    complain(TROUBLE)
  }
}

async function signIn(store: string, pin: string): Promise<void> {
  const result = await validateOwnerPin(pin, store)
  if (!result.success) return refusePin(result.error)
  // The identifier may have been a phone number or an email, so the id that came with the accepted
  // PIN goes first; the typed one serves only where that is empty or unusable.
  const storeId = normalizeOwnerStoreId(result.storeId) || normalizeStoreId(store)
  if (!(await beginSession(storeId, pin, result))) return complain(TROUBLE)
  setShown('owner-pin-error', false)
  showToast(`Akses Diterima. Selamat Datang ${result.supervisorName}!`)
  // Not awaited, so signIn ends without waiting for the load.
  void enterDashboard()
}

async function beginSession(storeId: string, pin: string, accepted: AcceptedPin): Promise<boolean> {
  const { storeName, verifiedRole: role = USER_ROLES.OWNER, isMasterOwner } = accepted
  const opens = () => {
    // Written and then read back, because away from the shop's device isOwnerAuthenticated also
    // wants a valid token and clears the session without one. Hence the second call after
    // logInAnywhere, which has to write the session again.
    openOwnerSession({ storeId, storeName, role: isMasterOwner ? undefined : role })
    return isOwnerAuthenticated()
  }
  // A PIN that only this device has accepted brings no token.
  if (!opens() && !((await logInAnywhere(storeId, pin)) && opens())) {
    clearOwnerDashboardSession()
    return false
  }
  // The till takes this digest for the owner's PIN.
  if (role === USER_ROLES.OWNER && !isMasterOwner) {
    writeStorageItem(STORAGE_KEYS.OWNER_PIN_HASH_PREFIX + storeId, pinDigest(pin))
    // ensureToken logs in with this PIN when another endpoint needs a token later in the visit.
    holdPin(storeId, pin)
  }
  return true
}

function leaveStore(): void {
  disconnect()
  forgetPin()
  if (releaseStore()) blankPage()
}

function prepareGate(): void {
  const asksForStore = isPlainWebMode()
  if (asksForStore && readText(STORE_FIELD) === '') {
    // Only an empty field is filled, so a repeated check keeps what the visitor typed.
    writeFields({ [STORE_FIELD]: normalizeOwnerStoreId(readStorageItem(STORAGE_KEYS.OWNER_STORE_ID)) })
  }
  writeFields({ [PIN_FIELD]: '' })
  setShown('owner-store-id-field-wrap', asksForStore)
  setShown('btn-owner-google-login', asksForStore)
  setShown('owner-pin-store-badge-wrap', !asksForStore)
  writeText('owner-pin-store-badge-text', getActiveStoreId() || 'TOKO AKTIF')
  writeText('owner-pin-instruction-text', asksForStore ? ASKS_FOR_STORE : ASKS_FOR_PIN)
  initDeviceAwareNavigation()
}

function refusePin(text: string): void {
  const field = byId(PIN_FIELD, HTMLInputElement)
  field.value = ''
  field.ariaInvalid = 'true'
  setTimeout(() => field.removeAttribute('aria-invalid'), MARKED_MS)
  complain(text)
}

function complain(text: string, field = PIN_FIELD): void {
  writeText('owner-pin-error-text', text)
  setShown('owner-pin-error', true)
  focusField(field)
}
