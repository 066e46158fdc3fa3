import { callGlobal } from '../../globals.js'
import { BACK_OFFICE_DIALOGS, closeModal, shownOverlays } from '../dialogs/overlays.js'
import { optional } from '../page_elements.js'
import { switchTab } from './tabs.js'

/** Back to the till, with nothing before it. */
export function ensurePosLandingView(): void {
  closeDrawer()
  closeBackOfficeDialogs()
  for (const { id } of document.querySelectorAll('[data-closed-on-landing]')) closeModal(id)
  switchTab('tab-pos')
}

/** False when no back-office dialog was open. */
export function closeBackOfficeDialogs(): boolean {
  const dialogs = shownOverlays().filter((overlay) => overlay.matches(BACK_OFFICE_DIALOGS))
  if (dialogs.length === 0) return false
  callGlobal('stopVelScan')
  for (const { id } of dialogs) callGlobal('closeVelModal', id)
  return true
}

/** False when the drawer was closed already. */
export function closeDrawer(): boolean {
  if (optional('vel-drawer')?.classList.contains('translate-x-full') !== false) return false
  callGlobal('toggleVelDrawer')
  return true
}
