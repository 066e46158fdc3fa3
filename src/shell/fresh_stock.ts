import { callGlobal } from '../globals.js'

/** Hears what the other till has received, or this one would refuse what has just been delivered. */
export function askForFreshStock(): void {
  if (navigator.onLine) void callGlobal('reconcileStockWithCloud')
}
