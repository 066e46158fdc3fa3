/*
 * Gathers the functions and records of the owner page that are reachable by a global name. The
 * names fall into two tables: those new to this page, whose types are added to the shared
 * GlobalKeys interface, and those that already exist and get another meaning here. Some code
 * depends on the spelling of a key: the live clock asks for renderAllDashboardViews by name when
 * the day changes, so renaming such an entry means changing its callers too.
 */
import { accessGlobals, replacingAccessGlobals } from './access/globals.js'
import { getFilteredExpenses, getFilteredReturns, getFilteredTransactions } from './data/filters.js'
import { formatAngka, formatRupiah } from './data/formats.js'
import { checkStaffPermission, getOwnerEmployees } from './data/staff.js'
import { dashboardData } from './data/state.js'
import { calculateMemberSummary, filterAndSortMembers } from './figures/members.js'
import { calculateFinancialMetrics } from './figures/metrics.js'
import { getFilteredStockOpname } from './figures/movements.js'
import { exportTransactionsCsv } from './figures/sales_csv.js'
import { calculateProductDSI } from './figures/stock_cover.js'
import { calculateInventoryValuation } from './figures/valuation.js'
import { startLiveClock, updateClock } from './frame/clock.js'
import { navToTab, scrollToSection, setActiveNavTab } from './frame/navigation.js'
import { renderAllDashboardViews } from './frame/redraw.js'
import { closeModal, openModal } from './ui/dialogs.js'
import { applyOwnerTheme, initOwnerTheme, toggleOwnerTheme } from './ui/theme.js'
import { showToast } from './ui/toast.js'
import { applyCustomDateFilter, setDateFilter, setTerminalFilter } from './views/filter_sheet.js'
import {
  openOwnerExpensesModal,
  renderOwnerExpensesModalList,
  renderOwnerExpensesSummary,
} from './views/ledgers/expenses.js'
import { renderOwnerMembersTable } from './views/members.js'
import { viewReceiptDetail } from './views/sales/digital_receipt.js'
import { renderLiveTransactionsTable } from './views/sales/receipts.js'
import { renderReturnsTable } from './views/sales/returns.js'
import { renderKlerkTable } from './views/sales/shift_closings.js'
import { renderDSITable } from './views/stock/days_of_stock.js'
import { getFilteredLpbRecords, renderOwnerLpbTable } from './views/stock/goods_receipts.js'
import { renderLowStockTable } from './views/stock/low_stock.js'
import { renderOwnerRepackTable } from './views/stock/repacks.js'
import { renderStockOpnameTable } from './views/stock/stock_opname.js'
import { renderOwnerWasteAndClaims } from './views/stock/waste_claims.js'
import { renderPaymentMethodChart, renderRevenueChart } from './views/summary/charts.js'
import { renderAllMetrics } from './views/summary/summary.js'

/**
 * An interface can extend a named type but not a `typeof` expression, so the alias is needed for
 * the declaration below.
 */
type OwnerGlobals = typeof ownerGlobals

/**
 * Merges the keys of ownerGlobals into the interface of the other module, so a new entry in that
 * table is typed without a second declaration. The replacing table stays out of it, since its
 * names are declared already.
 */
declare module '../globals.js' {
  interface GlobalKeys extends OwnerGlobals {}
}

/** Names that the engine has published already, with the same types; on this page they mean these. */
export const replacingGlobals = {
  ...replacingAccessGlobals,
  openModal,
  closeModal,
  showToast,
  formatRupiah,
  formatAngka,
  updateClock,
  renderStockOpnameTable,
}

/**
 * The access entries are spread in first, so an entry below with the same name would win over
 * them. dashboardData is the very object that the modules import and not a copy: assign to its
 * properties, as a replaced object would not reach them.
 */
export const ownerGlobals = {
  ...accessGlobals,

  // The frame
  initOwnerTheme,
  toggleOwnerTheme,
  applyOwnerTheme,
  scrollToSection,
  navToTab,
  setActiveNavTab,
  startLiveClock,

  // The records and their filters
  dashboardData,
  renderAllDashboardViews,
  setDateFilter,
  applyCustomDateFilter,
  setTerminalFilter,
  getFilteredTransactions,
  getFilteredReturns,
  getFilteredExpenses,

  // The summary
  calculateFinancialMetrics,
  renderAllMetrics,
  renderRevenueChart,
  renderPaymentMethodChart,
  renderOwnerExpensesSummary,
  openOwnerExpensesModal,
  renderOwnerExpensesModalList,

  // Sales
  renderLiveTransactionsTable,
  viewReceiptDetail,
  renderReturnsTable,
  renderKlerkTable,
  exportTransactionsCsv,

  // Stock
  calculateInventoryValuation,
  calculateProductDSI,
  renderLowStockTable,
  renderDSITable,
  getFilteredStockOpname,
  getFilteredLpbRecords,
  renderOwnerLpbTable,
  renderOwnerRepackTable,
  renderOwnerWasteAndClaims,

  // Members and staff
  renderOwnerMembersTable,
  filterAndSortMembers,
  calculateMemberSummary,
  getOwnerEmployees,
  checkStaffPermission,
}
