/*
 * Assembles the whole owner page from the other templates: side menu, header, dashboard, bottom
 * bar and dialogs. The menu is rendered twice, once as a sidebar and once in a drawer, so ids
 * inside it carry the variant's name to stay unique. Menu entries come from the section list, and
 * each becomes a button naming an action with the section's id as data. Everything is built once
 * at load as fixed HTML; store names, clocks, counts and sync states are first values that page
 * code replaces by id or badge name.
 */
import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { type ControlAttributes, controlAttributes } from '../../markup/attributes.js'
import { button, type Content, iconButton } from '../../markup/controls.js'
import { overlay } from '../../markup/dialog.js'
import { type IconName, icon } from '../../markup/icons.js'
import { UNNAMED_STORE } from '../access/store_identity.js'
import { type OwnerTab, type Section, type SectionGroup, sectionsOf, tabOf } from '../frame/sections.js'
import { does } from '../ui/controls.js'
import type { CountBadge } from '../ui/count_badges.js'
import { accessDialogs, loadNotice, TILL_ADDRESS } from './access.js'
import { filterSheet } from './filter_sheet.js'
import { OWNER_MEMBERS_CRM_SAFE_HTML } from './members.js'
import { recordSheets } from './record_sheets.js'
import { OWNER_INVENTORY_AUDIT_SECTIONS_SAFE_HTML } from './stock.js'
import { OWNER_KPI_AND_FILTERS_SAFE_HTML } from './summary.js'
import { OWNER_CHARTS_AND_FEED_SAFE_HTML } from './transactions.js'

/**
 * These words end up inside ids such as owner-drawer-store-name, so renaming one also changes what
 * page code must look up.
 */
type MenuVariant = 'sidebar' | 'drawer'

/**
 * Keyed by section id. A section that is not listed simply gets no count, so an id renamed in its
 * template but not here loses its badge without an error.
 */
const BADGES: Readonly<Record<string, CountBadge>> = {
  'section-low-stock': 'lowstock',
  'section-waste-returns-monitoring': 'waste',
  'section-members-management': 'member',
}

/**
 * The alt text is empty because the store's name always stands beside the image, and a screen
 * reader would otherwise announce both.
 */
const logo = safeHtml`<img class="owner-logo" src="icon.svg" alt="" width="36" height="36" />`

/**
 * The basic button of the shell. An entry without visible text, like the drawer's closing area,
 * must be given a label in its control.
 */
function entry(text: Content, control: ControlAttributes, badge?: CountBadge): SafeHtml {
  // The count is marked by badge name and not by id, because the same badge appears in the sidebar
  // and in the drawer; an update has to reach every match.
  const count = badge ? safeHtml`<span class="count" data-owner-badge="${badge}" data-none>0</span>` : ''
  return safeHtml`<button type="button"${controlAttributes(control)}>${text}${count}</button>`
}

/** Shown only on the shop's own device. */
function tillLink(text: Content, control: ControlAttributes): SafeHtml {
  // hidden is set last, so no caller can make the link visible from the start.
  const hooks = controlAttributes({ ...control, ...does('transition-instant'), hidden: true })
  return safeHtml`<a href="${TILL_ADDRESS}"${hooks}>${text}</a>`
}

/**
 * Used in the sidebar, the drawer and the header's menu. Each passes its own link id, since an id
 * may occur only once in a page; the lock button has none and can repeat.
 */
function waysOut(linkId: string): SafeHtml {
  return safeHtml`${entry(safeHtml`${icon('lock')}Kunci Layar`, does('lock-dashboard'))}
    ${tillLink(safeHtml`${icon('exit')}Kembali ke Kasir POS`, { id: linkId })}`
}

/**
 * Turns one group of sections into menu entries, in the order that sectionsOf gives.
 */
