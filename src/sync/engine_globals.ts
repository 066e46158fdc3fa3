/*
 * Lists the sync's classes, services and functions under the flat names by which pages reach them.
 * Nothing is called here: the object only refers to what the imported modules have made, the
 * single engine among them. Some values stand under several names, such as logoutStore and
 * logoutStoreAccount, so a change to one function shows under each of its names. The functions
 * taken off offlineSyncEngine lose their object, which works as long as they don't use this. The
 * types of all keys flow into GlobalKeys through src/sync/globals.ts, so renaming a key here also
 * changes what typed lookups accept.
 */
import { getStoreAccount, saveStoredStoreAccount } from './account/account_record.js'
import { forceLogoutStoreAccountWithOwnerPin, logoutStoreAccount, resetStoreToCleanSlate } from './account/logout.js'
import { autoProvisionCosEmployee } from './account/owner_account.js'
import { reauthenticateStoreSession } from './account/renew_session.js'
import { checkStoreLoginOnStartup, StoreAccountService, storeAccountService } from './account/store_account.js'
import { cleanStoreScopedData } from './account/store_wipe.js'
import {
  activeKey,
  activeUrl,
  getActiveSupabaseClient,
  getApiUrl,
  getEffectiveStoreId,
} from './connection/active_endpoint.js'
import { ConnectionManager, connectionManager } from './connection/connection_manager.js'
import { getDeviceId } from './connection/device_id.js'
import { SupabaseClient, supabaseClient } from './connection/rest_client.js'
import { StoreAuthService, storeAuthService } from './connection/store_auth.js'
import { OfflineSyncEngine, offlineSyncEngine } from './engine.js'
import { SessionGuardService, sessionGuardService } from './guard/session_guard.js'
import { broadcastEmployeeUpdateSignal } from './guard/store_channel.js'
import { syncStorePinToCloud, testSupabaseConnection } from './push/store_row.js'
import { applyCloudProductMetadataToLocal } from './rows/product_rows.js'
import {
  buildCloudProductTierFields,
  decodeProductTierFromCloud,
  encodeProductTierDescription,
  stripTierMetaFromDescription,
} from './rows/product_tiers.js'
import { getSyncVendorWhatsAppNumber, getVendorWhatsAppNumber, normalizeVendorWaDigits } from './vendor_contact.js'

/** On the till the staff's function takes this name, and that one has an answer. */
const provisionOwner: (storeName: string, pin?: string, phone?: string) => unknown = autoProvisionCosEmployee

/** The names that both pages have. They stand apart, so that the owner page loads none of the till's dialogs. */
export const syncEngineGlobals = {
  ConnectionManager,
  DroviPosConnectionManager: ConnectionManager,
  connectionManager,
  // A fixed answer that looks at neither the address nor the build, so a branch that depends on it
  // being true is never taken.
  isDevEnvironment: (): boolean => false,
  // Fixed as well: it answers true whatever origin the page was loaded from, and so can't be used
  // to tell one origin from another.
  isLocalAppOrigin: (): boolean => true,
  getApiUrl,
  cleanSupabaseUrl: activeUrl,
  cleanSupabaseKey: activeKey,

  StoreAuthService,
  storeAuthService,
  deviceId: getDeviceId,
  SupabaseClient,
  supabaseClient,
  getActiveSupabaseClient,

  StoreAccountService,
  storeAccountService,
  getEffectiveStoreId,
  getOrCreateStoreId: getEffectiveStoreId,
  getOrCreateDeviceId: getDeviceId,
  getStoredStoreAccount: getStoreAccount,
  // Passes on the first argument alone, so anything further that a caller gives never reaches
  // saveStoredStoreAccount. The record is typed unknown, which lets a caller hand over a value it
  // hasn't checked.
  saveStoredStoreAccount: (record: unknown): void => saveStoredStoreAccount(record),
  cleanStoreScopedData,
  resetStoreToCleanSlate,
  checkStoreLoginOnStartup,
  logoutStoreAccount,
  logoutStore: logoutStoreAccount,
  reauthenticateStoreSession,
  forceLogoutStoreAccountWithOwnerPin,
  autoProvisionCosEmployee: provisionOwner,

  SessionGuardService,
  sessionGuardService,
  SessionGuard: sessionGuardService,
  sessionGuard: sessionGuardService,
  broadcastEmployeeUpdateSignal,

  getVendorWhatsAppNumber,
  getSyncVendorWhatsAppNumber,
  normalizeVendorWaDigits,

  syncStorePinToCloud,
  testSupabaseConnection,

  stripTierMetaFromDescription,
  buildCloudProductTierFields,
  encodeProductTierDescription,
  decodeProductTierFromCloud,
  applyCloudProductMetadataToLocal,

  OfflineSyncEngine,
  offlineSyncEngine,
  openStoreLoginModal: offlineSyncEngine.openStoreLoginModal,
  closeStoreLoginModal: offlineSyncEngine.closeStoreLoginModal,
  openStoreLoginOrAccountModal: offlineSyncEngine.openStoreLoginOrAccountModal,
  closeStoreAccountModal: offlineSyncEngine.closeStoreAccountModal,
  initApp: offlineSyncEngine.initEngine,
  setupKeyboardShortcuts: offlineSyncEngine.setupKeyboardShortcuts,
}
