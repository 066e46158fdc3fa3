/*
 * Gathers the staff area's globals in one object and derives their types from it, so a name added
 * to the object is declared in GlobalKeys as well.
 */
import { cashierOpsGlobals } from './cashier_ops/cashier_ops_globals.js'
import { lockOverride } from './session/drawer_lock.js'
import { sessionGlobals } from './session_globals.js'

/** The engine declares the name that is left out. */
type StaffGlobals = Omit<typeof staffGlobals, 'autoProvisionCosEmployee'>

declare module '../globals.js' {
  interface GlobalKeys extends StaffGlobals {}
}

export const staffGlobals = {
  ...sessionGlobals,
  ...cashierOpsGlobals,
  // A getter, so each read asks for the present override; spreading this object into another would
  // freeze the value.
  get cashierLockOverriddenBy() {
    return lockOverride()?.official ?? null
  },
  get cashierTakeoverFromNik() {
    return lockOverride()?.fromNik ?? null
  },
}