function sectionEntries(variant: MenuVariant, group: SectionGroup): SafeHtml[] {
  // A section with a segment is reached by its id alone, through scroll-to-section. The others
  // also pass their tab, so that nav-tab knows which one to open.
  const opens = (section: Section) =>
    section.segment
      ? does('scroll-to-section', { 'section-id': section.id })
      : does('nav-tab', { tab: tabOf(section), 'section-id': section.id })
  return sectionsOf(group).map((section, index) => {
    // Only the first entry of a group stands for its tab. The 'gudang' group is left out, so that
    // no id appears twice if its sections share a tab with an earlier group.
    const beginsTab = index === 0 && group !== 'gudang'
    // Spreading false adds nothing, so the other entries get no id. For a first section on the tab
    // 'stok', the sidebar gives sidebar-tab-btn-stok and the drawer drawer-tab-btn-stok.
    const control = { ...opens(section), ...(beginsTab && { id: `${variant}-tab-btn-${tabOf(section)}` }) }
    return entry(section.title, control, BADGES[section.id])
  })
}

/**
 * Called once for each variant. Any id added here must include the variant, or the page would hold
 * it twice. Expenses are placed by hand after the transaction sections, because they open a side
 * sheet and are not a section.
 */
function renderOwnerNavMenuHtml(variant: MenuVariant): SafeHtml {
  return safeHtml`<header class="owner-brand">${logo}
      <div>
        <strong id="owner-${variant}-store-name">${UNNAMED_STORE}</strong>
        <small><i id="owner-${variant}-cloud-dot" class="dot" data-tone="ok"></i>
          <span id="owner-${variant}-store-id">-</span> · <span id="owner-${variant}-sync-text">Tersinkron</span></small>
      </div>
    </header>
    <div class="owner-menu">
      ${sectionEntries(variant, 'beranda')}
      <p>Transaksi</p>${sectionEntries(variant, 'transaksi')}
      ${entry('Pengeluaran Lain-lain', does('open-owner-expenses-modal'), 'expenses')}
      <p>Stok &amp; Inventori</p>${sectionEntries(variant, 'inventori')}
      <p>Pembelian &amp; Gudang</p>${sectionEntries(variant, 'gudang')}
      <p>Pelanggan</p>${sectionEntries(variant, 'member')}
    </div>
    <footer class="owner-menu">${waysOut(`${variant}-btn-back-kasir`)}</footer>`
}

/**
 * The drawer has layer 50, below the filter sheet's 60. Its last button has no text, so its label
 * is all that names it to a screen reader.
 */
const OWNER_SIDEBAR_SAFE_HTML = safeHtml`
  <nav id="owner-desktop-sidebar" class="owner-side" aria-label="Navigasi owner">${renderOwnerNavMenuHtml('sidebar')}</nav>
  ${overlay(
    { id: 'owner-tablet-drawer-ovl', layer: 50, phone: 'card' },
    safeHtml`<nav id="owner-tablet-drawer-panel" class="owner-side" aria-label="Menu navigasi tablet">
        ${renderOwnerNavMenuHtml('drawer')}
      </nav>
      ${entry('', { ...does('close-tablet-drawer'), label: 'Tutup menu' })}`,
  )}`

/**
 * Pressing the status refreshes the dashboard, the same action as the sync button and the retry in
 * the load notice. The dot, the text and the timer have separate ids, so each can change alone.
 */
const cloudStatus = entry(
  safeHtml`<i id="owner-cloud-dot" class="dot" data-tone="ok"></i><span id="owner-cloud-text">Tersinkron</span>
    <span id="refresh-timer">Siap</span>`,
  {
    id: 'owner-cloud-indicator',
    title: 'Status koneksi Cloud • Klik tombol Sync untuk segarkan data',
    ...does('refresh-dashboard'),
  },
)

/** No control offers these two; they are here for the texts that the theme and the full screen write. */
const unofferedSwitches = safeHtml`<span hidden>
  ${entry(safeHtml`<span id="theme-toggle-icon"></span><span id="theme-toggle-text">Terang</span>`, { id: 'btn-toggle-theme', ...does('toggle-theme') })}
  ${entry(safeHtml`<span id="fullscreen-icon"></span>Layar Penuh`, { id: 'btn-toggle-fullscreen', ...does('toggle-fullscreen') })}
</span>`

