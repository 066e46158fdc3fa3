import { attempt } from '../../attempt.js'
import { callGlobal, lookup } from '../../globals.js'
import { optional, setShown } from '../page_elements.js'
import { waitsForBackOffice } from './back_office.js'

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

/** Published on the owner page too, which has none of these tabs. */
export function switchTab(tabId: string): void {
  if (tabId !== 'tab-pos' && waitsForBackOffice(() => switchTab(tabId))) return
  for (const id of Object.keys(TABS)) setShown(optional(id), id === tabId)
  setShown(optional('pos-mobile-bottom-bar'), tabId === 'tab-pos')
  // An attribute, since a `:has` on the whole frame has every change of the cart restyle the page.
  optional('app')?.toggleAttribute('data-scrolls', tabId !== 'tab-pos')
  for (const refresh of TABS[tabId] ?? []) void attempt('[Tabs]', refresh)
  window.scrollTo({ top: 0, behavior: 'smooth' })
}
