import { digitsOf, groupThousands } from '../domain/index.js'
import { keypadOf } from './screen_keyboard.js'

/** Longer amounts would lose their last digits as a number. */
const MOST_DIGITS = 15
const CENTS = /,\d{1,2}\s*$/
const GROUPED_AMOUNT = /^\s*(?:Rp\.?\s*)?([1-9]\d{0,2}(?:\.\d{3})+)(?:,(\d{1,2}))?\s*$/i
const WITH_COMMA = /^\s*\d*,\d*\s*$/
const ENDS_IN_THOUSANDS = /^[1-9]\d*\.\d{3}$/

/** The fields whose dot is known to be a decimal point, however many digits come to stand behind it. */
const holdsFraction = new WeakSet<HTMLInputElement>()
/** What the last key has left in a field; any other value was written by the page. */
const typedValues = new WeakMap<HTMLInputElement, string>()

/** From now on a `moneyField` gains its dots and a price or a count loses them, before its own handler reads it. */
export function groupMoneyAsTyped(): void {
  document.addEventListener('input', regroupTarget, true)
  document.addEventListener('beforeinput', takeGroupedAmount, true)
  document.addEventListener('beforeinput', takeDecimalComma, true)
  document.addEventListener('input', dropThousandsDot, true)
}

/** Keeps a field's digits, in groups of three, and the caret beside the digit it stood by. No digits leave it empty. */
export function regroupDigits(field: HTMLInputElement): void {
  const digitsBehindCaret = digitsOf(field.value.slice(field.selectionStart ?? field.value.length)).length
  const digits = digitsOf(field.value).slice(0, MOST_DIGITS)
  // Zeros that lead while the first digit is being replaced must stay: 50.000 is on its way to 60.000.
  const isHeadless = digitsBehindCaret > 0 && digitsBehindCaret === digits.length
  const grouped = isHeadless ? digits.replace(/\B(?=(\d{3})+$)/g, '.') : digits && groupThousands(Number(digits))
  if (grouped === field.value) return
  field.value = grouped
  const caret = grouped.search(new RegExp(`(\\.?\\d){0,${digitsBehindCaret}}$`))
  field.setSelectionRange(caret, caret)
}

function regroupTarget(event: Event): void {
  const field = event.target
  if (!(field instanceof HTMLInputElement && 'money' in field.dataset)) return
  // A pasted "12.500,00" is not a hundred times as much.
  if (event instanceof InputEvent && event.inputType === 'insertFromPaste') field.value = field.value.replace(CENTS, '')
  regroupDigits(field)
}

/** A number field would keep only the first dot of a pasted "1.250.000". */
function takeGroupedAmount(event: InputEvent): void {
  const field = priceOrCountOf(event)
  if (!field) return
  noteKindOfDot(field, event.data ?? '')
  const [, whole, cents] = GROUPED_AMOUNT.exec(event.data ?? '') ?? []
  if (!whole) return
  event.preventDefault()
  field.value = cents ? `${digitsOf(whole)}.${cents}` : digitsOf(whole)
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

function noteKindOfDot(field: HTMLInputElement, entered: string): void {
  const { value } = field
  // A stock shown as 2.25 and a typed "1,500" are kilos, never 2250 or 1500 pieces.
  if (value !== typedValues.get(field) || /\.\d{3}/.test(value)) holdsFraction.add(field)
  if (entered.includes(',') && isCountField(field)) holdsFraction.add(field)
  else if (/[.,]/.test(entered)) holdsFraction.delete(field)
}

/** A browser that is set to English drops the comma from any number field, so that "2333,33" would be 233333. */
function takeDecimalComma(event: InputEvent): void {
  const { target, data, cancelable } = event
  if (!(target instanceof HTMLInputElement) || target.type !== 'number') return
  if (!cancelable || !data || !WITH_COMMA.test(data)) return
  event.preventDefault()
  // A number field has no other way to write at its caret.
  document.execCommand('insertText', false, data.trim().replace(',', '.'))
}

/** Nobody types thousandths of a rupiah or a piece: the third digit behind a dot shows that it stood between thousands. */
function dropThousandsDot(event: Event): void {
  const field = priceOrCountOf(event)
  if (!field) return
  if (!holdsFraction.has(field) && ENDS_IN_THOUSANDS.test(field.value)) field.value = digitsOf(field.value)
  typedValues.set(field, field.value)
}

function priceOrCountOf({ target }: Event): HTMLInputElement | undefined {
  if (!(target instanceof HTMLInputElement)) return undefined
  return 'thousands' in target.dataset || isCountField(target) ? target : undefined
}

/** A number field that asks for the keypad without a decimal point takes whole pieces or points. */
function isCountField(field: HTMLInputElement): boolean {
  return field.type === 'number' && keypadOf(field) === 'numeric'
}
