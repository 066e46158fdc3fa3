import { pos } from '../../store/state/pos.js'
import { topmostOverlay } from '../dialogs/overlays.js'
import { refuseAloud } from '../notices/refuse_aloud.js'
import { focusField, optional } from '../page_elements.js'
import { holdScreenKeyboard } from '../screen_keyboard.js'
import { enterCode, isTillCovered, putReceiptAway, whenProductsAreIn } from './enter_code.js'
import { KeyRun, LONGEST_PAUSE_MS, type Scan, SHORTEST_CODE } from './key_run.js'
import { isCode, isProductCode, isWholeCode } from './known_codes.js'
import { takeLongFigure } from './long_figures.js'
import { writeAsTyped } from './write_search.js'

const TILL_SEARCH = 'pos-barcode-search'
const MENU_SEARCH = 'vel-drawer-search-input'
const TEST_FIELD = 'scanner-test-input'

/** A scanner that sends no Enter has finished a product's code when it stays quiet for so long. */
const QUIET_MS = 130
const QUIET_FIELD_MS = 180
/** A timer that is later than this has waited for a busy page, as the next keys may. */
const BUSY_MS = 50

/** Without an Enter, a shorter text that no product has is left alone. */
const SHORTEST_UNKNOWN = 6
/** Of what fingers type, only so many digits are sold without an Enter. */
const SOLD_AS_TYPED = /^\d{8,}$/

/** The Enter of a slow scanner comes so late. */
const LATE_ENTER_MS = 1000
/** Some scanners send two. */
const SECOND_ENTER_MS = 50

/** What the scanner test reports for a code that ended in silence. */
const ASSUMED_INTERVAL_MS = 30

/** A scanner presses them for its capital letters. */
const SHIFTS = ['Shift', 'CapsLock', 'AltGraph']
const TEXT_FIELD = 'textarea, input:not([type="checkbox"], [type="radio"], [type="file"])'

type TextField = HTMLInputElement | HTMLTextAreaElement
/** A list takes the letters of a code for the beginning of an option. */
type Field = TextField | HTMLSelectElement

/**
 * Scanners type like a keyboard, into whatever has the focus. What a machine has typed is taken out of the field again
 * and handed to the surface on top; what fingers type stays as it is.
 */
export class ScanRoad {
  readonly #run = new KeyRun()
  #field: Field | undefined
  #quietTimer: ReturnType<typeof setTimeout> | undefined
  /** From its third key on, what a machine types doesn't even reach the field: no list is searched for half a code. */
  #held = ''
  /** Until then, an Enter belongs to the code that was taken last: it neither pays nor adds. */
  #enterDueUntil = 0

  /** Hears of each key before the fields and buttons do. */
  readonly readKey = (event: KeyboardEvent): void => {
    const { key, timeStamp, ctrlKey, altKey, metaKey, repeat } = event
    if (SHIFTS.includes(key)) return
    const silenceMs = timeStamp - this.#run.lastKeyAt
    const isCommand = ctrlKey || altKey || metaKey
    const isEnd = (key === 'Enter' || key === 'Tab') && !isCommand
    // A key that is held down is a finger's.
    const isCharacter = key.length === 1 && !isCommand && !repeat
    // On a busy page, the timer that ends a code comes later than the next key. What is no part of a code ends it too.
    if (!isEnd || silenceMs >= LONGEST_PAUSE_MS) this.#endBySilence(isCharacter ? silenceMs : LONGEST_PAUSE_MS)
    if (isEnd) return this.#readEnd(event, silenceMs)
    this.#enterDueUntil = 0
    if (isCharacter) this.#readCharacter(event)
    else if (key === 'Enter' && takeLongFigure(event.target)) drop(event)
  }

  listenToSearch(): void {
    const search = optional(TILL_SEARCH)
    if (!(search instanceof HTMLInputElement)) return
    search.addEventListener('input', (event) => {
      // A phone's keyboard puts what it is still composing back into an emptied field.
      if (!(event instanceof InputEvent && event.isComposing)) this.#sellTyped(search)
    })
    search.addEventListener('compositionend', () => this.#sellTyped(search))
  }

  /** For what arrives without keys, as from the scanner of an Android device. */
  listenToTest(): void {
    const test = optional(TEST_FIELD)
    if (!(test instanceof HTMLInputElement)) return
    test.addEventListener('input', () => {
      if (!this.#run.isEmpty || !entersByItself()) return
      this.#whenQuiet(QUIET_FIELD_MS, () => {
        if (test.value.trim().length >= SHORTEST_CODE) takeWhole(test, ASSUMED_INTERVAL_MS)
      })
    })
  }

