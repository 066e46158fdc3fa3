/*
 * Gathers what the store account's dialogs can do into one shared widget object. Functions needed
 * at any time are imported at once, while the forms for sign-up, PIN reset and Google are loaded
 * when one of their actions is called. Such a call goes through `withForm`, which shows a notice
 * if the form can't be loaded. The widget holds no state of its own: its getters read
 * `signInState` and `syncGuard`, which the dialogs change. At the end the entry points are copied
 * onto the single instance, so they can be called on it like its own methods.
 */
import { refuse } from '../../shell/page_elements.js'
import { logoutStoreAccount } from '../account/logout.js'
import { storeAccountService } from '../account/store_account.js'
import { hasGoogleReturned } from '../connection/google_return.js'
import {
  closeStoreAccountModal,
  copyStoreOwnerLink,
  openStoreLoginOrAccountModal,
  renderStoreAccountInfo,
} from './account_dialog.js'
import { completeStoreTerminalLogin } from './bind_device.js'
import {
  askForAnotherStore,
  cancelGoogleSignup,
  closeStoreLoginModal,
  openStoreLoginModal,
  showGateUnlessSignedIn,
  switchAuthLayer,
  switchForgotChannel,
  toggleForgotPinForm,
  toggleStorePinVisibility,
} from './login_dialog.js'
import { startOtpCountdown, stopOtpCountdown } from './otp_countdown.js'
import { loginWithStorePin } from './pin_login.js'
import { normalizeWaDigits } from './sign_in_rules.js'
import { hasPendingGoogleSignup, signInState } from './sign_in_state.js'
import {
  applyVendorWhatsAppLinksToDom,
  buildAuthHelpWaUrl,
  syncVendorWhatsAppLinks,
  updateAuthHelpWaHref,
} from './support_links.js'
import {
  applySyncGuardModeUi,
  closeStoreSyncGuardModal,
  handleForceLogoutStoreAccount,
  handleReauthStoreSession,
  handleSyncGuardPrimaryAction,
  openStoreSyncGuardModal,
  renderStoreAccountSyncPanel,
  setSyncGuardStatus,
  syncGuard,
  toggleSyncGuardEmergencyMode,
} from './sync_guard_dialog.js'

/* A store signs up once and seldom forgets its PIN, so these forms aren't loaded with the till. */

const UNREACHABLE = 'Formulir ini belum dapat dimuat. Periksa koneksi internet, lalu coba lagi.'

/**
 * These are functions so that nothing is fetched until one is called. Once a module has loaded,
 * later calls get the same one, together with its state.
 */
const google = () => import('./google.js')
const signup = () => import('./signup_by_code.js')
const pinReset = () => import('./pin_reset.js')

/**
 * Only a failed load is caught and turned into the notice. An error raised by `run` passes on to
 * the caller.
 */
async function withForm<Form>(load: () => Promise<Form>, run: (form: Form) => Promise<void>): Promise<void> {
  const form = await load().catch((error) => console.warn('[StoreAccount]', error))
  return form ? run(form) : refuse(UNREACHABLE)
}

