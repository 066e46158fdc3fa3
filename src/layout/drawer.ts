/*
 * Turns clicks, searches and keys in the back-office menu into opened dialogs and started actions.
 * A click on an entry goes through #choose to openModal or handleAction, then through #passGuard,
 * which asks for the sign-in and for the right of the entry, and ends in an execute method, which
 * calls the opener found for the id. Whether the drawer is open, which categories are expanded and
 * which entries a search hides are read from classes of the elements. The markup must therefore be
 * in the page before mount binds to it.
 */
import { attempt } from '../attempt.js'
import type { EmployeeRecord, SafeHtml } from '../domain/index.js'
import { callGlobal, lookup } from '../globals.js'
import { isModalDialogOpen } from '../shell/dialogs/confirm_dialog.js'
import { openerFor } from '../shell/dialogs/dialog_openers.js'
import { addPageLayer } from '../shell/dialogs/layers.js'
import { openModal, topmostOverlay } from '../shell/dialogs/overlays.js'
import { waitsForBackOffice } from '../shell/frame/back_office.js'
import { passesSignIn } from '../shell/frame/landing_view.js'
import { toast } from '../shell/notices/toast.js'
import { byId, optional, setShown, writeFields } from '../shell/page_elements.js'
import { type ActionCode, hasRight, isActionCode, withRight } from '../shell/rights.js'
import { pos } from '../store/state/pos.js'
import { drawerFooter, drawerHeader, drawerMarkup, menuCategory, menuEntry } from './drawer_markup.js'
import {
  DRAWER_MENU_CATEGORIES,
  filterMenuCategories,
  findActionPermission,
  findModalPermission,
  type MenuGuard,
} from './menu.js'

/**
 * Receives true when the current user lacked the right as it was asked for, so that going on rests
 * on an approval; false when the right was held or none is needed.
 */
type Proceed = (supervisorAuthorized: boolean) => void

/**
 * The class is the drawer's open state as well as its look: #isOpen tests for it. The markup
 * starts with the same class, so both places must change together.
 */
const CLOSED = 'translate-x-full'
const LOCKED_HINT = 'Memerlukan hak akses RBAC atau otorisasi PIN Pejabat Toko'

/** The back-office menu at the right edge of the till. Its state is kept in its elements alone. */
export class VelDrawer {
  static #instance: VelDrawer | undefined

  isMounted = false

  readonly renderHeader = () => drawerHeader
  readonly renderMenuItem = menuEntry
  readonly renderCategory = menuCategory
  readonly renderFooter = () => drawerFooter

  static getInstance(): VelDrawer {
    VelDrawer.#instance ??= new VelDrawer()
    return VelDrawer.#instance
  }

  renderSafeHtml(): SafeHtml {
    return drawerMarkup
  }

  render(): string {
    return drawerMarkup.html
  }

