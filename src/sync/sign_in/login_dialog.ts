/*
 * Runs the one dialog that holds login, sign-up, OTP and PIN recovery. Whoever opens it goes
 * through switchAuthLayer, which shows exactly one layer and prepares the fields of sign-up and
 * recovery. A Google sign-up pending in signInState decides whether the dialog opens on sign-up or
 * on login. The dialog can also act as a gate without a close button, and it steps aside while
 * another dialog asks something.
 */
import { attempt } from '../../attempt.js'
import { digitsOf } from '../../domain/index.js'
import { isShown, openModal } from '../../shell/dialogs/overlays.js'
import { ensurePosLandingView } from '../../shell/frame/landing_view.js'
import {
  byId,
  focusOnOpening,
  readText,
  selectTab,
  setShown,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { signedInAccount } from '../account/account_record.js'
import { closeIfShown, showMessage } from './form_parts.js'
import { stopOtpCountdown } from './otp_countdown.js'
import { isPhone } from './sign_in_rules.js'
import { hasPendingGoogleSignup, signInState } from './sign_in_state.js'
import { applyVendorWhatsAppLinksToDom, syncVendorWhatsAppLinks } from './support_links.js'

const DIALOG = 'modal-activation-lock'
const PIN_FIELDS = ['act-store-pin-input', 'signup-store-pin', 'forgot-new-pin-input']
/**
 * These are emptied by forgetTypedSecrets, but showPins switches only PIN_FIELDS between hidden
 * and readable.
 */
const SECRET_FIELDS = [...PIN_FIELDS, 'google-signup-store-pin', 'otp-input', 'forgot-otp-input']
const AUTOFILL_MS = 150

export function openStoreLoginModal(): void {
  ensurePosLandingView()
  openModal(DIALOG)
  switchAuthLayer(hasPendingGoogleSignup() ? 'signup' : 'login')
  // Not awaited, so the dialog can be used while the support links are still being updated.
  void attempt('[StoreAccount]', syncVendorWhatsAppLinks)
}

export function closeStoreLoginModal(): void {
  // Otherwise the interval would go on ticking behind the closed dialog.
  stopOtpCountdown()
  closeIfShown(DIALOG)
}

/** The login lies above every dialog, so it makes way for a question. */
export async function askBesideLogin(question: () => Promise<boolean>): Promise<boolean> {
  const wasShown = isShown(DIALOG)
  closeIfShown(DIALOG)
  const answer = await question()
  // Reopened only if it was open before and the question hasn't opened it itself. No layer is
  // switched, so the user comes back to the same one.
  if (wasShown && !isShown(DIALOG)) openModal(DIALOG)
  return answer
}

export function showGateUnlessSignedIn(): void {
  if (signedInAccount()) closeIfShown(DIALOG)
  // The start asks twice, and the user may be typing by the second time.
  else if (!isShown(DIALOG)) showGate()
}

function showGate(): void {
  setShown('btn-close-store-login', false)
  openModal(DIALOG)
  // The address is checked as well, because the gate may open before beginSignup has recorded the
  // pending sign-up.
  switchAuthLayer(hasPendingGoogleSignup() || location.href.includes('google_reg=') ? 'signup' : 'login')
}

/** The login with empty fields, and no way around it. */
export function askForAnotherStore(): void {
  openStoreLoginModal()
  setShown('btn-close-store-login', false)
  writeFields({ 'act-store-id-input': '' })
  forgetTypedSecrets()
  focusOnOpening('act-store-id-input')
  // A browser fills in the login that it has saved a moment after the fields appear.
  setTimeout(() => {
    // The selector matches only what the browser filled in, so anything the user typed within the
    // 150 ms stays.
    for (const field of document.querySelectorAll<HTMLInputElement>(`#${DIALOG} input:-webkit-autofill`))
      field.value = ''
  }, AUTOFILL_MS)
}

/** The dialog stays in the page, where the next person must not find the owner's PIN. */
export function forgetTypedSecrets(): void {
  writeFields(Object.fromEntries(SECRET_FIELDS.map((id) => [id, ''])))
  // Hides the PINs again, so that the next one isn't typed in plain view.
  showPins(false)
}

/**
 * Accepts 'forgot_pin' as well as 'forgot-pin'. An unknown name shows the login, so the dialog is
 * never left without a layer.
 */
export function switchAuthLayer(layer = 'login'): void {
  const name = layer.replace('_', '-')
  const isRecovery = name === 'forgot-pin' || name === 'reset-pin'
  setShown('auth-layer-signup', name === 'signup')
  setShown('auth-layer-otp', name === 'otp')
  setShown('auth-layer-forgot-pin', isRecovery)
  setShown('auth-layer-login', !isRecovery && name !== 'signup' && name !== 'otp')
  setShown('forgot-pin-step-1', name !== 'reset-pin')
  setShown('forgot-pin-step-2', name === 'reset-pin')
  if (name === 'signup') renderGoogleSignupLayerState()
  // Runs for 'forgot-pin' alone: on 'reset-pin' it would switch the channel back to email in the
  // middle of a reset.
  if (name === 'forgot-pin') beginRecovery()
  applyVendorWhatsAppLinksToDom()
}

export function toggleForgotPinForm(show = true): void {
  switchAuthLayer(show ? 'forgot-pin' : 'login')
}

export function switchForgotChannel(channel = 'email'): void {
  signInState.forgotPinChannel = channel === 'whatsapp' ? channel : 'email'
  selectTab('forgot-pin', signInState.forgotPinChannel)
  // Null removes the aria-hidden attribute.
  byId('forgot-pin-wa-panel').ariaHidden = channel === 'whatsapp' ? null : 'true'
}

export function toggleStorePinVisibility(): void {
  // One field can speak for all of PIN_FIELDS, because showPins changes them together.
  showPins(byId('act-store-pin-input', HTMLInputElement).type === 'password')
}

/**
 * Neither closes the dialog nor changes the layer; a caller that wants the login has to switch to
 * it.
 */
export function cancelGoogleSignup(): void {
  signInState.pendingGoogleSignup = null
  renderGoogleSignupLayerState()
}

function renderGoogleSignupLayerState(): void {
  const email = signInState.pendingGoogleSignup?.email
  setShown('signup-manual-form-wrap', false)
  setShown('signup-google-step-1', !email)
  setShown('signup-google-step-2', Boolean(email))
  writeText('google-signup-email-display', email || '-')
}

function showPins(areShown: boolean): void {
  for (const id of PIN_FIELDS) byId(id, HTMLInputElement).type = areShown ? 'text' : 'password'
  for (const id of ['pin-toggle-icon', 'btn-toggle-pin-text']) writeText(id, areShown ? 'Tutup' : 'Lihat')
}

function beginRecovery(): void {
  const identifier = readText('act-store-id-input')
  showMessage('forgot-wa-offline-alert', '')
  if (identifier.includes('@')) fillIfEmpty('forgot-pin-email-input', identifier.toLowerCase())
  else if (isPhone(digitsOf(identifier))) fillIfEmpty('forgot-pin-phone-input', identifier)
  switchForgotChannel('email')
}

/**
 * Keeps a value that is already there, so entering recovery twice doesn't overwrite a correction.
 */
export function fillIfEmpty(field: string, value: string): void {
  if (readText(field) === '') writeFields({ [field]: value })
}
