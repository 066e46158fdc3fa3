import { logoutStoreAccount } from '../account/logout.js'
import { storeAccountService } from '../account/store_account.js'
import {
  closeStoreAccountModal,
  copyStoreOwnerLink,
  openStoreLoginOrAccountModal,
  renderStoreAccountInfo,
} from './account_dialog.js'
import { completeStoreTerminalLogin } from './bind_device.js'
import {
  cancelGoogleSignup,
  handleGoogleAuthCallbackFromUrl,
  startGoogleAuth,
  submitGoogleCompleteSignup,
} from './google.js'
import {
  askForAnotherStore,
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
import {
  requestForgotPinEmailOtp,
  requestForgotPinOtp,
  requestForgotPinViaEmailPrompt,
  resendForgotPinOtp,
  submitResetPinWithOtp,
} from './pin_reset.js'
import { normalizeWaDigits } from './sign_in_rules.js'
import { hasPendingGoogleSignup, signInState } from './sign_in_state.js'
import { requestOtpViaEmailPrompt, resendSignupOtp, submitDirectSignup, submitVerifyOtp } from './signup_by_code.js'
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

  submitDirectSignup,
  submitVerifyOtp,
  resendSignupOtp,
  requestOtpViaEmailPrompt,
  startOtpCountdown,
  stopOtpCountdown,

  switchForgotChannel,
  requestForgotPinOtp,
  requestForgotPinEmailOtp,
  requestForgotPinViaEmailPrompt,
  resendForgotPinOtp,
  submitResetPinWithOtp,

  startGoogleAuth,
  handleGoogleAuthCallbackFromUrl,
  hasPendingGoogleSignup,
  submitGoogleCompleteSignup,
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

  static getInstance(): StoreAccountModalWidget {
    return storeAccountModalWidget
  }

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

  get syncGuardMode() {
    return syncGuard.mode
  }

  get syncGuardOriginLogout() {
    return syncGuard.isForLogout
  }
}

export const storeAccountModalWidget = Object.assign(new StoreAccountModalWidget(), accountEntryPoints)
