/*
 * Opens and closes the tablet drawer, the filter sheet and the menu pop. The first two go through
 * the shared dialog functions, while the pop is shown and hidden here directly, together with its
 * backdrop.
 */
import { isShown } from '../../shell/dialogs/overlays.js'
import { byId, setShown } from '../../shell/page_elements.js'
import { closeModal, openModal } from '../ui/dialogs.js'

const DRAWER = 'owner-tablet-drawer-ovl'
const FILTER_SHEET = 'modal-owner-filter'

export function openOwnerTabletDrawer(): void {
  openModal(DRAWER)
}

export function closeOwnerTabletDrawer(): void {
  closeModal(DRAWER)
}

export function toggleOwnerMenuPop(): void {
  showMenuPop(!isShown('owner-menu-pop'))
}

export function closeOwnerMenuPop(): void {
  showMenuPop(false)
}

export function closeOwnerMenus(): void {
  closeOwnerMenuPop()
  closeOwnerTabletDrawer()
}

export function openOwnerFilterSheet(): void {
  closeOwnerMenuPop()
  openModal(FILTER_SHEET)
}

export function closeOwnerFilterSheet(): void {
  closeModal(FILTER_SHEET)
}

function showMenuPop(isOpen: boolean): void {
  setShown('owner-menu-pop', isOpen)
  setShown('owner-menu-backdrop', isOpen)
  // ARIA expects the words "true" and "false", hence the string.
  byId('owner-btn-menu').ariaExpanded = String(isOpen)
}
