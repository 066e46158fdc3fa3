/*
 * Maps the names that controls carry in their markup to the functions that serve them. dispatch.ts
 * finds the pressed or edited element, looks its name up in one of the two tables and calls the
 * entry with that element's dataset. Entries that need no checking point straight at a view or an
 * access function, while the others first turn attribute strings into typed values or add a step
 * before or after. The helpers at the end hold those extra steps: closing the menus, switching a
 * tab and drawing it, and marking the stock tab for a redraw after a filter change.
 */
import { STORAGE_KEYS } from '../../domain/index.js'
import type { MoreRows } from '../../markup/paging.js'
import { setShown } from '../../shell/page_elements.js'
import { writeStorageItem } from '../../store/disk/key_value.js'
import { openSettingsModal, saveOwnerSupabaseSettings } from '../access/backend_settings.js'
import { startOwnerGoogleLogin } from '../access/google.js'
import { lockOwnerDashboard } from '../access/pin_gate.js'
import { applySelectedStoreId, closeStoreSelectorModal } from '../access/store_selector.js'
import { PERIODS } from '../data/filters.js'
import { fetchDashboardData } from '../loading/load.js'
import { closeModal } from '../ui/dialogs.js'
import { toggleFullScreen } from '../ui/full_screen.js'
import { loadMoreRows } from '../ui/long_list.js'
import { toggleOwnerTheme } from '../ui/theme.js'
import { applyCustomDateFilter, setDateFilter, setTerminalFilter } from '../views/filter_sheet.js'
import { openOwnerExpensesModal, renderOwnerExpensesModalList } from '../views/ledgers/expenses.js'
import { openOwnerKasbonModal, renderOwnerKasbonModalList, setOwnerKasbonFilter } from '../views/ledgers/kasbon.js'
import { sendOwnerKasbonWhatsApp } from '../views/ledgers/kasbon_reminder.js'
import { chooseMemberSort, renderOwnerMembersTable } from '../views/members.js'
import { exportAttendanceCsv, renderAttendanceTable } from '../views/sales/attendance.js'
import { renderSalesLists } from '../views/sales/lists.js'
import { loadMoreLiveTransactions, viewReceiptDetailByRef } from '../views/sales/receipts.js'
import { switchKlerkPane } from '../views/sales/shift_closings.js'
import { loadMoreDSITable, renderDSITable } from '../views/stock/days_of_stock.js'
import { renderOwnerLpbTable, showOwnerLpbDetailInline } from '../views/stock/goods_receipts.js'
import { loadMoreLowStockTable } from '../views/stock/low_stock.js'
import { renderMutationsTable, toggleManualCorrections } from '../views/stock/mutations.js'
import { renderOwnerRepackTable } from '../views/stock/repacks.js'
import { switchOwnerWasteSubTab } from '../views/stock/waste_claims.js'
import {
  closeOwnerFilterSheet,
  closeOwnerMenuPop,
  closeOwnerMenus,
  closeOwnerTabletDrawer,
  openOwnerFilterSheet,
  openOwnerTabletDrawer,
  toggleOwnerMenuPop,
} from './menus.js'
import { navToTab, scrollToSection, setActiveSegment } from './navigation.js'
import { markOwnerTabsDirty, renderOwnerTabIfDirty } from './redraw.js'
import { TABS } from './sections.js'

/* What the controls of the page do. A row gets the `data-` attributes of the element that was pressed. */

type Row = (data: DOMStringMap) => unknown

/**
 * The name types come from the tables' own keys. Because the tables use `satisfies` instead of a
 * type annotation, the keys stay literal and don't widen to string, so a renamed entry changes the
 * type as well.
 */
export type OwnerAction = keyof typeof CLICK_ROWS
/**
 * A function entered here by its bare name also receives the dataset as its first argument. If it
 * takes an optional parameter of its own, wrap it in an arrow function, as the custom date entry
 * does.
 */
export type OwnerRenderAction = keyof typeof RENDER_ROWS

