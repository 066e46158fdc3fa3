import { callGlobal } from '../../globals.js'
import { heldStore } from './held_store.js'
import { INCOMPLETE, showLoadNotice } from './load_notice.js'

/** The backend is read back a month. For a period that begins earlier the rest is fetched, and until then missed aloud. */
export function loadOlderPeriod(): void {
  if (!heldStore()?.lacksChosenPeriod) return
  showLoadNotice(INCOMPLETE)
  void callGlobal('fetchDashboardData')
}