/**
 * The backdrop is hidden by attribute and the menu by class, so opening the menu has to undo both
 * kinds.
 */
const OWNER_HEADER_SAFE_HTML = safeHtml`<header class="owner-top">
  ${iconButton('menu', 'Buka menu lengkap', { id: 'owner-btn-tablet-drawer', ...does('open-tablet-drawer') })}
  <div class="owner-brand">${logo}
    <div>
      <strong id="owner-store-name">${UNNAMED_STORE}</strong>
      <small><span id="owner-store-id-badge">-</span>${cloudStatus}<time id="owner-clock">-</time></small>
    </div>
  </div>
  <h1 id="owner-desktop-page-title">Ringkasan</h1>
  ${unofferedSwitches}
  ${button(safeHtml`<span id="owner-filter-pill-text">Hari Ini</span>`, { id: 'owner-btn-filter', icon: 'calendar', label: 'Filter periode dan kasir', ...does('open-filter-sheet') })}
  ${entry(safeHtml`<span id="refresh-spinner">${icon('refresh')}</span>`, { id: 'owner-btn-sync', class: 'icon-btn', label: 'Sinkronisasi data', title: 'Sinkronisasi data terbaru', ...does('refresh-dashboard') })}
  ${iconButton('more', 'Menu', { id: 'owner-btn-menu', ...does('toggle-menu-pop') })}
  <div${controlAttributes({ id: 'owner-menu-backdrop', hidden: true, ...does('close-menu-pop') })}></div>
  <div id="owner-menu-pop" class="owner-menu hidden" role="menu">${waysOut('menu-btn-back-kasir')}</div>
</header>`

/**
 * Sends only the tab, without the section id that the side menu adds, so the action must cope with
 * its absence.
 */
function tabButton(tab: OwnerTab, name: IconName, text: string): SafeHtml {
  return entry(safeHtml`${icon(name)}${text}`, { id: `tab-btn-${tab}`, ...does('nav-tab', { tab }) })
}

/**
 * The last item is a link to the till, not a tab, though its id begins with tab-btn- like the
 * others. Code that picks tabs by that prefix would catch it too.
 */
const OWNER_BOTTOM_NAV_SAFE_HTML = safeHtml`<nav id="owner-mobile-bottom-nav" aria-label="Navigasi mobile">
  <div id="owner-mobile-nav-grid">
    ${tabButton('beranda', 'chart', 'Ringkasan')}${tabButton('transaksi', 'receipt', 'Transaksi')}
    ${tabButton('stok', 'boxes', 'Stok')}${tabButton('member', 'users', 'Member')}
    ${tillLink(safeHtml`${icon('cart')}Kasir`, { id: 'tab-btn-kasir', title: 'Beralih ke Layar Kasir (Khusus APK Native Toko)' })}
  </div>
</nav>`

const OWNER_DASHBOARD_SAFE_HTML = safeHtml`<main id="owner-dashboard-body">
  ${loadNotice}
  <p id="owner-filter-active-note" class="notice hidden" data-tone="info"></p>
  ${OWNER_KPI_AND_FILTERS_SAFE_HTML}${OWNER_CHARTS_AND_FEED_SAFE_HTML}${OWNER_INVENTORY_AUDIT_SECTIONS_SAFE_HTML}${OWNER_MEMBERS_CRM_SAFE_HTML}
</main>`

/**
 * These stand outside the owner-shell element, next to the access dialogs, so styles limited to
 * the shell do not reach them.
 */
const OWNER_MODALS_SAFE_HTML = safeHtml`${filterSheet}${recordSheets}`

export const OWNER_SHELL_SAFE_HTML = safeHtml`<div class="owner-shell">
    ${OWNER_SIDEBAR_SAFE_HTML}
    <div class="owner-column">${OWNER_HEADER_SAFE_HTML}${OWNER_DASHBOARD_SAFE_HTML}${OWNER_BOTTOM_NAV_SAFE_HTML}</div>
  </div>
  ${OWNER_MODALS_SAFE_HTML}${accessDialogs}`
