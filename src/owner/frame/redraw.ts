import { updateOwnerStoreHeader } from '../access/store_identity.js'
import { renderTerminalFilterBar } from '../views/filter_sheet.js'
import { renderMemberSummary, renderOwnerMembersTable } from '../views/members.js'
import { renderSalesLists } from '../views/sales/lists.js'
import { renderDSITable } from '../views/stock/days_of_stock.js'
import { renderOwnerLpbTable } from '../views/stock/goods_receipts.js'
import { renderLowStockTable } from '../views/stock/low_stock.js'
import { renderMutationsTable } from '../views/stock/mutations.js'
import { renderOwnerRepackTable } from '../views/stock/repacks.js'
import { renderStockOpnameTable } from '../views/stock/stock_opname.js'
import { renderInventoryValuation } from '../views/stock/valuation.js'
import { renderOwnerWasteAndClaims, renderPendingClaimsBadge } from '../views/stock/waste_claims.js'
import { renderCharts } from '../views/summary/charts.js'
import { renderAllMetrics } from '../views/summary/summary.js'
import { getActiveOwnerTab } from './navigation.js'
import { type OwnerTab, TABS } from './sections.js'

/* A tab is drawn when it is shown, and only if its records or the filters have changed since. */

const RENDERERS: Readonly<Record<OwnerTab, readonly (() => unknown)[]>> = {
  beranda: [renderCharts],
  transaksi: [renderSalesLists],
  stok: [
    renderLowStockTable,
    renderDSITable,
    renderMutationsTable,
    renderStockOpnameTable,
    renderOwnerLpbTable,
    renderOwnerWasteAndClaims,
    renderOwnerRepackTable,
  ],
  member: [renderOwnerMembersTable],
}

const dirty = new Set<OwnerTab>(TABS)

export function renderOwnerTabIfDirty(tab: OwnerTab): void {
  if (!dirty.delete(tab)) return
  for (const render of RENDERERS[tab]) render()
}

/** The tab that is shown is drawn at once, the others when their turn comes. */
export function markOwnerTabsDirty(tabs: readonly OwnerTab[] = TABS): void {
  for (const tab of tabs) dirty.add(tab)
  renderOwnerTabIfDirty(getActiveOwnerTab())
}

/** After a load. The till filter comes first, since it may fall back to all tills. */
export function renderAllDashboardViews(): void {
  updateOwnerStoreHeader()
  renderTerminalFilterBar()
  renderAllMetrics()
  renderInventoryValuation()
  // The menu shows these counts before their tabs were ever opened.
  renderPendingClaimsBadge()
  renderMemberSummary()
  markOwnerTabsDirty()
}
