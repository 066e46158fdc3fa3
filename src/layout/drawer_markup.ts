/*
 * Builds the fixed HTML of the drawer from the menu table: header, search field, one card per
 * category and footer. The pieces are joined once, when the module loads, so nothing here depends
 * on the user; locks, counts and expanded state are changed later in the elements. The ids and
 * data attributes are what VelDrawer finds them by, so a renamed one must change there too.
 */
import { type SafeHtml, safeHtml } from '../domain/index.js'
import { attributes } from '../markup/attributes.js'
import { button, iconButton, searchField } from '../markup/controls.js'
import { icon } from '../markup/icons.js'
import { DRAWER_MENU_CATEGORIES, type DrawerMenuCategory, type DrawerMenuItem } from './menu.js'
import { MENU_ICONS } from './menu_icons.js'

export const drawerHeader = safeHtml`<header class="drawer-header">
  <span class="menu-tile">${icon('store')}</span>
  <div>
    <h2 data-system-name="VENUE ENTERPRISE LEDGER">VENUE ENTERPRISE LEDGER</h2>
    <p>Administrasi, logistik, dan pengaturan toko</p>
  </div>
  ${iconButton('close', 'Tutup menu', { id: 'btn-close-vel-drawer', title: 'Tutup Menu VEL [Esc]' })}
</header>`

/**
 * Starts hidden and is revealed by syncMenuPermissions for a user without the right.
 */
const lockBadge = safeHtml`<span class="badge hidden" data-vel-lock-badge="true" role="img"
  aria-label="Memerlukan izin akses atau PIN Pejabat">${icon('lock')}PIN</span>`

export function menuEntry(item: DrawerMenuItem): SafeHtml {
  // An entry has either a modalId or an actionId, and the `in` test gives false for the one it
  // lacks. #choose reads these attributes to decide between a dialog and an action.
  const hooks = attributes({
    'data-open-modal': 'modalId' in item && item.modalId,
    'data-action-id': 'actionId' in item && item.actionId,
    'data-required-permission': item.requiredPermission,
    'data-vel-item-label': item.label.toLowerCase(),
  })
  return safeHtml`<button type="button" class="menu-entry"${hooks}>
    <i data-uicon="${item.iconClass}">${icon(MENU_ICONS[item.iconClass])}</i><span>${item.label}</span>
    ${item.requiredPermission ? lockBadge : ''}<span data-vel-chevron="true">${icon('open')}</span>
  </button>`
}

/**
 * Starts collapsed, with hidden, aria-hidden and aria-expanded in agreement. The index ties card,
 * button, list and count together, so it must be unique.
 */
export function menuCategory({ index, title, iconClass, items }: DrawerMenuCategory): SafeHtml {
  return safeHtml`<section id="vel-cat-card-${index}" class="menu-card" data-vel-cat-card="${index}"
    data-vel-cat-title="${title.toLowerCase()}">
    <button type="button" data-toggle-category="${index}" aria-expanded="false" aria-controls="vel-cat-sub-${index}">
      <span id="vel-cat-tile-${index}" class="menu-tile" data-uicon="${iconClass}">${icon(MENU_ICONS[iconClass])}</span>
      <span class="menu-title">
        <strong>${title}</strong><small data-vel-cat-count="${index}">${items.length} menu</small>
      </span>
      <span id="vel-cat-arrow-${index}" class="menu-arrow">${icon('down')}</span>
    </button>
    <div id="vel-cat-sub-${index}" class="vel-accordion-sub hidden" aria-hidden="true">${items.map(menuEntry)}</div>
  </section>`
}

/**
 * The install button starts hidden and names its own click action; VelDrawer binds only the other
 * two.
 */
export const drawerFooter = safeHtml`<footer class="drawer-footer">
  ${button('Instal App', { id: 'btn-drawer-install', icon: 'smartphone', hidden: true, click: 'trigger-pwa-install' })}
  ${button('Logout kasir', {
    id: 'btn-drawer-logout-kasir',
    icon: 'lock',
    title: 'Kunci Layar & Logout Kasir',
  })}
  ${button('Portal owner', {
    id: 'btn-drawer-portal-owner',
    icon: 'external',
    title: 'Buka Portal Pemilik (Owner)',
  })}
</footer>`

/**
 * The tabindex of -1 lets open() move the focus to the panel without making it a stop for the Tab
 * key.
 */
export const drawerMarkup = safeHtml`<div id="vel-drawer-backdrop" class="hidden"></div>
<aside id="vel-drawer" class="translate-x-full" aria-label="Menu VEL" tabindex="-1">
  ${drawerHeader}
  ${searchField({
    id: 'vel-drawer-search-input',
    label: 'Cari menu',
    placeholder: 'Cari menu, misalnya closing atau retur',
  })}
  <div id="vel-list-container">${DRAWER_MENU_CATEGORIES.map(menuCategory)}</div>
  ${drawerFooter}
</aside>`
