import { pos } from '../../store/state/pos.js'
import { topmostOverlay } from '../dialogs/overlays.js'
import { optional } from '../page_elements.js'
import { holdScreenKeyboard } from '../screen_keyboard.js'
import { enterCode, isTillCovered, putReceiptAway, whenProductsAreIn } from './enter_code.js'
import { beginsLongerCode, isProductCode, type Place, SHORTEST_CODE, scannedCode } from './scanned_code.js'
import { LONGEST_PAUSE_MS, TypedRun } from './typed_run.js'
import { writeAsTyped } from './write_search.js'

const TILL_SEARCH = 'pos-barcode-search'
const MENU_SEARCH = 'vel-drawer-search-input'
const TEST_FIELD = 'scanner-test-input'

/** A scanner that sends no Enter has finished when it stays quiet for so long. */
const QUIET_MS = 130
const QUIET_FIELD_MS = 180
type TextField = HTMLInputElement | HTMLTextAreaElement
/** A list takes the letters of a code for the beginning of an option. */
type Field = TextField | HTMLSelectElement

/** An Enter that comes later is no scanner's. */
const LATEST_ENTER_MS = 1000
/** Some scanners send two. */
const SECOND_ENTER_MS = 50

/** What the scanner test reports for a code that ended in silence. */
const ASSUMED_INTERVAL_MS = 30
const SHORTEST_TAKEN_AT_ONCE = 4
/** A field that takes fewer characters is for a PIN. */
const SHORTEST_BARCODE = 10

const MOBILE_NUMBER = /^(0|62)8/

/** A scanner presses them for its capital letters. */
const SHIFTS = ['Shift', 'CapsLock', 'AltGraph']

/**
 * Scanners type like a keyboard, into whatever has the focus. This tells them from fingers, gives the field back what it
 * held, and hands the code to the surface on top.
 */
export class ScanRoad {
  readonly #run = new TypedRun()
  #field: Field | undefined
  #quietTimer: ReturnType<typeof setTimeout> | undefined
  #sendsEnter = false
  /** Until then, an Enter belongs to the code that was taken last. */
  #enterDueUntil = 0

  /** Hears of each key before the fields and buttons do. */
  readonly readKey = (event: KeyboardEvent): void => {
    const { key, ctrlKey, altKey, metaKey } = event
    if (key !== 'Enter' && !SHIFTS.includes(key)) this.#enterDueUntil = 0
    if (ctrlKey || altKey || metaKey) this.#run.clear()
    else if (key === 'Enter') this.#readEnter(event)
    else if (key.length === 1) this.#readCharacter(event)
    else if (!SHIFTS.includes(key)) this.#run.clear()
  }

