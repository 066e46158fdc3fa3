import type { ProductRecord, StockMutationRecord, StoreAccountRecord } from '../domain/index.js'
import type { RestClient } from '../store/repositories/rest_datasource.js'

/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

/** Runs when it is awaited, not before. */
interface TableQuery extends PromiseLike<unknown> {
  update: (values: object) => TableQuery
  eq: (column: string, value: unknown) => TableQuery
}

declare module '../globals.js' {
  interface GlobalKeys {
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
    requestForgotPinEmailOtp: () => void
    requestForgotPinOtp: () => void
    requestForgotPinViaEmailPrompt: () => void
    requestOtpViaEmailPrompt: () => void
    resendForgotPinOtp: () => void
    resendSignupOtp: () => void
    SessionGuard: GlobalKeys['sessionGuard']
    sessionGuard: { currentSlot: string | null; getTerminalSlot: () => string; promptSwitchSlot: () => void }
    startAutoSyncTimer: () => void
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
    syncProductsStockToCloud: (products: readonly ProductRecord[]) => Promise<void>
    syncRepository: {
      enqueue: (kind: string, record: object) => Promise<void>
      triggerManualSync: () => Promise<unknown>
    }
    syncStockMutationToCloud: (mutation: StockMutationRecord, product?: ProductRecord) => Promise<void>
    syncStore: { subscribe: (listener: (state: { status: string; label: string }) => void) => () => void }
    syncStorePinToCloud: (client: null, storeId: string | null, pin: string, phone: string | null) => Promise<boolean>
    syncToSupabase: (
      silent?: boolean,
      fullSync?: boolean,
      options?: { reason?: string; showToast?: boolean; forcePull?: boolean },
    ) => Promise<unknown>
    toggleStorePinVisibility: () => void
    toggleSyncGuardEmergencyMode: () => void
    triggerBackgroundSync: (delayMs: number) => void
    triggerSmartMorningSync: (reason: string) => void
    updateAuthHelpWaHref: (link: HTMLElement, mode: string) => void
  }
}
