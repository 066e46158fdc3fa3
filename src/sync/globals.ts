/*
 * Joins the names of the sync cycle, the account widget and the vendor links in one object, and
 * declares them as global keys together with the shared ones.
 */
import { cycleGlobals } from './cycle/globals.js'
import type { syncEngineGlobals } from './engine_globals.js'
import { syncVendorWhatsAppLinks } from './sign_in/support_links.js'
import { accountEntryPoints, StoreAccountModalWidget, storeAccountModalWidget } from './sign_in/widget.js'

export { syncEngineGlobals } from './engine_globals.js'

type SyncGlobals = typeof syncGlobals & typeof syncEngineGlobals

declare module '../globals.js' {
  interface GlobalKeys extends SyncGlobals {}
}

/** The names that only the till has. */
export const syncGlobals = {
  ...cycleGlobals,
  StoreAccountModalWidget,
  storeAccountModalWidget,
  ...accountEntryPoints,
  // Drops whatever a caller passes, so syncVendorWhatsAppLinks always runs without arguments.
  updateVendorWhatsAppLinks: (): Promise<string> => syncVendorWhatsAppLinks(),
}
