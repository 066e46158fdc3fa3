import { attempt } from '../attempt.js'
import { catchUpWithMembers } from '../cashier/members/member_dialog.js'
import { startCashier } from '../cashier/start.js'
import { refreshScreens } from '../globals.js'
import { mountLayoutToDom } from '../layout/app_layout.js'
import { mountModalsToDom } from '../layout/modal_mount.js'
import { startPrinting } from '../printing/start.js'
import { AppBootstrapService } from '../shell/bootstrap.js'
import { registerMenuAction } from '../shell/dialogs/dialog_openers.js'
import { selectWhatGivesWay } from '../shell/field_selection.js'
import { openMockupAboutModal } from '../shell/frame/about_guide.js'
import { letBackCloseLayers } from '../shell/frame/back_history.js'
import { navigationRouterService } from '../shell/frame/navigation.js'
import { groupMoneyAsTyped } from '../shell/money_input.js'
import { PwaService } from '../shell/offline/pwa.js'
import { startStaff } from '../staff/start.js'
import { offlineSyncEngine } from '../sync/engine.js'
import { sessionGuardService } from '../sync/guard/session_guard.js'
import { finishStoreChange } from '../sync/sign_in/bind_device.js'
import { storeAccountModalWidget as storeAccount } from '../sync/sign_in/widget.js'
import { startSync } from '../sync/start.js'

/** Shows the till, then starts what may take its time. */
export function startPosApp(): void {
  mountTill()
  void startSyncEngine()
  PwaService.init()
  navigationRouterService.initApp()
  letBackCloseLayers()
  catchUpWithMembers()

  void attempt('[Main]', storeAccount.renderStoreAccountInfo)
  void attempt('[Main]', storeAccount.syncVendorWhatsAppLinks)
  void attempt('[Main]', storeAccount.handleGoogleAuthCallbackFromUrl)
  refreshScreens('populateLoginEmployeeDropdown')
}

/** The frame, the dialogs and the features that serve them. Page tests start this much, and nothing that goes online. */
export function mountTill(): void {
  mountLayoutToDom()
  mountModalsToDom()
  registerMenuAction('about-app', openMockupAboutModal)
  groupMoneyAsTyped()
  selectWhatGivesWay()
  // Services first: a feature may use one while it starts.
  startSync()
  startPrinting()
  startStaff()
  startCashier()
}

async function startSyncEngine(): Promise<void> {
  try {
    await AppBootstrapService.waitForCleanSlate()
    // First, so that a second tab knows that it must not sync.
    await sessionGuardService.init()
    await offlineSyncEngine.initEngine()
    await finishStoreChange()
  } catch (error) {
    if (error === AppBootstrapService.cleanSlateError) AppBootstrapService.showCleanSlateFailure()
    else console.error('[Main] Offline startup gagal:', error)
  }
}
