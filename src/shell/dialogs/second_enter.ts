import { focusOverlay, topmostOverlay } from './overlay_stack.js'

const DOUBLE_PRESS_MS = 1000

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
  const drop = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.timeStamp >= endsAt) {
      // What is typed next is no second half any more.
      window.removeEventListener('keydown', drop, true)
      return
    }
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  window.addEventListener('keydown', drop, true)
}
