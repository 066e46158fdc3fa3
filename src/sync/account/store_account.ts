/*
 * Offers the account functions of several modules through one shared object, so that callers need
 * a single import. The service keeps no account of its own: its fields are references to
 * functions, and its getter asks the account record anew. The startup check works through a widget
 * that is looked up when it is called.
 */
import { type StoreAccountRecord, sha256Pure } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { getDeviceId } from '../connection/device_id.js'
import { readStoredStoreAccount } from '../connection/store_scope.js'
import {
  getActiveSlot,
  getStoreAccount,
  loadStoreAccount,
  saveStoreAccount,
  saveStoredStoreAccount,
  setActiveSlot,
} from './account_record.js'
import {
  finalizeStoreLogout,
  forceLogoutStoreAccountWithOwnerPin,
  logoutStoreAccount,
  resetStoreToCleanSlate,
} from './logout.js'
import { autoProvisionCosEmployee, verifyLocalOwnerPinForForceLogout } from './owner_account.js'
import { reauthenticateStoreSession } from './renew_session.js'
import { cleanStoreScopedData } from './store_wipe.js'

/** The store that this device serves, and all that hangs on it. */
export class StoreAccountService {
  readonly getOrCreateDeviceId = getDeviceId
  readonly loadStoreAccount = loadStoreAccount
  readonly getStoreAccount = getStoreAccount
  readonly getStoredStoreAccount = readStoredStoreAccount
  readonly saveStoreAccount = saveStoreAccount
  readonly saveStoredStoreAccount = saveStoredStoreAccount
  readonly getActiveSlot = getActiveSlot
  readonly setActiveSlot = setActiveSlot
  readonly sha256Pure = sha256Pure
  readonly cleanStoreScopedData = cleanStoreScopedData
  readonly resetStoreToCleanSlate = resetStoreToCleanSlate
  /**
   * The function is declared below the class, which works because function declarations are
   * hoisted; as a const arrow it would not yet exist when the instance is built.
   */
  readonly checkStoreLoginOnStartup = checkStoreLoginOnStartup
  readonly finalizeStoreLogout = finalizeStoreLogout
  readonly logoutStoreAccount = logoutStoreAccount
  readonly reauthenticateStoreSession = reauthenticateStoreSession
  readonly verifyLocalOwnerPinForForceLogout = verifyLocalOwnerPinForForceLogout
  readonly forceLogoutStoreAccountWithOwnerPin = forceLogoutStoreAccountWithOwnerPin
  readonly autoProvisionCosEmployee = autoProvisionCosEmployee

  /**
   * A getter, because a field would keep the account of the moment when the service was
   * constructed.
   */
  get currentStoreAccount(): StoreAccountRecord | null {
    return getStoreAccount()
  }
}

export const storeAccountService = new StoreAccountService()

/** The till stays behind the store login until a store is signed in. The owner page has a gate of its own. */
export function checkStoreLoginOnStartup(): void {
  // Where the lookup finds no widget, the call is skipped and no gate appears.
  lookup('storeAccountModalWidget')?.showGateUnlessSignedIn()
}
