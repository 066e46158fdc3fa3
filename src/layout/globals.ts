/*
 * Gathers the functions through which the rest of the page reaches the layout by name, nearly all
 * passed on to the one shared drawer. Unlike the drawer's own methods, openVelModal and
 * handleVelAction keep the drawer open unless told otherwise.
 */
import { mountLayoutToDom, resetLayoutMountState } from './app_layout.js'
import { defaultVelDrawer } from './drawer.js'

type LayoutGlobals = typeof layoutGlobals

/**
 * Merges the types of these functions into GlobalKeys, so an entry added to the object is typed
 * without a second declaration.
 */
declare module '../globals.js' {
  interface GlobalKeys extends LayoutGlobals {}
}

export const layoutGlobals = {
  /** Called by keys and controls of the page, which leave the drawer as it is. */
  openVelModal: (modalId: string, keepDrawerOpen = true, whenOpen?: () => void): void =>
    defaultVelDrawer.openModal(modalId, keepDrawerOpen, whenOpen),
  toggleVelDrawer: (): void => defaultVelDrawer.toggle(),
  toggleVelCategory: (index: number): void => defaultVelDrawer.toggleCategory(index),
  handleVelAction: (actionId: string, keepDrawerOpen = true): void =>
    defaultVelDrawer.handleAction(actionId, keepDrawerOpen),
  handleVelLogout: (): void => defaultVelDrawer.handleLogout(),
  handleVelOwnerPortal: (): void => defaultVelDrawer.handleOwnerPortal(),
  syncVelMenuPermissions: (): void => defaultVelDrawer.syncMenuPermissions(),
  mountLayoutToDom,
  resetLayoutMountState,
}
