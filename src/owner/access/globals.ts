/*
 * Gathers functions of the owner page into two objects, keyed by their own names, and calls none
 * of them. The objects have no key in common, so merging them loses nothing in either order.
 */
import { startAutoRefreshTimer } from '../frame/clock.js'
import { initDeviceAwareNavigation } from '../frame/till_links.js'
import { fetchDashboardData } from '../loading/load.js'
import { deduplicateOwnerProducts } from '../loading/product_list.js'
import { cleanSupabaseKey, cleanSupabaseUrl, openSettingsModal, saveOwnerSupabaseSettings } from './backend_settings.js'
import { isDevEnvironment } from './dev_banner.js'
import { handleOwnerGoogleCallbackFromUrl, startOwnerGoogleLogin } from './google.js'
import { isAccessedFromVel, isNativePlatformApp } from './mode.js'
import { hashVendorPin, validateOwnerPin } from './pin_check.js'
import { checkOwnerPinAuth, lockOwnerDashboard, submitOwnerPinAuth } from './pin_gate.js'
import { getOwnerSupabaseClient, initOwnerSupabase } from './realtime.js'
import { isOwnerAuthenticated } from './session.js'
import { getActiveStoreId } from './store_identity.js'
import { openStoreSelectorModal } from './store_selector.js'
import { verifyMasterPinOnServer } from './vendor.js'

/**
 * Shorthand keys: renaming one of these functions also renames the key by which others find it.
 */
export const replacingAccessGlobals = { isDevEnvironment, cleanSupabaseUrl, cleanSupabaseKey }

/**
 * Several entries return promises and must be awaited, hashVendorPin and validateOwnerPin among
 * them; an unawaited result is always truthy. isAccessedFromVel looks like a plain question, but
 * writes its answer to storage at each call.
 */
export const accessGlobals = {
  isAccessedFromVel,
  isNativePlatformApp,
  initDeviceAwareNavigation,
  getActiveStoreId,

  isOwnerAuthenticated,
  checkOwnerPinAuth,
  validateOwnerPin,
  submitOwnerPinAuth,
  lockOwnerDashboard,
  hashVendorPin,
  verifyMasterPinOnServer,
  startOwnerGoogleLogin,
  handleOwnerGoogleCallbackFromUrl,

  initOwnerSupabase,
  getOwnerSupabaseClient,
  openStoreSelectorModal,
  openSettingsModal,
  saveOwnerSupabaseSettings,
  fetchDashboardData,
  startAutoRefreshTimer,
  deduplicateOwnerProducts,
}
