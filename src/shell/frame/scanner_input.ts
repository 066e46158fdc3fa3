import type { ProductRecord } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { optional } from '../page_elements.js'
import { enterCode, ScannerBuffer, SHORTEST_CODE, whenProductsAreIn } from '../scanner_buffer.js'

const SCANNER_FIELDS = ['pos-barcode-search', 'scanner-test-input']

/** A scanner that sends no Enter has finished when it stays quiet for so long. */
const QUIET_MS = 130
const QUIET_FIELD_MS = 180
/** What the scanner test reports for a code that ended in silence. */
const ASSUMED_INTERVAL_MS = 30
const SHORTEST_TAKEN_AT_ONCE = 4

/**
 * Codes are typed into one of the two scanner fields, or without any field having the focus. A field is emptied when
 * its code is taken, so that no other listener finds it there again: one scan counts once.
 */
export class ScannerInput {
  readonly #buffer = new ScannerBuffer()
  #quietTimer: ReturnType<typeof setTimeout> | undefined

  readKey(event: KeyboardEvent): void {
    const field = isScannerField(event.target) ? event.target : undefined
    if (!field && isEditable(event.target)) {
      this.#buffer.clear()
      return
    }
    // The event's own time: a busy page hears of quick keys late.
    const scan = this.#buffer.type(event, event.timeStamp)
    if (event.key !== 'Enter') {
      if (!field) this.#whenQuiet(QUIET_MS, () => this.#finishScan())
      return
    }
    // The Enter of a scanner must not press the button that has the focus.
    if (field || scan) event.preventDefault()
    if (field) takeCode(field, scan?.intervalMs)
    else if (scan) enterCode(scan.code, scan.intervalMs)
  }

  listenToSearch(): void {
    const field = optional('pos-barcode-search')
    if (isScannerField(field)) field.addEventListener('input', () => this.#readSearch(field))
  }

  listenToTest(): void {
    const field = optional('scanner-test-input')
    if (!isScannerField(field)) return
    field.addEventListener('input', () => {
      this.#whenQuiet(QUIET_FIELD_MS, () => {
        if (field.value.trim().length >= SHORTEST_CODE) takeCode(field, ASSUMED_INTERVAL_MS)
      })
    })
  }

  #readSearch(field: HTMLInputElement): void {
    const { text } = this.#buffer
    const isScan = text.length >= SHORTEST_CODE && field.value.endsWith(text)
    // Scanned behind a search that was left in the field, a code takes its place.
    if (isScan && isProductCode(text) && !isProductCode(field.value)) field.value = text

    const takeKnownCode = () => {
      // A scanner that falls quiet has finished; fingers may be on their way to a longer code.
      if (isProductCode(field.value) && (isScan || !beginsLongerCode(field.value))) takeCode(field)
    }
    this.#whenQuiet(QUIET_FIELD_MS, () => whenProductsAreIn(takeKnownCode))
    if (!isScan && field.value.trim().length >= SHORTEST_TAKEN_AT_ONCE && entersByItself()) takeKnownCode()
  }

  #finishScan(): void {
    const scan = this.#buffer.finish(ASSUMED_INTERVAL_MS)
    if (scan) enterCode(scan.code, scan.intervalMs)
  }

  #whenQuiet(delayMs: number, take: () => void): void {
    clearTimeout(this.#quietTimer)
    if (entersByItself()) this.#quietTimer = setTimeout(take, delayMs)
  }
}

function takeCode(field: HTMLInputElement, intervalMs?: number): void {
  const code = field.value
  field.value = ''
  // The results that the search has shown for the code go with it.
  if (code) field.dispatchEvent(new Event('input'))
  enterCode(code, intervalMs)
}

function entersByItself(): boolean {
  return pos.settings.scannerAutoEnter !== false
}

/** Tells a product's code from a name typed into the search. */
function isProductCode(text: string): boolean {
  const code = text.trim()
  if (code.length < SHORTEST_CODE) return false
  const id = code.toLowerCase()
  return pos.products.some((product) => barcodesOf(product).includes(code) || product.id.toLowerCase() === id)
}

function beginsLongerCode(text: string): boolean {
  const code = text.trim().toLowerCase()
  const goesOn = (other = '') => other.length > code.length && other.toLowerCase().startsWith(code)
  return pos.products.some((product) => product.isActive && [...barcodesOf(product), product.id].some(goesOn))
}

function barcodesOf({ barcode, wholesaleBarcode, barcodeDus }: ProductRecord): (string | undefined)[] {
  return [barcode, wholesaleBarcode, barcodeDus]
}

function isScannerField(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && SCANNER_FIELDS.includes(target.id)
}

function isEditable(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && (target.matches('input, textarea') || target.isContentEditable)
}
