import { registerMenuAction } from '../shell/dialogs/dialog_openers.js'
import { duplicateTabDialog } from './guard/duplicate_tab_dialog.js'
import { sessionGuardService } from './guard/session_guard.js'
import { openStoreLoginOrAccountModal } from './sign_in/account_dialog.js'

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startSync(): void {
  registerMenuAction('store-account', openStoreLoginOrAccountModal)
  sessionGuardService.dialog = duplicateTabDialog
}