  #readCharacter(event: KeyboardEvent): void {
    typeIntoTillSearch(event)
    const focused = document.activeElement
    this.#field = isTextField(focused) || focused instanceof HTMLSelectElement ? focused : undefined
    this.#run.add(event, this.#field)
    if (this.#run.isMachine) {
      event.preventDefault()
      this.#held += event.key
    } else this.#release()
    this.#whenQuiet(QUIET_MS, () => {
      this.#endBySilence(QUIET_MS)
      if (!this.#run.isEmpty) this.#whenQuiet(LONGEST_PAUSE_MS - QUIET_MS, () => this.#endBySilence(LONGEST_PAUSE_MS))
    })
  }

  #endRun(): void {
    this.#run.clear()
    this.#release()
  }

  /** What was no scan after all goes where it was typed. */
  #release(): void {
    const held = this.#held
    this.#held = ''
    if (held && document.activeElement === (this.#field ?? document.body))
      document.execCommand('insertText', false, held)
  }

  /** Behind a shorter silence, the code may go on. */
  #endBySilence(silenceMs: number): void {
    if (silenceMs < QUIET_MS) return
    const isOver = silenceMs >= LONGEST_PAUSE_MS
    const isFinished = (code: string) =>
      isOver ? code.length >= SHORTEST_UNKNOWN || isProductCode(code, pos.products) : isWholeCode(code, pos.products)
    if (entersByItself() && this.#takeScan(isFinished)) this.#enterDueUntil = this.#run.lastKeyAt + LATE_ENTER_MS
    else if (isOver) this.#endRun()
  }

  #readEnd(event: KeyboardEvent, silenceMs: number): void {
    const { key, target, timeStamp } = event
    const isLeftOver = key === 'Enter' && timeStamp < this.#enterDueUntil
    const endsScan = silenceMs < LONGEST_PAUSE_MS && this.#takeScan(() => true, Math.ceil(silenceMs))
    clearTimeout(this.#quietTimer)
    this.#endRun()
    if (isLeftOver || endsScan) {
      drop(event)
      this.#enterDueUntil = Math.max(this.#enterDueUntil, timeStamp + SECOND_ENTER_MS)
    } else if (key === 'Enter' && takeLongFigure(target)) drop(event)
    else if (key === 'Enter' && holdsTypedCode(target)) {
      drop(event)
      takeWhole(target)
    } else if (key === 'Enter' && isSearch(target) && isProductCode(target.value, pos.products)) {
      // What comes next takes the place of a code, and doesn't join it.
      target.select()
    }
  }

  /** Whether what a machine has typed was taken to where it belongs, so that its Enter has nothing left to do. */
  #takeScan(isFinished: (code: string) => boolean, intervalMs = ASSUMED_INTERVAL_MS): boolean {
    const [field, scan] = [this.#field, this.#run.scan((code) => isProductCode(code, pos.products))]
    if (!scan || !isFinished(scan.code)) return false
    const { code } = scan
    this.#run.clear()
    this.#held = ''
    clearTimeout(this.#quietTimer)

    const place = field?.dataset.code
    if (field && (place === 'barcode' || (place === 'number' && !isProductCode(code, pos.products)))) {
      if (field.value !== code) writeAsTyped(field, code)
      // The number of a member or a receipt is looked up by its Enter.
      return place === 'barcode'
    }
    if (field) putBack(field, scan)
    if (field?.matches('[type="password"]')) refuseAloud('Barcode tidak diproses')
    else enterCode(code, intervalMs)
    return true
  }

  #sellTyped(search: HTMLInputElement): void {
    const code = search.value.trim()
    if (!SOLD_AS_TYPED.test(code) || !entersByItself() || this.#run.isMachine) return
    whenProductsAreIn(() => {
      if (search.value.trim() !== code || !isWholeCode(code, pos.products)) return
      this.#enterDueUntil = this.#run.lastKeyAt + LATE_ENTER_MS
      this.#run.clear()
      takeWhole(search)
    })
  }

  #whenQuiet(delayMs: number, use: () => void): void {
    clearTimeout(this.#quietTimer)
    const due = performance.now() + delayMs
    this.#quietTimer = setTimeout(() => {
      if (performance.now() > due + BUSY_MS) this.#whenQuiet(delayMs, use)
      else use()
    }, delayMs)
  }
}

/** On the till, what is typed next is a search or a scan, whatever was pressed last; so it is in the menu. */
function typeIntoTillSearch({ key }: KeyboardEvent): void {
  // The focus may have left the key's target with the scan before it.
  if (key === ' ' || isTextField(document.activeElement)) return
  putReceiptAway()
  if (topmostOverlay() || isTillCovered()) return
  const search = isMenuOpen() ? optional(MENU_SEARCH) : optional(TILL_SEARCH)
  if (!search?.checkVisibility()) return
  holdScreenKeyboard(search)
  // A new search, and no lengthening of the last one.
  focusField(search)
}

function isMenuOpen(): boolean {
  return optional('vel-drawer')?.classList.contains('translate-x-full') === false
}

function takeWhole(field: HTMLInputElement, intervalMs?: number): void {
  const code = field.value
  // The results that the search has shown for the code go with it.
  writeAsTyped(field, '')
  enterCode(code, intervalMs)
}

function putBack(field: Field, { valueBefore, gaveWay }: Scan): void {
  const isList = field instanceof HTMLSelectElement
  if (isList && field.value === valueBefore) return
  writeAsTyped(field, field.id === TILL_SEARCH ? '' : valueBefore)
  if (gaveWay && !isList) field.select()
  // The browser no longer reports what was typed before the scan.
  if (isList || field.value !== field.defaultValue) field.dispatchEvent(new Event('change', { bubbles: true }))
  // What is typed next on the till is a search again.
  if (!topmostOverlay() && field.id !== TILL_SEARCH) field.blur()
}

function drop(event: Event): void {
  event.preventDefault()
  event.stopImmediatePropagation()
}

function entersByItself(): boolean {
  return pos.settings.scannerAutoEnter !== false
}

/** The scanner test asks for anything, and the menu lies over the till, where a typed code sells. */
function holdsTypedCode(target: EventTarget | null): target is HTMLInputElement {
  if (!(target instanceof HTMLInputElement)) return false
  return target.id === TEST_FIELD || (target.id === MENU_SEARCH && isCode(target.value.trim(), pos.products))
}

function isSearch(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && target.closest('.search') !== null
}

function isTextField(target: EventTarget | null): target is TextField {
  return target instanceof HTMLElement && target.matches(TEXT_FIELD)
}