  /**
   * Elements are looked up in `root` once, and one that is absent is skipped without a word, while
   * isMounted is set all the same. Add the markup first. The flag also keeps a repeated call from
   * adding a second Escape listener and a second page layer.
   */
  mount(root: ParentNode = document): void {
    if (this.isMounted) return
    this.isMounted = true
    onClick(root, '#btn-close-vel-drawer', () => this.close())
    onClick(root, '#vel-drawer-backdrop', () => this.close())
    // One listener on the container serves categories and entries alike; #choose works out which
    // button was meant.
    onClick(root, '#vel-list-container', ({ target }) => this.#choose(target))
    onClick(root, '#btn-drawer-logout-kasir', () => this.handleLogout())
    onClick(root, '#btn-drawer-portal-owner', () => this.handleOwnerPortal())
    const search = root.querySelector<HTMLInputElement>('#vel-drawer-search-input')
    search?.addEventListener('input', () => this.filterMenu(search.value))
    search?.addEventListener('keydown', ({ key }) => {
      if (key === 'Enter' && search.value.trim()) openOnlyEntry()
    })
    document.addEventListener('keydown', ({ key }) => {
      // A dialog opened from the menu lies over the still open drawer. Without the isCovered test,
      // one Escape meant for that dialog would close the drawer as well.
      if (key === 'Escape' && this.#isOpen && !isCovered()) this.close()
    })
    addPageLayer({ isOpen: () => this.#isOpen, close: () => this.close() })
    this.syncMenuPermissions()
  }

  /** The listeners stay. */
  destroy(): void {
    this.isMounted = false
  }

  open(): void {
    const panel = this.#panel
    if (!panel) {
      console.warn('[VelDrawer] Element #vel-drawer tidak ditemukan di DOM!')
      return
    }
    // Must run before the CLOSED class is removed, since #isOpen reads it. A drawer that is
    // already open keeps its search and its expanded category; one that was closed starts with the
    // full menu, all categories collapsed.
    if (!this.#isOpen) this.#clearSearch()
    // Rights are looked up again at each opening, because the user may have changed since the last
    // one.
    this.syncMenuPermissions()
    panel.classList.remove(CLOSED)
    setShown('vel-drawer-backdrop', true)
    document.body.classList.add('overflow-hidden')
    // Takes the focus from the field that had it, and so puts a phone's keyboard away.
    panel.focus()
  }

  close(): void {
    if (!this.#panel) return
    this.#panel.classList.add(CLOSED)
    setShown('vel-drawer-backdrop', false)
    document.body.classList.remove('overflow-hidden')
  }

  toggle(): void {
    if (!this.#panel) console.warn('[VelDrawer] Element #vel-drawer tidak ditemukan di DOM saat toggle() dipanggil!')
    else if (this.#isOpen) this.close()
    else this.open()
  }

  /** Opens one category and closes the others, or closes the open one. */
  toggleCategory(index: number): void {
    const entries = optional(`vel-cat-sub-${index}`)
    if (!entries) return
    // Read before the loop, which changes the same class. With category 2 open, a click on 2 gives
    // false and collapses all; a click on 3 gives true, so 3 expands and 2 collapses.
    const wasCollapsed = entries.classList.contains('hidden')
    for (const category of DRAWER_MENU_CATEGORIES) {
      this.setCategoryVisualState(category.index, wasCollapsed && category.index === index)
    }
    byId(`vel-cat-card-${index}`).scrollIntoView({ block: 'nearest' })
  }

  setCategoryVisualState(index: number, isExpanded: boolean): void {
    const entries = byId(`vel-cat-sub-${index}`)
    setShown(entries, isExpanded)
    entries.setAttribute('aria-hidden', String(!isExpanded))
    // The button carries aria-expanded and the list aria-hidden, so both change along with the
    // visible state.
    document.querySelector(`[data-toggle-category="${index}"]`)?.setAttribute('aria-expanded', String(isExpanded))
  }

  filterMenu(query: string): void {
    for (const { index, shown, count, isExpanded } of filterMenuCategories(query)) {
      const entries = byId(`vel-cat-sub-${index}`).children
      // Entries are matched to `shown` by position, not by id. The container may hold nothing but
      // the entries, in the order of the category's items, or the wrong ones would be hidden.
      for (const [position, entry] of [...entries].entries()) entry.classList.toggle('hidden', !shown[position])
      const countLine = document.querySelector(`[data-vel-cat-count="${index}"]`)
      if (countLine) countLine.textContent = `${count} menu`
      setShown(`vel-cat-card-${index}`, count > 0)
      // A search may leave several categories expanded at once, unlike toggleCategory, which
      // leaves one at most.
      this.setCategoryVisualState(index, isExpanded)
    }
  }

  resolveActiveUser(): EmployeeRecord | null {
    return pos.currentUser
  }

  /**
   * The text comes from a data attribute, so it is first checked to be an action code. An unknown
   * or empty text counts as a right not held.
   */
  hasVelPermission(permission: string): boolean {
    return isActionCode(permission) && hasRight(permission)
  }

  /** A locked entry stays clickable: a supervisor can approve it. */
  syncMenuPermissions(): void {
    for (const entry of document.querySelectorAll<HTMLElement>('#vel-list-container [data-required-permission]')) {
      const isLocked = !this.hasVelPermission(entry.dataset.requiredPermission ?? '')
      entry.dataset.velLocked = String(isLocked)
      entry.classList.toggle('opacity-65', isLocked)
      entry.title = isLocked ? LOCKED_HINT : ''
      entry.querySelector('[data-vel-lock-badge]')?.classList.toggle('hidden', !isLocked)
      // Badge and chevron take turns: a locked entry shows the lock, an unlocked one the arrow.
      entry.querySelector('[data-vel-chevron]')?.classList.toggle('hidden', isLocked)
    }
  }

  guardVelAccess(permission: ActionCode, description: string, proceed: Proceed): void {
    // Taken before withRight asks, so that it tells whether the user's own rights were enough. If
    // withRight never runs its callback, `proceed` is not called.
    const needsApproval = !hasRight(permission)
    void withRight({ action: permission, prompt: description, refusalType: 'warning' }, () => proceed(needsApproval))
  }

  showDeniedToast(message: string): void {
    toast(message, 'warning')
  }

  /** `whenOpen` runs once the dialog is filled, which may be after a supervisor's approval, or never. */
  openModal(modalId: string, keepDrawerOpen = false, whenOpen?: () => void): void {
    // Without an opener for the id, the back office may still have to arrive. The callback repeats
    // the whole call with the same arguments, so sign-in and rights are checked at that later
    // moment.
    if (!openerFor(modalId) && waitsForBackOffice(() => this.openModal(modalId, keepDrawerOpen, whenOpen))) return
    this.#passGuard(findModalPermission(modalId), (authorized) => {
      this.executeOpenModalAuthorized(modalId, keepDrawerOpen, authorized)
      whenOpen?.()
    })
  }

  executeOpenModalAuthorized(modalId: string, keepDrawerOpen: boolean, supervisorAuthorized: boolean): void {
    if (!keepDrawerOpen) this.close()
    // Shown first, so that the opener can focus a field, and a question that it asks lies on top.
    openModal(modalId)
    void attempt(`[VelDrawer] Error saat inisialisasi modal '${modalId}':`, () =>
      openerFor(modalId)?.(supervisorAuthorized),
    )
  }

  handleAction(actionId: string, keepDrawerOpen = false): void {
    // The same wait as in openModal, but an action that still has no opener afterwards ends in the
    // warning of executeActionAuthorized.
    if (!openerFor(actionId) && waitsForBackOffice(() => this.handleAction(actionId, keepDrawerOpen))) return
    this.#passGuard(findActionPermission(actionId), (authorized) =>
      this.executeActionAuthorized(actionId, keepDrawerOpen, authorized),
    )
  }

  executeActionAuthorized(actionId: string, keepDrawerOpen: boolean, supervisorAuthorized: boolean): void {
    if (!keepDrawerOpen) this.close()
    const run = openerFor(actionId)
    if (!run) {
      console.warn(`[VelDrawer] Action id '${actionId}' tidak dikenal.`)
      return
    }
    void attempt(`[VelDrawer] Error saat menjalankan action '${actionId}':`, () => run(supervisorAuthorized))
  }

  handleLogout(): void {
    this.close()
    callGlobal('lockCashierScreen')
  }

  handleOwnerPortal(): void {
    this.close()
    // Without the global function, the browser leaves the till for the owner's page.
    if (lookup('openOwnerDashboardWithAuth')) callGlobal('openOwnerDashboardWithAuth')
    else location.assign('/owner?from=vel')
  }

  get #panel(): HTMLElement | null {
    return optional('vel-drawer')
  }

  get #isOpen(): boolean {
    // A missing panel gives undefined, which is not false, so it counts as closed.
    return this.#panel?.classList.contains(CLOSED) === false
  }

  #passGuard(guard: MenuGuard | undefined, proceed: Proceed): void {
    // Comes before the right, and applies to entries without a guard too. When it fails, nothing
    // is opened or run.
    if (!passesSignIn()) return
    if (guard) this.guardVelAccess(guard.requiredPermission, guard.authPromptDesc, proceed)
    else proceed(false)
  }

  #choose(target: EventTarget | null): void {
    // The click often lands on an icon or a span within the button. Testing for Element rather
    // than HTMLElement lets the parts of an SVG icon through.
    const control = target instanceof Element && target.closest<HTMLElement>('#vel-list-container button')
    if (!control) return
    const { toggleCategory, openModal, actionId } = control.dataset
    if (toggleCategory) this.toggleCategory(Number(toggleCategory))
    else if (openModal) this.openModal(openModal, true)
    else if (actionId) this.handleAction(actionId, true)
  }

  #clearSearch(): void {
    writeFields({ 'vel-drawer-search-input': '' })
    // Called directly, so that the list is complete again without waiting for an input event.
    this.filterMenu('')
  }
}

export const defaultVelDrawer = VelDrawer.getInstance()

/** After a search that has left one entry, and no doubt which is meant. */
function openOnlyEntry(): void {
  // Entries of collapsed categories count too; only hidden cards and hidden entries drop out.
  // "retur" leaves one entry, which is clicked and so passes #choose and its guard. "kasir" leaves
  // seven, so Enter does nothing.
  const [entry, other] = document.querySelectorAll<HTMLElement>(
    '#vel-list-container .menu-card:not(.hidden) .menu-entry:not(.hidden)',
  )
  if (!other) entry?.click()
}

/** Whatever lies over the drawer takes Escape first. */
function isCovered(): boolean {
  return isModalDialogOpen() || topmostOverlay() !== undefined
}

/** The delegated dispatch honours the same mark, so that one click is handled once. */
function onClick(root: ParentNode, selector: string, handle: (event: Event) => void): void {
  root.querySelector(selector)?.addEventListener('click', (event) => {
    if (event._velHandled) return
    event._velHandled = true
    handle(event)
  })
}
