import { callGlobal } from '../globals.js'

/**
 * Hears what the other till has sold and received. Without it a count would find that missing and take it off once more,
 * and a till would refuse what has just been delivered.
 */
export function askForFreshStock(): void {
  if (navigator.onLine) void callGlobal('reconcileStockWithCloud')
}
