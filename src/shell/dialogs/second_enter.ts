import { focusOverlay, topmostOverlay } from './overlay_stack.js'

const DOUBLE_PRESS_MS = 1000
/** What is typed or pressed next shows that the first press is over. */
const WATCHED = ['keydown', 'input', 'mousedown', 'click'] as const

/**
 * For a dialog that an Enter or a click has just closed, and whose work goes on beneath it: neither the second Enter of a
 * quick hand nor a later one may press the button that had opened the dialog.
 */
export function keepEnterToItself(): void {
  const beneath = document.activeElement
  if (beneath instanceof HTMLButtonElement) {
    beneath.blur()
    const dialog = topmostOverlay()
    if (dialog) focusOverlay(dialog)
  }

  const endsAt = performance.now() + DOUBLE_PRESS_MS
  const drop = (event: Event) => {
    if (event instanceof KeyboardEvent && event.key === 'Enter' && event.timeStamp < endsAt) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else for (const type of WATCHED) window.removeEventListener(type, drop, true)
  }
  for (const type of WATCHED) window.addEventListener(type, drop, true)
}
