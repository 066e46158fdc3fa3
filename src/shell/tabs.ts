/*
 * Shows one of the till's tab screens, hides the others and refreshes the one that was opened. The
 * keys of the table are element ids, so a new tab needs both an entry here and an element with
 * that id.
 */
import { attempt } from '../attempt.js'
import { callGlobal, lookup } from '../globals.js'

/** The four screens below the header, each with what brings it up to date. */
const TABS: Readonly<Record<string, readonly (() => unknown)[]>> = {
  'tab-pos': [() => callGlobal('renderPosCart')],
  'tab-inventory': [() => callGlobal('renderInventoryTable')],
  'tab-reports': [
    () => (lookup('renderReports') ? callGlobal('renderReports') : lookup('reportsScreen')?.renderReports()),
  ],
  'tab-settings': [
    () =>
      lookup('loadSettingsToForm') ? callGlobal('loadSettingsToForm') : lookup('settingsScreen')?.loadSettingsToForm(),
    () => callGlobal('renderEmployeeTable'),
  ],
}

export function switchTab(tabId: string): void {
  // The second argument sets the class outright, so opening the same tab twice changes nothing. An
  // id that isn't in the table hides all four screens and refreshes none.
  for (const id of Object.keys(TABS)) document.getElementById(id)?.classList.toggle('hidden', id !== tabId)
  document.getElementById('pos-mobile-bottom-bar')?.classList.toggle('hidden', tabId !== 'tab-pos')
  for (const refresh of TABS[tabId] ?? []) void attempt('[Tabs]', refresh)
  window.scrollTo({ top: 0, behavior: 'smooth' })
}
