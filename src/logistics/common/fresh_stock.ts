import { callGlobal } from '../../globals.js'

/** Hears what the other till has sold, or a count would find it missing and take it off once more. */
export function askForFreshStock(): void {
  if (navigator.onLine) void callGlobal('reconcileStockWithCloud')
}
