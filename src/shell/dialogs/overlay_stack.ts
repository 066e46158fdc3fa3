import { attempt } from '../../attempt.js'
import { holdScreenKeyboard } from '../screen_keyboard.js'
import { isAnyoneSignedIn } from '../signed_in.js'
import { watchPresses } from './double_press.js'

/*
 * Overlays are shown and hidden by their class `hidden`. The stack follows that class, wherever an overlay stands:
 * what opens lies on top and has the keyboard to itself, and a dialog's clean-ups run however it was closed.
 */

const OVERLAY = '.fixed.inset-0'
/** Questions, toasts and notices stay within reach beside any overlay. */
const NEVER_INERT = 'dialog, [popover], [role="status"], [role="alert"]'

/** The shown overlays in the order of their opening, each with what had the focus before it. */
const shown = new Map<HTMLElement, Element | null>()
const cleanUps = new Map<string, Set<() => unknown>>()
let madeInert = new Set<HTMLElement>()
let isWatching = false

/** Runs whenever the overlay disappears, by whatever path: a camera goes off, an approval is dropped. */
export function onOverlayHidden(id: string, cleanUp: () => unknown): void {
  cleanUps.set(id, (cleanUps.get(id) ?? new Set()).add(cleanUp))
}

export function isOverlay(element: Element): boolean {
  return element.matches(OVERLAY)
}

export function shownOverlays(): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(`${OVERLAY}:not(.hidden)`)]
}

/** The employee sign-in is an ordinary dialog for whoever is signed in, and the till's lock otherwise. */
export function awaitsSignIn(overlay: HTMLElement): boolean {
  return overlay.dataset.guard === 'sign-in' && !isAnyoneSignedIn()
}

export function topmostOverlay(): HTMLElement | undefined {
  restack()
  return bottomToTop().at(-1)
}

export function watchOverlays(): void {
  if (isWatching) return
  isWatching = true
  watchPresses()
  new MutationObserver(() => restack()).observe(document, {
    subtree: true,
    childList: true,
    attributeFilter: ['class'],
  })
  document.addEventListener('keydown', typeIntoSearch, true)
  document.addEventListener('click', leavePressed, true)
}

/** Brings the page in line with what is shown now. `opened` goes to the top, also when it was shown already. */
export function restack(opened?: HTMLElement): void {
  const visible = [...document.querySelectorAll<HTMLElement>(`${OVERLAY}:not(.hidden, .hidden *)`)]
  const arrived = visible.filter((overlay) => !shown.has(overlay)).sort(byLayer)
  const left = [...shown.keys()].filter((overlay) => !visible.includes(overlay))
  if (opened && visible.includes(opened)) arrived.push(opened)
  arrived.forEach(putLast)
  const [focusBefore] = left.map(takeOut)

  const stack = bottomToTop()
  const top = stack.at(-1)
  assignLevels(stack)
  makeInertAround(top)
  if (arrived.length + left.length === 0) return

  const hasLostFocus = [document.body, null].includes(focused()) || left.some((each) => each.contains(focused()))
  if (hasLostFocus && focusBefore instanceof HTMLElement) {
    holdScreenKeyboard(focusBefore)
    focusBefore.focus({ preventScroll: true })
  }
  if (top && !top.contains(focused())) focusOverlay(top)
  for (const { id } of left) {
    for (const cleanUp of cleanUps.get(id) ?? []) void attempt(`[Overlays] ${id}:`, cleanUp)
  }
}

/** The dialog itself takes the keyboard, and none of its controls. */
export function focusOverlay(overlay: HTMLElement): void {
  overlay.tabIndex = -1
  overlay.focus({ preventScroll: true })
}

function putLast(overlay: HTMLElement): void {
  const focusBefore = shown.get(overlay) ?? focused()
  shown.delete(overlay)
  shown.set(overlay, focusBefore)
}

