import { focusOverlay, topmostOverlay } from './overlay_stack.js'

const DOUBLE_PRESS_MS = 1000
/** What is typed or pressed next is no second half any more. */
const WATCHED = ['keydown', 'input', 'mousedown', 'click'] as const

/**
 * For a dialog that a press has just closed, and whose work goes on beneath it: neither the second half of a double
 * press nor a later Enter may press the button that had opened it.
 */
export function keepPressToItself(): void {
  const beneath = document.activeElement
  if (beneath instanceof HTMLButtonElement) {
    beneath.blur()
    const dialog = topmostOverlay()
    if (dialog) focusOverlay(dialog)
  }

  const endsAt = performance.now() + DOUBLE_PRESS_MS
  const drop = (event: Event) => {
    if (event.timeStamp < endsAt && isSecondHalf(event)) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else for (const type of WATCHED) window.removeEventListener(type, drop, true)
  }
  for (const type of WATCHED) window.addEventListener(type, drop, true)
}

function isSecondHalf(event: Event): boolean {
  return event instanceof KeyboardEvent ? event.key === 'Enter' : event instanceof MouseEvent && event.detail > 1
}
