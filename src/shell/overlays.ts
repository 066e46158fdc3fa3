import { attempt } from '../attempt.js'
import { callGlobal } from '../globals.js'
import { isAnyoneSignedIn } from './signed_in.js'

/*
 * Overlays are shown and hidden by their class `hidden`, from many places. This manager watches that class, so that
 * whatever opens lies on top of what is open and gets the keyboard, and a dialog's clean-up runs however it was closed.
 */

type ClosedBy = 'backdrop' | 'back' | 'all'

const EVERY_WAY: readonly ClosedBy[] = ['backdrop', 'back', 'all']
const BACKDROP: readonly ClosedBy[] = ['backdrop']

/** The ways that must not close an overlay; every way not named here does. */
const KEPT_OPEN: Readonly<Record<string, readonly ClosedBy[]>> = {
  'modal-duplicate-instance': EVERY_WAY,
  'modal-first-time-setup': EVERY_WAY,
  'modal-activation-lock': EVERY_WAY,
  'modal-owner-pin-gate': EVERY_WAY,
  'modal-welcome-onboarding': ['all'],
  'modal-print-label': BACKDROP,
  'modal-receipt-klerk': BACKDROP,
  'vel-modal-klerk': BACKDROP,
  'vel-modal-retur': BACKDROP,
  'vel-modal-cashdrop': BACKDROP,
  'vel-modal-expense': BACKDROP,
  'vel-modal-pin': BACKDROP,
}

/** Never covered by another overlay, the last one on top. Toasts lie in the top layer, above everything. */
const ALWAYS_ABOVE = ['modal-activation-lock', 'modal-duplicate-instance', 'modal-store-sync-guard']

const NOT_OVERLAYS = ['toast-container', 'print-spooler-widget', 'printable-receipt-container']

const cleanUps = new Map<string, () => void>()
const shown = new Set<HTMLElement>()

/** Runs whenever the overlay disappears, by whatever path: a camera goes off, an approval is dropped. */
export function onOverlayHidden(id: string, cleanUp: () => void): void {
  cleanUps.set(id, cleanUp)
}

export function watchOverlays(root: HTMLElement): void {
  new MutationObserver((changes) => {
    for (const { target } of changes) {
      if (!(target instanceof HTMLElement) || target.parentElement !== root) continue
      if (isOverlay(target)) noticeOverlay(target, root)
    }
  }).observe(root, { subtree: true, attributeFilter: ['class'] })
}

export function isOverlay(element: Element): boolean {
  return element.matches('.fixed.inset-0') && !NOT_OVERLAYS.includes(element.id)
}

export function isShown(id: string): boolean {
  return document.getElementById(id)?.classList.contains('hidden') === false
}

function mayCloseOverlay(overlay: HTMLElement, by: ClosedBy): boolean {
  if (overlay.dataset.locked === 'true') return false
  if (overlay.id === 'modal-employee-login' && !isAnyoneSignedIn()) return false
  return !KEPT_OPEN[overlay.id]?.includes(by)
}

export function topmostOverlay(root: HTMLElement): HTMLElement | undefined {
  return [...root.children]
    .filter((child): child is HTMLElement => child instanceof HTMLElement && isOverlay(child) && !isHidden(child))
    .sort((a, b) => levelOf(a) - levelOf(b))
    .at(-1)
}

/** Closes an overlay by a click beside its card or by the back button, where it may be closed that way. */
export function dismissOverlay(overlay: HTMLElement, by: ClosedBy): void {
  if (!mayCloseOverlay(overlay, by)) return
  overlay.classList.add('hidden')
  document.body.classList.remove('modal-open')
}

export function openModal(id: string): void {
  const modal = document.getElementById(id)
  if (!modal) return
  modal.classList.remove('hidden')
  document.body.classList.add('modal-open')
  if (id === 'modal-employee-login') void attempt('[Overlays]', () => callGlobal('populateLoginEmployeeDropdown'))
}

export function closeModal(id: string): void {
  if (id === 'modal-employee-login' && !isAnyoneSignedIn()) return
  // A hidden field must not keep the focus, nor the on-screen keyboard.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  document.getElementById(id)?.classList.add('hidden')
  if (id === 'modal-employee-form') void attempt('[Overlays]', () => callGlobal('resetEmployeeModalState'))
  if (isAnyBackdropShown()) return
  document.body.classList.remove('modal-open')
  if (window.scrollY > 0) window.scrollTo({ top: 0, behavior: 'instant' })
}

/** The same for a back-office dialog. */
export function closeVelModal(id: string): void {
  document.getElementById(id)?.classList.add('hidden')
  document.body.classList.remove('modal-open')
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  // Left on their form, these two would open on it the next time.
  if (id === 'vel-modal-staff') callGlobal('switchStaffModalTab', 'list')
  if (id === 'vel-modal-products') callGlobal('switchProductModalTab', 'list')
}

export function closeAllModals(): void {
  for (const modal of document.querySelectorAll<HTMLElement>('.modal-backdrop')) {
    if (mayCloseOverlay(modal, 'all')) modal.classList.add('hidden')
  }
  void attempt('[Overlays]', () => callGlobal('resetEmployeeModalState'))
  if (!isAnyBackdropShown()) document.body.classList.remove('modal-open')
}

function noticeOverlay(overlay: HTMLElement, root: HTMLElement): void {
  if (shown.has(overlay) !== isHidden(overlay)) return
  if (shown.delete(overlay)) {
    overlay.style.removeProperty('--raised')
    cleanUps.get(overlay.id)?.()
  } else {
    shown.add(overlay)
    raise(overlay)
    for (const id of ALWAYS_ABOVE) {
      const guard = document.getElementById(id)
      if (guard && guard !== overlay && shown.has(guard)) raise(guard)
    }
  }
  focusTopmost(root)
}

/** Tab walks through what lies on top, not through the page below it. */
function focusTopmost(root: HTMLElement): void {
  const overlay = topmostOverlay(root)
  if (!overlay || overlay.contains(document.activeElement)) return
  overlay.tabIndex = -1
  overlay.focus({ preventScroll: true })
}

function raise(overlay: HTMLElement): void {
  const others = [...shown].filter((other) => other !== overlay)
  const highest = Math.max(...others.map(levelOf))
  if (highest >= levelOf(overlay)) overlay.style.setProperty('--raised', String(highest + 1))
}

function levelOf(overlay: HTMLElement): number {
  return Number(overlay.style.getPropertyValue('--raised') || overlay.style.getPropertyValue('--layer'))
}

function isHidden(overlay: HTMLElement): boolean {
  return overlay.classList.contains('hidden')
}

function isAnyBackdropShown(): boolean {
  return document.querySelector('.modal-backdrop:not(.hidden)') !== null
}
