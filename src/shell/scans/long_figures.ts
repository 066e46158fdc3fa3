import { digitsOf } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { dropPress } from '../dialogs/double_press.js'
import { enterCode, refuseCode } from './enter_code.js'
import { holdsFigure } from './key_run.js'
import { isProductCode } from './known_codes.js'
import { writeAsTyped } from './write_search.js'

/** Nobody counts or pays more than that. */
export const MOST_DIGITS = 9

const heldBefore = new WeakMap<HTMLInputElement, string>()

/**
 * A quantity or an amount with more digits is a code, however it came there: from a scanner as slow as fingers, or from
 * somebody who types it into the wrong field. It never becomes a figure.
 */
export function watchLongFigures(): void {
  document.addEventListener('focusin', ({ target }) => {
    if (isFigure(target)) heldBefore.set(target, target.value)
  })
  const takeBack = (event: Event) => {
    if (!takeLongFigure(event.target)) return
    event.stopImmediatePropagation()
    // The press that has left the field was to save what stood there.
    dropPress()
  }
  window.addEventListener('change', takeBack, true)
}

/** Takes a code out of a field for figures, and to where it belongs. False where none stands there. */
export function takeLongFigure(field: EventTarget | null): boolean {
  if (!isFigure(field)) return false
  const code = digitsOf(field.type === 'number' ? field.value.replace(/\..*/, '') : field.value)
  if (code.length <= MOST_DIGITS) return false
  writeAsTyped(field, heldBefore.get(field) ?? '')
  // What is typed next takes the place of that figure, and doesn't lengthen it.
  if (field === document.activeElement) field.select()
  if (isProductCode(code, pos.products)) enterCode(code)
  else refuseCode(code)
  return true
}

function isFigure(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && holdsFigure(target)
}
