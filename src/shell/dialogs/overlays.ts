import { attempt } from '../../attempt.js'
import { endDraft, tellOfDrafts } from './drafts.js'
import { awaitsSignIn, restack, watchOverlays } from './overlay_stack.js'

export { isOverlay, onOverlayHidden, shownOverlays, topmostOverlay } from './overlay_stack.js'

/* Opening and closing. What keeps a dialog open or on top stands in its markup, see `OverlayOptions`. */

/** The ways to close a dialog besides its own controls: a click beside it, the back button, Escape. */
export type ClosedBy = 'backdrop' | 'back' | 'escape'

/** The dialogs of the menu, which the way back to the till closes all together. */
export const BACK_OFFICE_DIALOGS = ':is([id^="vel-modal-"], #mockup-about-modal)'

const preparations = new Map<string, Set<() => unknown>>()

/** Runs each time that `openModal` has shown the overlay. */
export function onOverlayOpened(id: string, prepare: () => unknown): void {
  preparations.set(id, (preparations.get(id) ?? new Set()).add(prepare))
}

export function isShown(id: string): boolean {
  return document.getElementById(id)?.classList.contains('hidden') === false
}

/** Whether a screen is shown that has to be answered before any key works. */
export function isGateShown(): boolean {
  // Asked for each key: the browser keeps this list, where a query would go through the whole page.
  return [...document.getElementsByClassName('overlay')].some((each) =>
    each.matches('[data-guard="gate"]:not(.hidden)'),
  )
}

/** Shows a dialog above those that are open, or brings it back to the top. */
export function openModal(id: string): void {
  const modal = document.getElementById(id)
  if (!modal) return
  watchOverlays()
  if (!isShown(id)) tellOfDrafts(id)
  modal.classList.remove('hidden')
  document.body.classList.add('modal-open')
  restack(modal)
  for (const prepare of preparations.get(id) ?? []) void attempt(`[Overlays] ${id}:`, prepare)
}

/** Once this has returned, the page can take the focus again and the dialog's clean-ups have run. */
export function closeModal(id: string): void {
  const modal = document.getElementById(id)
  if (modal && awaitsSignIn(modal)) return
  endDraft(id)
  hide(modal)
  if (isAnyBackdropShown()) return
  document.body.classList.remove('modal-open')
  if (window.scrollY > 0) window.scrollTo({ top: 0, behavior: 'instant' })
}

/** Closes a back-office dialog, and leaves the page scrolled as it is. */
export function closeVelModal(id: string): void {
  document.body.classList.remove('modal-open')
  endDraft(id)
  hide(document.getElementById(id))
}

/** Closes the till's dialogs, as far as Escape may. */
export function closeAllModals(): void {
  for (const modal of document.querySelectorAll<HTMLElement>('.modal-backdrop')) {
    if (mayClose(modal, 'escape')) modal.classList.add('hidden')
  }
  restack()
  if (!isAnyBackdropShown()) document.body.classList.remove('modal-open')
}

/** Closes an overlay where it may be closed that way, and tells whether it was. */
export function dismissOverlay(overlay: HTMLElement, by: ClosedBy): boolean {
  if (!mayClose(overlay, by)) return false
  hide(overlay)
  if (!isAnyBackdropShown()) document.body.classList.remove('modal-open')
  return true
}

export function mayClose(overlay: HTMLElement, by: ClosedBy): boolean {
  const { locked, keptOpenOn } = overlay.dataset
  return locked !== 'true' && keptOpenOn !== by && !locksPage(overlay)
}

/** Whether nobody gets to the page without an answer. */
export function locksPage(overlay: HTMLElement): boolean {
  return overlay.dataset.guard === 'gate' || awaitsSignIn(overlay)
}

function hide(modal: HTMLElement | null): void {
  // A hidden field must not keep the focus, nor the on-screen keyboard.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  modal?.classList.add('hidden')
  restack()
}

function isAnyBackdropShown(): boolean {
  return document.querySelector('.modal-backdrop:not(.hidden)') !== null
}
