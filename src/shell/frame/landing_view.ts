import { callGlobal } from '../../globals.js'
import { endAllDrafts } from '../dialogs/drafts.js'
import { BACK_OFFICE_DIALOGS, closeModal, openModal, shownOverlays } from '../dialogs/overlays.js'
import { optional } from '../page_elements.js'
import { isAnyoneSignedIn } from '../signed_in.js'
import { switchTab } from './tabs.js'

/** Back to the till, with nothing before it but the sign-in while it is missing. */
export function ensurePosLandingView(): void {
  closeDrawer()
  closeBackOfficeDialogs()
  endAllDrafts()
  for (const { id } of document.querySelectorAll('[data-closed-on-landing]')) closeModal(id)
  switchTab('tab-pos')
  passesSignIn()
}

/**
 * Whoever isn't signed in is led to the sign-in, which covers the till and can't be closed: the store's books are open
 * to its employees only. A device without a store has its own gate.
 */
export function passesSignIn(): boolean {
  if (isAnyoneSignedIn()) return true
  if (callGlobal('getStoredStoreAccount')) openModal('modal-employee-login')
  return false
}

function closeBackOfficeDialogs(): void {
  const dialogs = shownOverlays().filter((overlay) => overlay.matches(BACK_OFFICE_DIALOGS))
  if (dialogs.length === 0) return
  callGlobal('stopVelScan')
  for (const { id } of dialogs) callGlobal('closeVelModal', id)
}

/** False when the drawer was closed already. */
export function closeDrawer(): boolean {
  if (optional('vel-drawer')?.classList.contains('translate-x-full') !== false) return false
  callGlobal('toggleVelDrawer')
  return true
}