  /** What arrives without keys, as from the scanner of an Android device or the clipboard. */
  listenToSearch(): void {
    const field = optional(TILL_SEARCH)
    if (!(field instanceof HTMLInputElement)) return
    field.addEventListener('input', () => {
      if (this.#run.text !== '' || !entersByItself()) return
      if (field.value.trim().length >= SHORTEST_TAKEN_AT_ONCE) takeTypedCode(field)
      this.#whenQuiet(QUIET_FIELD_MS, () => whenProductsAreIn(() => takeTypedCode(field)))
    })
  }

  listenToTest(): void {
    const field = optional(TEST_FIELD)
    if (!(field instanceof HTMLInputElement)) return
    field.addEventListener('input', () => {
      if (!entersByItself()) return
      this.#whenQuiet(QUIET_FIELD_MS, () => {
        if (field.value.trim().length >= SHORTEST_CODE) takeFrom(field, ASSUMED_INTERVAL_MS)
      })
    })
  }

  #readCharacter(event: KeyboardEvent): void {
    const { key, timeStamp } = event
    typeIntoTillSearch(event)
    const focused = document.activeElement
    this.#field = isTextField(focused) || focused instanceof HTMLSelectElement ? focused : undefined
    this.#run.add(key, timeStamp, this.#field)
    if (this.#field?.id === TEST_FIELD || !entersByItself()) return
    this.#whenQuiet(QUIET_MS, () => {
      if (this.#takeScan(isWholeCode) || takeTypedCode(this.#field)) return
      // It may be a pause within the code. Without an Enter, programs type whole texts so quickly.
      const mayEnd = (code: string) =>
        (placeOf(this.#field) !== 'text' || isProductCode(code, pos.products)) &&
        (this.#run.hasScannerPace(code) || !beginsLongerCode(code, pos.products))
      this.#whenQuiet(LONGEST_PAUSE_MS - QUIET_MS, () => this.#takeScan(mayEnd))
    })
  }

  #readEnter(event: KeyboardEvent): void {
    const { timeStamp } = event
    const isFieldOfTest = event.target instanceof HTMLInputElement && event.target.id === TEST_FIELD
    // The Enter of a scanner must neither press the button that has the focus nor pay.
    const isLeftOver = timeStamp < this.#enterDueUntil
    const afterMs = timeStamp - this.#run.lastKeyAt
    const endsScan = () => afterMs < LATEST_ENTER_MS && this.#takeScan(() => true, Math.ceil(afterMs))
    if (!isFieldOfTest && !isLeftOver && !endsScan()) {
      this.#leaveCode()
      this.#run.clear()
      return
    }
    this.#sendsEnter ||= afterMs < QUIET_MS
    this.#enterDueUntil = timeStamp + SECOND_ENTER_MS
    event.preventDefault()
    event.stopImmediatePropagation()
    if (isFieldOfTest) this.#takeTest(event.target, timeStamp)
  }

  #takeTest(field: EventTarget | null, now: number): void {
    const isScan = this.#run.text !== '' && this.#run.hasScannerPace(this.#run.text)
    const intervalMs = isScan ? Math.ceil(now - this.#run.lastKeyAt) : 0
    this.#run.clear()
    clearTimeout(this.#quietTimer)
    if (field instanceof HTMLInputElement) takeFrom(field, intervalMs)
  }

  #takeScan(isFinished: (code: string) => boolean, intervalMs = ASSUMED_INTERVAL_MS): boolean {
    const [run, field] = [this.#run, this.#field]
    const scanned = scannedCode(run, placeOf(field), pos.products)
    // However long the scanner has paused, the till's search holds the whole code.
    const code = scanned && field?.id === TILL_SEARCH && isWholeCode(field.value) ? field.value : scanned
    if (!code || !isFinished(code)) return false
    const before = run.valueBefore(code)
    run.clear()
    clearTimeout(this.#quietTimer)
    this.#enterDueUntil = run.lastKeyAt + (this.#sendsEnter ? LATEST_ENTER_MS : LONGEST_PAUSE_MS)
    if (field && 'takesCode' in field.dataset) {
      writeAsTyped(field, code)
      return true
    }
    if (field) putBack(field, before)
    enterCode(code, intervalMs)
    return true
  }

  /** The number of the next member's card takes the place of the last one, and its Enter searches. */
  #leaveCode(): void {
    const field = this.#field
    const code = placeOf(field) === 'codes' ? scannedCode(this.#run, 'text', pos.products) : undefined
    if (field && code && field.value !== code) writeAsTyped(field, code)
  }

  #whenQuiet(delayMs: number, take: () => void): void {
    clearTimeout(this.#quietTimer)
    this.#quietTimer = setTimeout(take, delayMs)
  }
}

/** On the till, what is typed next is a search or a scan, whatever was pressed last; so it is in the menu. */
function typeIntoTillSearch({ target, key }: KeyboardEvent): void {
  if (key === ' ' || isTextField(target)) return
  putReceiptAway()
  if (topmostOverlay() || isTillCovered()) return
  const search = isMenuOpen() ? optional(MENU_SEARCH) : optional(TILL_SEARCH)
  if (!search?.checkVisibility()) return
  holdScreenKeyboard(search)
  search.focus()
}

function isMenuOpen(): boolean {
  return optional('vel-drawer')?.classList.contains('translate-x-full') === false
}

function placeOf(field: Field | undefined): Place {
  if (!isTextField(field)) return 'nothing'
  const { dataset, type, maxLength, value } = field
  if ('takesCode' in dataset) return 'barcode'
  if ([TILL_SEARCH, MENU_SEARCH].includes(field.id)) return 'scans'
  if (field.closest('.search')) return topmostOverlay()?.dataset.onScan === 'pick' ? 'scans' : 'codes'
  // A member's card may bear the phone number.
  if ('keepsCode' in dataset || (type === 'tel' && MOBILE_NUMBER.test(value))) return 'codes'
  if (type === 'password' || (maxLength > 0 && maxLength < SHORTEST_BARCODE)) return 'pin'
  if ('money' in dataset || 'thousands' in dataset) return 'amounts'
  const hasBarcodeField = field.closest('.overlay')?.querySelector('[data-takes-code]')?.checkVisibility()
  return type === 'number' || hasBarcodeField ? 'pieces' : 'text'
}

function takeTypedCode(field: Field | undefined): boolean {
  if (field?.id !== TILL_SEARCH || !isWholeCode(field.value)) return false
  takeFrom(field)
  return true
}

/** Without an Enter, what has been typed may be only the beginning of a longer code. */
function isWholeCode(text: string): boolean {
  return isProductCode(text, pos.products) && !beginsLongerCode(text, pos.products)
}

function takeFrom(field: Field, intervalMs?: number): void {
  const code = field.value
  // The results that the search has shown for the code go with it.
  writeAsTyped(field, '')
  enterCode(code, intervalMs)
}

function putBack(field: Field, value: string): void {
  const isList = field instanceof HTMLSelectElement
  if (isList && field.value === value) return
  writeAsTyped(field, field.id === TILL_SEARCH ? '' : value)
  // The browser no longer reports what was typed before the scan.
  if (isList || field.value !== field.defaultValue) field.dispatchEvent(new Event('change', { bubbles: true }))
  // What is typed next on the till is a search again.
  if (!topmostOverlay()) field.blur()
}

function entersByItself(): boolean {
  return pos.settings.scannerAutoEnter !== false
}

function isTextField(target: EventTarget | null | undefined): target is TextField {
  return target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
}
