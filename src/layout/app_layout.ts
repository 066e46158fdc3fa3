/*
 * Composes the frame of the app as one piece of safe HTML and mounts it into the page. Drawing
 * comes first, so the root holds the markup when the header and drawer are mounted on it. The
 * module's flag limits that mounting and the splash timer to the first call, while event
 * delegation is bound at each one.
 */
import { cartMarkup, cockpitMarkup } from '../cashier/cart/cart_cockpit_markup.js'
import { productGridMarkup } from '../cashier/search/product_grid_markup.js'
import { renderSafeHtml, safeHtml } from '../domain/index.js'
import { bindPosEventDelegation } from '../shell/events/dispatch.js'
import { dismissSplashScreen } from '../shell/frame/splash.js'
import { defaultVelDrawer } from './drawer.js'
import { HeaderBar } from './header_bar.js'
import { inventoryTab } from './tabs/inventory.js'
import { reportsTab } from './tabs/reports.js'
import { settingsTab } from './tabs/settings.js'
import { quickUpdateDialog } from './templates/quick_update.js'
import { tillBar } from './till_bar.js'

const SPLASH_MS = 5_200

const headerBar = HeaderBar.getInstance()

const tillTab = safeHtml`<section id="tab-pos">
  <div class="till-cart">${productGridMarkup}${cartMarkup}</div>
  <div id="pos-desktop-cockpit">${cockpitMarkup}</div>
</section>`

/**
 * Built once at import, before there is a mount, so later changes such as the user's name can't
 * come from this markup.
 */
export const APP_LAYOUT_SAFE_HTML = safeHtml`${headerBar.renderSafeHtml()}
<main class="no-print">${tillTab}${inventoryTab}${reportsTab}${settingsTab}</main>
${tillBar}
${defaultVelDrawer.renderSafeHtml()}
${quickUpdateDialog}`

/**
 * One flag for the module, not one per root: a later call with another rootId may draw there but
 * mounts no header or drawer.
 */
let layoutMounted = false

/** Puts the frame into the page and, the first time, brings its parts to life. */
export function mountLayoutToDom(rootId = 'app'): HTMLElement | undefined {
  if (typeof document === 'undefined') return undefined
  const root = document.getElementById(rootId) ?? createRoot(rootId)
  // Counts elements only, so a root that holds nothing but text still gets the frame.
  if (root.childElementCount === 0) {
    renderSafeHtml(root, APP_LAYOUT_SAFE_HTML)
    console.log(`📐 [LayoutTemplate] Layout antarmuka aplikasi berhasil dimount ke DOM (#${rootId}).`)
  }
  bindPosEventDelegation(root)
  bindPosEventDelegation(document)
  if (layoutMounted) return root
  layoutMounted = true
  headerBar.mount(root)
  defaultVelDrawer.mount(root)
  headerBar.setOnToggleDrawer(() => defaultVelDrawer.toggle())
  setTimeout(dismissSplashScreen, SPLASH_MS)
  return root
}

/**
 * Clears the flag alone: the drawn frame and a running splash timer stay.
 */
export function resetLayoutMountState(): void {
  layoutMounted = false
}

export const LayoutTemplate = Object.freeze({
  APP_LAYOUT_HTML: APP_LAYOUT_SAFE_HTML.html,
  APP_LAYOUT_SAFE_HTML,
  dismissSplashScreen,
  mountLayoutToDom,
  resetLayoutMountState,
})

/**
 * Prepended, so the frame comes before whatever the body already holds.
 */
function createRoot(id: string): HTMLElement {
  const root = document.createElement('div')
  root.id = id
  document.body.prepend(root)
  return root
}
