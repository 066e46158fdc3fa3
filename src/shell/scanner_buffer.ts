import { callGlobal } from '../globals.js'
import { pos } from '../store/state/pos.js'
import { isModalDialogOpen } from './dialogs/confirm_dialog.js'
import { closeModal, isShown, shownOverlays } from './dialogs/overlays.js'

/** Fingers are slower than this from one key to the next. */
const LONGEST_GAP_MS = 95
const FORGOTTEN_AFTER_MS = 250

export const SHORTEST_CODE = 3

export interface Scan {
  code: string
  /** From the last key but one to the last, as the scanner test reports it. */
  intervalMs: number
}

type TypedKey = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'>

/** Tells a scanner, which types like a keyboard, from the fingers of a cashier. */
export class ScannerBuffer {
  text = ''
  #lastKeyAt = 0

  /** Answers the scan that the key ends. */
  type({ key, ctrlKey, altKey, metaKey }: TypedKey, now: number): Scan | undefined {
    const gap = now - this.#lastKeyAt
    this.#lastKeyAt = now
    if (gap > FORGOTTEN_AFTER_MS) this.clear()
    if (key === 'Enter') return this.finish(Math.ceil(gap))
    // A scanner presses Shift for its capital letters, so other keys leave the text as it is.
    if (key.length === 1 && !ctrlKey && !altKey && !metaKey) this.text = gap > LONGEST_GAP_MS ? key : this.text + key
    return undefined
  }

  finish(intervalMs: number): Scan | undefined {
    const { text } = this
    this.clear()
    return text.length < SHORTEST_CODE ? undefined : { code: text, intervalMs }
  }

  clear(): void {
    this.text = ''
  }
}

/** The one place that decides what a code does, whoever typed or scanned it. */
export function enterCode(typed: string, intervalMs = 0): void {
  const code = typed.trim()
  if (!code) return
  if (shownOverlays().some(({ dataset }) => dataset.onScan === 'test'))
    callGlobal('handleScannerTestResult', code, intervalMs)
  else whenProductsAreIn(() => sellCode(code))
}

/** Just after the start the till knows only a part of its catalogue, and would call a good code unknown. */
export function whenProductsAreIn(use: () => void): void {
  if (pos.loaded.has('products')) use()
  else void pos.loaded.products.then(use)
}

function sellCode(code: string): void {
  // The next customer's first scan puts the last one's receipt away, unless another dialog has opened it.
  if (!isCoveredBesides('close')) for (const { id } of shownOverlays()) closeModal(id)
  if (isShown('tab-pos') && !isTillCovered()) callGlobal('processScannedBarcode', code)
}

/** Nothing is added to a cart that the cashier can't see; the camera sheet shows what it adds. */
export function isTillCovered(): boolean {
  return isCoveredBesides('sell')
}

function isCoveredBesides(onScan: 'sell' | 'close'): boolean {
  return isModalDialogOpen() || shownOverlays().some(({ dataset }) => dataset.onScan !== onScan)
}