/** What the widget does that is also published under its own name. */
export const accountEntryPoints = {
  openStoreLoginModal,
  closeStoreLoginModal,
  openStoreLoginOrAccountModal,
  closeStoreAccountModal,
  switchAuthLayer,
  toggleStorePinVisibility,
  toggleForgotPinForm,
  loginWithStorePin,
  copyStoreOwnerLink,
  updateAuthHelpWaHref,

  // The arrow around the loader keeps this entry callable before the form's module exists; naming
  // the function directly would need an import at start.
  submitDirectSignup: () => withForm(signup, (form) => form.submitDirectSignup()),
  submitVerifyOtp: () => withForm(signup, (form) => form.submitVerifyOtp()),
  resendSignupOtp: () => withForm(signup, (form) => form.resendSignupOtp()),
  requestOtpViaEmailPrompt: () => withForm(signup, (form) => form.requestOtpViaEmailPrompt()),
  startOtpCountdown,
  stopOtpCountdown,

  switchForgotChannel,
  // The PIN reset has its own module, so asking for a code here doesn't load the sign-up form.
  requestForgotPinOtp: () => withForm(pinReset, (form) => form.requestForgotPinOtp()),
  requestForgotPinEmailOtp: () => withForm(pinReset, (form) => form.requestForgotPinEmailOtp()),
  requestForgotPinViaEmailPrompt: () => withForm(pinReset, (form) => form.requestForgotPinViaEmailPrompt()),
  resendForgotPinOtp: () => withForm(pinReset, (form) => form.resendForgotPinOtp()),
  submitResetPinWithOtp: () => withForm(pinReset, (form) => form.submitResetPinWithOtp()),

  startGoogleAuth: (mode?: string) => withForm(google, (form) => form.startGoogleAuth(mode)),
  // The check comes first, so an ordinary start doesn't load the Google module. This one goes past
  // `withForm`: a failed load reaches the caller instead of showing the notice.
  handleGoogleAuthCallbackFromUrl: async () =>
    hasGoogleReturned() && (await google()).handleGoogleAuthCallbackFromUrl(),
  hasPendingGoogleSignup,
  submitGoogleCompleteSignup: () => withForm(google, (form) => form.submitGoogleCompleteSignup()),
  cancelGoogleSignup,

  renderStoreAccountSyncPanel,
  openStoreSyncGuardModal,
  closeStoreSyncGuardModal,
  handleSyncGuardPrimaryAction,
  toggleSyncGuardEmergencyMode,
  handleReauthStoreSession,
  handleForceLogoutStoreAccount,
}

/** The till's dialogs for the store account, as one object. */
export class StoreAccountModalWidget {
  readonly storeAccountService = storeAccountService

  /**
   * These fields hold the imported functions themselves, so they can be handed on without binding
   * the widget.
   */
  readonly showGateUnlessSignedIn = showGateUnlessSignedIn
  readonly askForAnotherStore = askForAnotherStore
  readonly completeStoreTerminalLogin = completeStoreTerminalLogin
  readonly logoutStoreAccount = logoutStoreAccount
  readonly renderStoreAccountInfo = renderStoreAccountInfo
  readonly applySyncGuardModeUi = applySyncGuardModeUi
  readonly setSyncGuardStatus = setSyncGuardStatus
  readonly normalizeWaDigits = normalizeWaDigits
  readonly buildAuthHelpWaUrl = buildAuthHelpWaUrl
  readonly applyVendorWhatsAppLinksToDom = applyVendorWhatsAppLinksToDom
  readonly syncVendorWhatsAppLinks = syncVendorWhatsAppLinks

  /**
   * The constant is declared below the class. That works because it is read when this is called,
   * not when the class is defined.
   */
  static getInstance(): StoreAccountModalWidget {
    return storeAccountModalWidget
  }

  /**
   * A getter, because `pendingSignup` is replaced while the widget lives; a field would keep the
   * value from its creation.
   */
  get pendingSignup() {
    return signInState.pendingSignup
  }

  get pendingForgotPin() {
    return signInState.pendingForgotPin
  }

  get pendingGoogleSignup() {
    return signInState.pendingGoogleSignup
  }

  get forgotPinChannel() {
    return signInState.forgotPinChannel
  }

  /**
   * Changes with each switch of the dialog, whereas `syncGuardOriginLogout` tells what it was
   * opened for.
   */
  get syncGuardMode() {
    return syncGuard.mode
  }

  get syncGuardOriginLogout() {
    return syncGuard.isForLogout
  }
}

/**
 * `Object.assign` answers the same instance, now with the entry points as its own properties.
 * Their names must not clash with the class: one named like a getter, say `syncGuardMode`, would
 * raise while this module loads, and one named like a field would silently replace it. The type of
 * `getInstance` doesn't include them.
 */
export const storeAccountModalWidget = Object.assign(new StoreAccountModalWidget(), accountEntryPoints)
