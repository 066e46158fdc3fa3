/*
 * Draws the bar at the top of the till and keeps its texts current. The first mount binds the
 * buttons, starts the clock and subscribes to the sign-in and sync stores; each mount then writes
 * the store name and terminal slot. Later changes arrive through the subscriptions, sign-in to
 * updateHeaderData and sync to showSyncState. The menu button knows nothing of the drawer and
 * calls whatever callback was set.
 */
import { attempt } from '../attempt.js'
import { type SafeHtml, safeHtml } from '../domain/index.js'
import { callGlobal, lookup, refreshScreens } from '../globals.js'
import { controlAttributes } from '../markup/attributes.js'
import { icon } from '../markup/icons.js'
import { navigationRouterService } from '../shell/frame/navigation.js'
import { appUpdaterService } from '../shell/offline/updater.js'
import { setTone, type Tone, writeText } from '../shell/page_elements.js'
import { authStore } from '../store/live/auth_store.js'

/**
 * Both the first text in the markup and the fallback when no store account gives a name.
 */
const STORE_NAME = 'Velmoran Duzud'
/**
 * Lists only the states that differ from normal; showSyncState gives any other the tone "ok".
 */
const SYNC_TONES: Readonly<Record<string, Tone>> = { syncing: 'warn', offline: 'bad' }

const logo = safeHtml`<span class="logo">
  <svg viewBox="0 0 32 32" aria-hidden="true"><path d="M7 8.5 16 25l9-16.5" /><circle cx="16" cy="8.5" r="2.6" /></svg>
  <img class="hidden" alt="Velmoran Duzud" />
</span>`

const store = safeHtml`<div class="header-store">
  <strong id="top-header-store-name">${STORE_NAME}</strong>
  <button type="button"${controlAttributes({ id: 'header-env-badge', hidden: true, click: 'force-app-cache-reset' })}>DEV</button>
  <small>
    <button type="button" id="header-terminal-slot">Kasir K1</button>
    · <span id="header-user-info">Kasir Toko</span> · <span id="header-shift-info">Shift 1</span>
  </small>
</div>`

/**
 * The sync pill starts as "30s" with the tone "ok", the same values that showSyncState falls back
 * to, so it reads sensibly before the first report.
 */
const pills = safeHtml`
  <button type="button" class="pill" id="cloud-status-indicator"
    title="Status sinkronisasi Cloud • Klik untuk sinkron manual [F9]">
    <span id="cloud-status-dot" class="dot" data-tone="ok"></span><output id="cloud-status-label">30s</output>
  </button>
  <button type="button" class="pill" id="bluetooth-status-indicator" aria-label="Status printer Bluetooth"
    title="Status printer Bluetooth • Klik untuk setting">
    ${icon('printer')}<span id="bluetooth-status-label" class="visually-hidden">Printer siap</span>
    <span id="printer-status-dot" class="dot" data-tone="warn"></span>
  </button>
  <div class="pill clock"><time id="live-clock">--:--:--</time><span id="live-date">--</span></div>`

/**
 * The update button starts hidden. HeaderBar binds its click but does not reveal it.
 */
const headerMarkup = safeHtml`<header id="main-header-bar" class="no-print">
  ${logo}${store}${pills}
  <button type="button" id="header-update-btn" class="pill hidden" title="Pembaruan Baru Tersedia"
    aria-label="Pembaruan Baru Tersedia">${icon('download')}</button>
  <button type="button" id="btn-open-vel-drawer" class="vel-menu-btn" aria-label="Buka menu VEL"
    title="Buka Menu Venue Enterprise Ledger (VEL)">${icon('menu')}<span class="vel-menu-btn-label">VEL</span></button>
</header>`

/** The red band: store, cashier and shift, the state of sync and printer, the clock, and the way to the menu. */
export class HeaderBar {
  static #instance: HeaderBar | undefined

  isMounted = false
  /**
   * Does nothing until setOnToggleDrawer replaces it. The click handler reads the field at each
   * click, so the callback may be set before or after mount.
   */
  onToggleDrawerCallback = () => {}

  static getInstance(): HeaderBar {
    HeaderBar.#instance ??= new HeaderBar()
    return HeaderBar.#instance
  }

  setOnToggleDrawer(callback: () => void): void {
    this.onToggleDrawerCallback = callback
  }

  renderSafeHtml(): SafeHtml {
    return headerMarkup
  }

  mount(root: ParentNode = document): void {
    // Binding happens once, since a second round would add every listener and subscription again.
    // The texts are refreshed on each call.
    if (!this.isMounted) this.#bind(root)
    this.isMounted = true
    this.updateHeaderData()
  }

  updateHeaderData(): void {
    // Uses || rather than ??, so an empty client name falls back to the default as well as a
    // missing one.
    writeText('top-header-store-name', callGlobal('getStoredStoreAccount')?.clientName || STORE_NAME)
    refreshScreens('renderEmployeeHeader')
    // Without a session guard, or without a slot from it, the text is "Kasir K1", as in the
    // markup.
    writeText('header-terminal-slot', `Kasir ${lookup('sessionGuard')?.getTerminalSlot() ?? 'K1'}`)
  }

  /** The page has one clock, kept by the navigation. */
  startLiveClock(): void {
    navigationRouterService.startLiveClockTimer()
  }

  promptSwitchSlot(): void {
    void lookup('sessionGuard')?.promptSwitchSlot()
  }

  #bind(root: ParentNode): void {
    // A button missing from `root` is skipped, and the others are still bound.
    const onClick = (id: string, handle: (event: Event) => void) =>
      root.querySelector(`#${id}`)?.addEventListener('click', handle)
    onClick('btn-open-vel-drawer', (event) => {
      event.preventDefault()
      // Keeps listeners further up from seeing the click. If one of them toggled the drawer too,
      // the second toggle would undo the first.
      event.stopPropagation()
      this.onToggleDrawerCallback()
    })
    onClick('header-terminal-slot', () => this.promptSwitchSlot())
    onClick('cloud-status-indicator', syncNow)
    onClick('bluetooth-status-indicator', () => callGlobal('handleBluetoothIndicatorClick'))
    onClick('header-update-btn', () => appUpdaterService.openQuickUpdateModal())
    this.startLiveClock()
    authStore.subscribe(() => this.updateHeaderData())
    // The store is looked up once, at binding. If it is not there yet, this class does not
    // subscribe later and the pill gets no updates from here.
    lookup('syncStore')?.subscribe(showSyncState)
  }
}

/**
 * Serves directly as a click listener, so the event it is given goes unused and nobody waits for
 * the promise.
 */
function syncNow(): Promise<void> {
  return attempt('[HeaderBar] Sync error:', () =>
    callGlobal('syncToSupabase', false, true, { reason: 'HEADER_MANUAL_SYNC', showToast: true }),
  )
}

/**
 * An empty label becomes "30s". Status "syncing" gives the tone "warn", "offline" gives "bad", and
 * an unlisted status gives "ok".
 */
function showSyncState({ status, label }: { status: string; label: string }): void {
  writeText('cloud-status-label', label || '30s')
  setTone('cloud-status-dot', SYNC_TONES[status] ?? 'ok')
}
