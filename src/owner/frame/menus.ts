import type { PageMenu } from '../../shell/dialogs/layers.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { byId, setShown } from '../../shell/page_elements.js'
import { closeModal, openModal } from '../ui/dialogs.js'

/** The one at the right of the top bar. The menu with the sections is a dialog. */
export const menuPop: PageMenu = { isOpen: isMenuPopOpen, close: closeOwnerMenuPop }

const DRAWER = 'owner-tablet-drawer-ovl'
const FILTER_SHEET = 'modal-owner-filter'

export function openOwnerTabletDrawer(): void {
  openModal(DRAWER)
}

export function closeOwnerTabletDrawer(): void {
  closeModal(DRAWER)
}

export function toggleOwnerMenuPop(): void {
  showMenuPop(!isMenuPopOpen())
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

function isMenuPopOpen(): boolean {
  return isShown('owner-menu-pop')
}

function showMenuPop(isOpen: boolean): void {
  setShown('owner-menu-pop', isOpen)
  setShown('owner-menu-backdrop', isOpen)
  byId('owner-btn-menu').ariaExpanded = String(isOpen)
}
