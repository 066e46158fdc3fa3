import { attempt } from '../attempt.js'
import { callGlobal, lookup } from '../globals.js'
import { mountLayoutToDom } from '../layout/app_layout.js'
import { mountModalsToDom } from '../layout/modal_mount.js'
import { AppBootstrapService } from '../shell/bootstrap.js'
import { registerMenuAction } from '../shell/dialog_openers.js'
import { openMockupAboutModal } from '../shell/frame/about_guide.js'
import { navigationRouterService } from '../shell/frame/navigation.js'
import { PwaService } from '../shell/offline/pwa.js'

/** Shows the till, then starts what may take its time. */
export function startPosApp(): void {
  mountTill()
  void startSync()
  PwaService.init()
  navigationRouterService.initApp()

  const storeAccount = lookup('storeAccountModalWidget')
  void attempt('[Main]', () => storeAccount?.renderStoreAccountInfo())
  void attempt('[Main]', () => callGlobal('applyAboutConfigToUI'))
  void attempt('[Main]', () => callGlobal('fetchAndApplyAboutConfig'))
  void attempt('[Main]', () => storeAccount?.syncVendorWhatsAppLinks())
  void attempt('[Main]', () => storeAccount?.handleGoogleAuthCallbackFromUrl())
  void attempt('[Main]', () => callGlobal('populateLoginEmployeeDropdown'))
}

/** The frame, the dialogs and the features that serve them. Page tests start this much, and nothing that goes online. */
export function mountTill(): void {
  mountLayoutToDom()
  mountModalsToDom()
  registerMenuAction('about-app', openMockupAboutModal)
}

async function startSync(): Promise<void> {
  try {
    await AppBootstrapService.waitForCleanSlate()
    await lookup('offlineSyncEngine')?.initEngine()
  } catch (error) {
    if (error === AppBootstrapService.cleanSlateError) AppBootstrapService.showCleanSlateFailure()
    else console.error('[Main] Offline startup gagal:', error)
  }
}