/** `data-owner-action` */
export const CLICK_ROWS = {
  // The frame
  'toggle-theme': toggleOwnerTheme,
  'toggle-fullscreen': toggleFullScreen,
  'open-tablet-drawer': openOwnerTabletDrawer,
  'close-tablet-drawer': closeOwnerTabletDrawer,
  'toggle-menu-pop': toggleOwnerMenuPop,
  'close-menu-pop': closeOwnerMenuPop,
  'close-modal': ({ modalId = '' }) => closeModal(modalId),
  'reload-page': () => location.reload(),
  // The link goes on to the till, which then skips its splash.
  'transition-instant': () => writeStorageItem(STORAGE_KEYS.TRANSITION_INSTANT, '1', true),

  // The store
  'refresh-dashboard': () => outOfMenus(() => fetchDashboardData(true)),
  'lock-dashboard': () => outOfMenus(lockOwnerDashboard),
  'owner-google-login': startOwnerGoogleLogin,
  'open-settings': openSettingsModal,
  'save-supabase-settings': saveOwnerSupabaseSettings,
  'close-store-selector': closeStoreSelectorModal,
  'apply-selected-store': applySelectedStoreId,

  // Navigation
  'nav-tab': ({ tab }) => goToTab(tab),
  'scroll-to-section': ({ sectionId = '' }) => goToSection(sectionId),
  'set-tx-seg': ({ txSeg = '' }) => setActiveSegment('transaksi', txSeg),
  'set-inv-seg': ({ invSeg = '' }) => setActiveSegment('inventori', invSeg),
  'set-gudang-seg': ({ gudangSeg = '' }) => setActiveSegment('gudang', gudangSeg),

  // Filters
  'open-filter-sheet': openOwnerFilterSheet,
  'close-filter-sheet': closeOwnerFilterSheet,
  'set-date-filter': ({ filter }) => choosePeriod(filter),
  'apply-custom-date-filter': () => refilter(() => applyCustomDateFilter()),
  'set-terminal-filter': ({ terminal = 'all' }) => refilter(() => setTerminalFilter(terminal)),

  // Lists
  'load-more-low-stock': (data) => loadMoreLowStockTable(moreRows(data)),
  'load-more-dsi': (data) => loadMoreDSITable(moreRows(data)),
  'load-more-live-tx': (data) => loadMoreLiveTransactions(moreRows(data)),
  'load-more-rows': (data) => loadMoreRows(data.list ?? '', moreRows(data)),
  'toggle-mutations-adjust': toggleManualCorrections,
  'set-member-sort-chip': ({ sortVal }) => chooseMemberSort(sortVal || 'newest'),
  'switch-waste-tab': chooseWasteTab,
  'switch-klerk-tab': ({ klerkTab = '' }) => switchKlerkPane(klerkTab),
  'export-attendance-csv': exportAttendanceCsv,

  // What lies behind a card or a sum
  'view-receipt-detail': ({ trxIndex = '', trxId }) =>
    viewReceiptDetailByRef(Number.parseInt(trxIndex, 10), trxId ?? null),
  'show-lpb-detail': ({ lpbId = '' }) => showOwnerLpbDetailInline(lpbId),
  'hide-lpb-detail-inline': () => setShown('lpb-detail-inline', false),
  'open-owner-expenses-modal': () => outOfMenus(openOwnerExpensesModal),
  'open-owner-kasbon-modal': () => outOfMenus(openOwnerKasbonModal),
  'set-owner-kasbon-filter': ({ filter = '' }) => setOwnerKasbonFilter(filter),
  'send-owner-kasbon-wa': ({ kasbonId = '' }) => sendOwnerKasbonWhatsApp(kasbonId),
} satisfies Record<string, Row>

/** `data-owner-input` and `data-owner-change` */
export const RENDER_ROWS = {
  'render-dsi': renderDSITable,
  'render-mutations': renderMutationsTable,
  'render-lpb': renderOwnerLpbTable,
  'render-repack': renderOwnerRepackTable,
  'render-members': renderOwnerMembersTable,
  'render-owner-expenses': renderOwnerExpensesModalList,
  'render-owner-kasbon': renderOwnerKasbonModalList,
  'render-attendance': renderAttendanceTable,
  'filter-tx-search': renderSalesLists,
} satisfies Record<string, Row>

/**
 * Takes a function and not a result, so that the work starts only after the menus are closed.
 * Whatever the work returns is dropped.
 */
function outOfMenus(act: () => unknown): void {
  // This has to come first: it closes the drawer through the same closeModal that serves the
  // dialogs, and the work that follows may open a dialog of its own.
  closeOwnerMenus()
  act()
}

/**
 * Attribute values are plain strings, so the name is looked up in TABS, which also narrows it to a
 * tab type. An unknown or absent name leaves the page as it is.
 */
function goToTab(name: string | undefined): void {
  const tab = TABS.find((each) => each === name)
  if (!tab) return
  navToTab(tab)
  // navToTab only switches what is visible. Without this call, a tab marked dirty while it was out
  // of sight would appear with its old rows.
  renderOwnerTabIfDirty(tab)
}

/**
 * An id outside SECTIONS gives null here, since scrollToSection then merely scrolls to an element
 * and no tab needs drawing.
 */
function goToSection(id: string): void {
  const tab = scrollToSection(id)
  if (tab) renderOwnerTabIfDirty(tab)
}

/**
 * Only the exact value 'waste' selects the waste pane; a missing or different value falls back to
 * 'retur'.
 */
function chooseWasteTab({ wasteTab }: DOMStringMap): void {
  switchOwnerWasteSubTab(wasteTab === 'waste' ? 'waste' : 'retur')
}

/**
 * A name that isn't in PERIODS changes no filter and marks no tab, so nothing is redrawn.
 */
function choosePeriod(name: string | undefined): void {
  const period = PERIODS.find((each) => each === name)
  if (period) refilter(() => setDateFilter(period))
}

/** A filter redraws the summary and the sales itself, and the members follow none. */
function refilter(change: () => void): void {
  // The filter must change before the marking, because markOwnerTabsDirty draws the stock tab at
  // once if it is the one in view. With the order reversed, that draw would use the old filter and
  // clear the mark, leaving the old figures in place.
  change()
  markOwnerTabsDirty(['stok'])
}

/**
 * Turns the attribute into a row request: "40" becomes the number 40 and "all" stays a word. An
 * absent attribute reads as an empty string and parses to NaN, so a control that uses these
 * entries has to carry one of the two forms.
 */
function moreRows({ loadMore = '' }: DOMStringMap): MoreRows {
  return loadMore === 'all' ? 'all' : Number.parseInt(loadMore, 10)
}
