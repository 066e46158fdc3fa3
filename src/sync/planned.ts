/*
 * Tells the type checker about globals that are called by name, and creates none of them:
 * everything here is types and vanishes at run time. The declarations merge into the interface of
 * the globals module, so callers are checked against these signatures. Whether a global exists
 * when it is called depends on the code that assigns it.
 */
import type { StoreAccountRecord } from '../domain/index.js'
import type { RestClient } from '../store/repositories/rest_datasource.js'

/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

/** Runs when it is awaited, not before. */
interface TableQuery extends PromiseLike<unknown> {
  /**
   * Each step gives a query again, so a filter can follow the values: update(values).eq(column,
   * value).
   */
  update: (values: object) => TableQuery
  eq: (column: string, value: unknown) => TableQuery
}

/**
 * Merging demands that a property declared twice has the same type in both places. A signature
 * that is declared differently in the module itself therefore stops the build until the entry here
 * goes.
 */
declare module '../globals.js' {
  interface GlobalKeys {
    broadcastEmployeeUpdateSignal: (storeId: string) => void
    cancelGoogleSignup: () => void
    checkStoreLoginOnStartup: () => void
    closeStoreAccountModal: () => void
    closeStoreLoginModal: () => void
    closeStoreSyncGuardModal: () => void
    copyStoreOwnerLink: () => void
    getActiveSupabaseClient: () => { from: (table: string) => TableQuery }
    getEffectiveStoreId: () => string
    getStoredStoreAccount: () => StoreAccountRecord | null
    getSyncVendorWhatsAppNumber: () => string
    handleForceLogoutStoreAccount: () => void
    handleReauthStoreSession: () => void
    handleSyncGuardPrimaryAction: () => void
    loginWithStorePin: () => void
    logoutStoreAccount: () => void
    offlineSyncEngine: { initEngine: () => Promise<void> }
    openStoreLoginOrAccountModal: () => void
    /**
     * Only this one mode is accepted, so a call with another string doesn't compile.
     */
    openStoreSyncGuardModal: (mode: 'reauth') => void
    renderStoreAccountSyncPanel: () => void
    requestForgotPinEmailOtp: () => void
    requestForgotPinOtp: () => void
    requestForgotPinViaEmailPrompt: () => void
    requestOtpViaEmailPrompt: () => void
    resendForgotPinOtp: () => void
    resendSignupOtp: () => void
    /**
     * Both spellings are in use as keys. The type is taken from the other one, so the two can't
     * drift apart.
     */
    SessionGuard: GlobalKeys['sessionGuard']
    sessionGuard: { currentSlot: string | null; getTerminalSlot: () => string; promptSwitchSlot: () => void }
    startGoogleAuth: (mode: 'login' | 'signup') => void
    storeAccountModalWidget: {
      renderStoreAccountInfo: () => void
      syncVendorWhatsAppLinks: () => Promise<string>
      handleGoogleAuthCallbackFromUrl: () => Promise<boolean>
    }
    submitDirectSignup: () => void
    submitGoogleCompleteSignup: () => void
    submitResetPinWithOtp: () => void
    submitVerifyOtp: () => void
    supabaseClient: RestClient
    switchAuthLayer: (layer: string) => void
    switchForgotChannel: (channel: 'whatsapp' | 'email') => void
    toggleStorePinVisibility: () => void
    toggleSyncGuardEmergencyMode: () => void
    updateAuthHelpWaHref: (link: HTMLElement, mode: string) => void
  }
}
