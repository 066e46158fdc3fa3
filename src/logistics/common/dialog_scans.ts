import { findProduct } from '../../domain/index.js'
import { isModalDialogOpen } from '../../shell/dialogs/confirm_dialog.js'
import { topmostOverlay } from '../../shell/dialogs/overlays.js'
import { ScannerBuffer } from '../../shell/scanner_buffer.js'
import { pos } from '../../store/state/pos.js'

/** Quick fingers manage a quantity or a price at a scanner's pace, but not one as long as this. */
const SHORTEST_SCAN = 6

/**
 * Catches the scans that miss a dialog's search. The next article is often scanned while a quantity or the supplier
 * still has the focus: the field gets back what it held, or a barcode would be booked as so many pieces.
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
    if (!scan || !isArticle(scan.code, field)) return
    if (field?.closest('.product-search')) {
      // The search still shows the last pick, and the code has landed in the middle of it.
      if (field.value !== scan.code) enterInto(field, scan.code)
      if (field === document.activeElement) return
    }
    event.preventDefault()
    event.stopPropagation()
    // A search that has taken the code by itself has moved the focus, and only the Enter was left.
    if (began?.target !== target || target !== document.activeElement) return
    if (field) restore(field, began.value)
    take(scan.code)
  }
  document.addEventListener('keydown', readKey, true)
}

/** A text field may be meant to get a code, such as the one on the supplier's invoice. */
function isArticle(code: string, field: HTMLInputElement | undefined): boolean {
  if (code.length < SHORTEST_SCAN) return false
  return !field || field.type === 'number' || findProduct(pos.products, undefined, code) !== undefined
}

function enterInto(field: HTMLInputElement, value: string): void {
  field.value = value
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

function restore(field: HTMLInputElement, value: string): void {
  enterInto(field, value)
  // The browser no longer reports what was typed before the scan.
  if (field.value !== field.defaultValue) field.dispatchEvent(new Event('change', { bubbles: true }))
}
