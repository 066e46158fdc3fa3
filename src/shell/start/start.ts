/*
 * Mounts the page first and then sets off the sync, the routing and the store's details without
 * awaiting any of them. Helpers from elsewhere are looked up by global name at the moment of the
 * call, so they must be published before startPosApp runs.
 */
import { callGlobal, lookup } from '../../globals.js'
import { mountLayoutToDom } from '../../layout/app_layout.js'
import { openMockupAboutModal } from '../about_guide.js'
import { attempt } from '../attempt.js'
import { AppBootstrapService } from '../bootstrap.js'
import { registerMenuAction } from '../dialog_openers.js'
import { navigationRouterService } from '../navigation.js'
import { PwaService } from '../pwa.js'
import { mountModalsToDom } from './modal_mount.js'

/** Shows the till, then starts what may take its time. */
export function startPosApp(): void {
  mountLayoutToDom()
  mountModalsToDom()
  registerMenuAction('about-app', openMockupAboutModal)
  // Runs up to its first await and goes on after startPosApp has returned, so a slow clean slate
  // doesn't hold up the screen.
  void startSync()
  PwaService.init()
  navigationRouterService.initApp()

  const storeAccount = lookup('storeAccountModalWidget')
  // Each step has an attempt of its own and none is awaited, so they don't queue behind one
  // another.
  void attempt(() => storeAccount?.renderStoreAccountInfo())
  void attempt(() => callGlobal('applyAboutConfigToUI'))
  void attempt(() => callGlobal('fetchAndApplyAboutConfig'))
  void attempt(() => storeAccount?.syncVendorWhatsAppLinks())
  void attempt(() => storeAccount?.handleGoogleAuthCallbackFromUrl())
  void attempt(() => callGlobal('populateLoginEmployeeDropdown'))
}

async function startSync(): Promise<void> {
  try {
    await AppBootstrapService.waitForCleanSlate()
    await lookup('offlineSyncEngine')?.initEngine()
  } catch (error) {
    // Compared by identity: that one error object has a message of its own on the screen, while
    // other failures only reach the console.
    if (error === AppBootstrapService.cleanSlateError) AppBootstrapService.showCleanSlateFailure()
    else console.error('[Main] Offline startup gagal:', error)
  }
}
