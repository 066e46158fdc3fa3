import { isModalDialogOpen } from '../shell/confirm_dialog.js'
import { topmostOverlay } from '../shell/overlays.js'
import { ScannerBuffer } from '../shell/scanner_buffer.js'

/** Quick fingers manage a quantity or a price at a scanner's pace, but not one as long as this. */
const SHORTEST_SCAN = 6

/**
 * Catches the scans that miss a dialog's search. The next article is often scanned while a quantity still has the
 * focus: the field gets back what it held, or a barcode would be booked as so many pieces.
 */
export function catchScans(dialogId: string, take: (code: string) => void): void {
  const buffer = new ScannerBuffer()
  let began: { target: EventTarget | null; value: string } | undefined

  const readKey = (event: KeyboardEvent) => {
    if (topmostOverlay()?.id !== dialogId || isModalDialogOpen()) return
    const { target, key } = event
    const field = target instanceof HTMLInputElement ? target : undefined
    const scan = buffer.type(event, event.timeStamp)
    if (key.length === 1 && buffer.text.length === 1) began = { target, value: field?.value ?? '' }
    if (!scan || scan.code.length < SHORTEST_SCAN || (field && field.type !== 'number')) return
    event.preventDefault()
    event.stopPropagation()
    // A search that has taken the code by itself has moved the focus, and only the Enter was left.
    if (began?.target !== target) return
    if (field) {
      field.value = began.value
      field.dispatchEvent(new Event('input', { bubbles: true }))
      // The browser no longer reports what was typed before the scan.
      if (field.value !== field.defaultValue) field.dispatchEvent(new Event('change', { bubbles: true }))
    }
    take(scan.code)
  }
  document.addEventListener('keydown', readKey, true)
}
