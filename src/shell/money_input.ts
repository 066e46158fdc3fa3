import { digitsOf, groupThousands } from '../domain/index.js'

/** Longer amounts would lose their last digits as a number. */
const MOST_DIGITS = 15
const CENTS = /,\d{1,2}\s*$/

/** From now on every `moneyField` shows dots between thousands as it is typed, before its own handler reads it. */
export function groupMoneyAsTyped(): void {
  document.addEventListener('input', regroupTarget, true)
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
