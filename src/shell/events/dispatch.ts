/*
 * Routes DOM events from a few bound roots to the actions named in `data-pos-…` attributes. A
 * listener finds the nearest element carrying its attribute, handleOnce runs the matching handler
 * and catches what it throws, and for most events runRow then looks the attribute's value up in a
 * table of rows. Events that were handled are remembered in one set shared by the listeners, so
 * another bound root skips them, while an unhandled event stays open to the next root.
 */
import { getProductThumbnailSvg } from '../thumbnails.js'
import { callGlobalHandler, type Row } from './args.js'
import { clickRows } from './click_rows.js'
import { changeRows, enterRows, inputRows, submitRows } from './field_rows.js'

declare global {
  interface Event {
    /** A click that a component has handled itself carries this mark, and the dispatch leaves it alone. */
    _velHandled?: boolean
  }
}

/**
 * Both sets hold their members weakly, so a removed root or a finished event needs no clean-up
 * here.
 */
const boundRoots = new WeakSet<EventTarget>()
const handledEvents = new WeakSet<Event>()

/**
 * Binds the delegated listeners on a root, once. Elements carry `data-pos-…` attributes instead of handlers;
 * an event that passes several bound roots is handled by the first.
 */
export function bindPosEventDelegation(root: EventTarget | null | undefined): boolean {
  if (!root || typeof root.addEventListener !== 'function') return false
  // onEvent returns a new function at each call, so addEventListener would not recognise a repeat
  // as the same listener. This check is what keeps a root to one set of them.
  if (boundRoots.has(root)) return true
  boundRoots.add(root)
  root.addEventListener('click', onClick)
  root.addEventListener('input', onEvent('data-pos-input', handlePosInput))
  root.addEventListener('change', onEvent('data-pos-change', handlePosChange))
  root.addEventListener('submit', onEvent('data-pos-submit', handlePosSubmit))
  root.addEventListener('keydown', onKeydown)
  // These two don't bubble.
  root.addEventListener('load', onEvent('data-pos-load', handlePosLoad), true)
  // Capturing runs from the outside in, so with nested bound roots the outer one handles load and
  // error, whereas the inner one comes first for the bubbling events.
  root.addEventListener('error', onEvent('data-pos-error', handlePosImageError), true)
  return true
}

function handlePosActionClick(element: HTMLElement, event: Event): boolean {
  return runRow(clickRows, element, 'data-pos-action', event)
}

function handlePosInput(element: HTMLElement, event: Event): boolean {
  return runRow(inputRows, element, 'data-pos-input', event)
}

function handlePosChange(element: HTMLElement, event: Event): boolean {
  return runRow(changeRows, element, 'data-pos-change', event)
}

function handlePosSubmit(element: HTMLElement, event: Event): boolean {
  return runRow(submitRows, element, 'data-pos-submit', event)
}

function handlePosKeydown(element: HTMLElement, event: Event): boolean {
  if (element.getAttribute('data-pos-keydown') === 'lpb-product-search') {
    callGlobalHandler('handleLpbProductSearchKeyDown', event)
    return true
  }
  // Any other key returns false, which leaves the event unmarked and its default action untouched.
  return event instanceof KeyboardEvent && event.key === 'Enter' && runRow(enterRows, element, 'data-pos-enter', event)
}

function handlePosLoad(element: HTMLElement): boolean {
  if (element.getAttribute('data-pos-load') !== 'hide-target') return false
  // A target that isn't found is skipped, and the event still counts as handled.
  document.getElementById(element.getAttribute('data-target-id') ?? '')?.classList.add('hidden')
  return true
}

/** A picture that can't be loaded becomes its category's drawn thumbnail, once. */
function handlePosImageError(element: HTMLElement): boolean {
  if (element.getAttribute('data-pos-error') !== 'fallback-thumb') return false
  if (element.getAttribute('data-fallback-applied') === '1') return true
  // Set before the new source, so that if the drawing fails to load as well, its error event stops
  // at the check above instead of replacing the source again without end.
  element.setAttribute('data-fallback-applied', '1')
  element.setAttribute('src', getProductThumbnailSvg(element.dataset.category, element.dataset.name))
  return true
}

function findClosestWithAttribute(node: EventTarget | null, attribute: string): HTMLElement | null {
  return node instanceof Element ? node.closest<HTMLElement>(`[${attribute}]`) : null
}

function onClick(event: Event): void {
  if (event._velHandled || handledEvents.has(event)) return
  const element = findClosestWithAttribute(event.target, 'data-pos-action')
  // The action comes first. An unknown action returns false and falls through to the backdrop
  // check, but a row that throws counts as having acted, so its click can't close a dialog as
  // well.
  const hasActed = element !== null && handleOnce(event, () => handlePosActionClick(element, event))
  if (hasActed || handleOnce(event, () => closeByBackdrop(event))) event._velHandled = true
}

/** Only a click on the backdrop itself counts, not one inside its dialog. */
function closeByBackdrop({ target }: Event): boolean {
  // An empty attribute is falsy: nothing is closed and the click stays unhandled.
  const id = target instanceof Element && target.getAttribute('data-pos-backdrop-close')
  if (id) callGlobalHandler('closeModal', id)
  return Boolean(id)
}

function onKeydown(event: Event): void {
  if (handledEvents.has(event)) return
  // An enclosing `data-pos-keydown` wins over `data-pos-enter`, even when the latter sits on a
  // nearer element.
  const element =
    findClosestWithAttribute(event.target, 'data-pos-keydown') ??
    findClosestWithAttribute(event.target, 'data-pos-enter')
  if (element) handleOnce(event, () => handlePosKeydown(element, event))
}

function onEvent(attribute: string, handle: (element: HTMLElement, event: Event) => boolean) {
  return (event: Event) => {
    if (handledEvents.has(event)) return
    const element = findClosestWithAttribute(event.target, attribute)
    if (element) handleOnce(event, () => handle(element, event))
  }
}

/** A handler that fails has still had its turn: an enclosing root must not run the action again. */
function handleOnce(event: Event, handle: () => boolean): boolean {
  // Starts as true so that a throw, which skips the assignment below, leaves the event marked.
  // Only synchronous throws are caught here.
  let handled = true
  try {
    handled = handle()
  } catch (error) {
    console.error('[PosEvents]', error)
  }
  if (handled) handledEvents.add(event)
  return handled
}

function runRow(rows: Readonly<Record<string, Row>>, element: HTMLElement, attribute: string, event: Event): boolean {
  const action = element.getAttribute(attribute)
  // The own-property check keeps a value such as "toString" from finding a method inherited from
  // Object.prototype.
  if (!action || !Object.hasOwn(rows, action)) return false
  rows[action]?.(element, event)
  // The row's own result is ignored: once a row exists the event is handled, even if the row
  // decided to do nothing.
  return true
}
