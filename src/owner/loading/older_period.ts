import { callGlobal } from '../../globals.js'
import { heldStore } from './held_store.js'
import { INCOMPLETE, showLoadNotice } from './load_notice.js'

/** The backend is read back a month. An earlier period is fetched now, and until then a notice says what is lacking. */
export function loadOlderPeriod(): void {
  if (!heldStore()?.lacksChosenPeriod) return
  showLoadNotice(INCOMPLETE)
  void callGlobal('fetchDashboardData')
}