/** Answers where the focus was before the overlay; whatever was opened from it will return there too. */
function takeOut(overlay: HTMLElement): Element | null {
  const focusBefore = shown.get(overlay) ?? null
  shown.delete(overlay)
  overlay.style.removeProperty('--raised')
  for (const [other, from] of shown) if (overlay.contains(from)) shown.set(other, focusBefore)
  return focusBefore
}

/** In the order of opening, except that a guard is covered by exactly the overlays of a higher layer. */
function bottomToTop(): HTMLElement[] {
  const guards = [...shown.keys()].filter(staysOnTop).sort(byLayer)
  const heightOf = (overlay: HTMLElement) =>
    guards.includes(overlay)
      ? guards.indexOf(overlay) + 0.5
      : guards.filter((guard) => layerOf(guard) < layerOf(overlay)).length
  return [...shown.keys()].sort((a, b) => heightOf(a) - heightOf(b))
}

function staysOnTop(overlay: HTMLElement): boolean {
  const { guard } = overlay.dataset
  return guard === 'top' || guard === 'gate' || awaitsSignIn(overlay)
}

function assignLevels(stack: readonly HTMLElement[]): void {
  let level = 0
  for (const overlay of stack) {
    level = Math.max(level + 1, layerOf(overlay))
    if (level > layerOf(overlay)) overlay.style.setProperty('--raised', String(level))
    else overlay.style.removeProperty('--raised')
  }
}

/** Takes all that stands beside the overlay, or beside one of its ancestors, out of the keyboard's reach. */
function makeInertAround(top: HTMLElement | undefined): void {
  const around = new Set<HTMLElement>()
  for (let kept = top; kept?.parentElement && kept !== document.body; kept = kept.parentElement) {
    for (const other of kept.parentElement.children) {
      // A hidden overlay is spared, so that its field can be focused the moment it is shown.
      if (other === kept || other.matches(`${NEVER_INERT}, ${OVERLAY}.hidden`)) continue
      if (other instanceof HTMLElement) around.add(other)
    }
  }
  for (const element of madeInert) if (!around.has(element)) element.inert = false
  for (const element of around) if (!element.inert) element.inert = true
  madeInert = around
}

/** A dialog opens with its search unfocused, so that no on-screen keyboard covers the list; typing still finds it. */
function typeIntoSearch({ target, key, ctrlKey, altKey, metaKey }: KeyboardEvent): void {
  if (!(target instanceof HTMLElement) || !/^\S$/.test(key) || ctrlKey || altKey || metaKey) return
  // Also when a result, or another button, was pressed last.
  const dialog = target.matches('button') ? target.closest(OVERLAY) : shown.has(target) && target
  if (!dialog) return
  const searches = [...dialog.querySelectorAll<HTMLInputElement>('.search input')]
  const search = searches.find((field) => field.checkVisibility())
  if (!search) return
  holdScreenKeyboard(search)
  search.focus()
  // A new search, and no lengthening of the last one.
  search.select()
}

/** An Enter out of habit must not press again what a finger has pressed: it would sell, count or save once more. */
function leavePressed({ target, detail }: MouseEvent): void {
  const pressed = focused()
  // A key or a script has pressed when there is no detail.
  if (!detail || !(pressed instanceof HTMLButtonElement && target instanceof Node && pressed.contains(target))) return
  const overlay = pressed.closest<HTMLElement>(OVERLAY)
  if (overlay) focusOverlay(overlay)
  else pressed.blur()
}

/** Of two overlays of one layer, the later one in the page lies on top. */
function byLayer(a: HTMLElement, b: HTMLElement): number {
  return layerOf(a) - layerOf(b) || (a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1)
}

function layerOf(overlay: HTMLElement): number {
  return Number(overlay.style.getPropertyValue('--layer'))
}

function focused(): HTMLElement | null {
  return document.activeElement instanceof HTMLElement ? document.activeElement : null
}
