import { STORAGE_KEYS } from '../../domain/index.js'
import type { MoreRows } from '../../markup/paging.js'
import { writeStorageItem } from '../../store/disk/key_value.js'
import { openSettingsModal, saveOwnerSupabaseSettings } from '../access/backend_settings.js'
import { startOwnerGoogleLogin } from '../access/google.js'
import { lockOwnerDashboard } from '../access/pin_gate.js'
import { applySelectedStoreId, closeStoreSelectorModal } from '../access/store_selector.js'
import { PERIODS } from '../data/filters.js'
import { fetchDashboardData } from '../loading/load.js'
import { closeModal } from '../ui/dialogs.js'
import { toggleFullScreen } from '../ui/full_screen.js'
import { toggleOwnerTheme } from '../ui/theme.js'
import { applyCustomDateFilter, setDateFilter, setTerminalFilter } from '../views/filter_sheet.js'
import { loadMoreDSITable, renderDSITable } from '../views/stock/days_of_stock.js'
import { loadMoreLowStockTable } from '../views/stock/low_stock.js'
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
import { TABS } from './sections.js'
import { markOwnerTabsDirty, renderOwnerTabIfDirty } from './tabs.js'

/* What the controls of the page do. A row gets the `data-` attributes of the element that was pressed. */

type Row = (data: DOMStringMap) => unknown

/** Named in markup already; each leaves this list when it gets its row below. */
type PlannedAction = 'scroll-waste-retur' | 'open-owner-expenses-modal' | 'open-owner-kasbon-modal'

export type OwnerAction = keyof typeof CLICK_ROWS | PlannedAction
export type OwnerRenderAction = keyof typeof RENDER_ROWS | 'filter-tx-search'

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
} satisfies Record<string, Row>

/** `data-owner-input` and `data-owner-change` */
export const RENDER_ROWS = {
  'render-dsi': renderDSITable,
} satisfies Record<string, Row>

function outOfMenus(act: () => unknown): void {
  closeOwnerMenus()
  act()
}

function goToTab(name: string | undefined): void {
  const tab = TABS.find((each) => each === name)
  if (!tab) return
  navToTab(tab)
  renderOwnerTabIfDirty(tab)
}

function goToSection(id: string): void {
  const tab = scrollToSection(id)
  if (tab) renderOwnerTabIfDirty(tab)
}

function choosePeriod(name: string | undefined): void {
  const period = PERIODS.find((each) => each === name)
  if (period) refilter(() => setDateFilter(period))
}

function refilter(change: () => void): void {
  change()
  markOwnerTabsDirty()
}

function moreRows({ loadMore = '' }: DOMStringMap): MoreRows {
  return loadMore === 'all' ? 'all' : Number.parseInt(loadMore, 10)
}
