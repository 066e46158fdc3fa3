/*
 * Switches the tabs of the waste dialog and draws the two history lists and the pending badge from
 * `pos`. The chosen tab and sub-tab are kept in `shared`, which is how the dialog reopens where it
 * was left. Choosing 'klaim' passes on to the sub-tab switch, which redraws the list it shows.
 */
import { byId, selectTab, setShown, writeText } from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import { pos } from '../../store/state/pos.js'
import { shared } from '../shared_fields.js'
import { isPending } from './claim_rules.js'
import { updateVelSupReturnCalc, updateVelWasteCalc } from './goods_forms.js'
import { bapCards, claimCards } from './waste_markup.js'
import { bapEntries } from './waste_rules.js'

export function switchVelWasteTab(tab: string): void {
  shared.activeVelWasteTab = tab
  selectTab('waste', tab)
  if (tab === 'pemusnahan') updateVelWasteCalc()
  if (tab === 'retur') updateVelSupReturnCalc()
  if (tab === 'klaim') switchVelWasteHistorySubTab(shared.activeVelWasteSubTab || 'klaim')
}

export function switchVelWasteHistorySubTab(subTab = 'klaim'): void {
  shared.activeVelWasteSubTab = subTab
  // Any name other than 'bap' shows the claims, matching the else branch below.
  selectTab('waste-history', subTab === 'bap' ? 'bap' : 'klaim')
  if (subTab === 'bap') renderVelWasteBapHistory()
  else renderVelSupplierClaimsHistory()
}

/** Turns to the list in which a document that was just saved stands first. */
export function showHistory(subTab: 'klaim' | 'bap'): void {
  // Must be set before the switch, which reads it to decide which list to draw.
  shared.activeVelWasteSubTab = subTab
  switchVelWasteTab('klaim')
}

export function renderVelWasteBapHistory(): void {
  // A document of 3 and its movement of -3 for the same product and date share a key, so they give
  // one card.
  drawInPortions(byId('waste-bap-history-list'), bapEntries(pos.wasteRecords, pos.mutations), bapCards)
}

export function renderVelSupplierClaimsHistory(): void {
  drawInPortions(byId('sup-return-claims-list'), pos.supplierReturns, claimCards)
}

export function updateVelWastePendingBadge(): void {
  const pending = pos.supplierReturns.filter(isPending).length
  writeText('vel-waste-pending-badge', pending)
  // At zero the badge is hidden.
  setShown('vel-waste-pending-badge', pending > 0)
}
