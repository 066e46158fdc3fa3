/*
 * What is typed takes the place of what stands in a field: a "0", a proposed price, the words of a search that is over.
 * So the press that leads to a field selects its text.
 */

/** What is typed anew rather than mended, so that presses keep it selected until the first key. */
const ONE_PIECE = [
  '[type="number"], [type="tel"], [type="password"], [inputmode="numeric"], [inputmode="decimal"]',
  '[data-code], .search input',
].join()

let focused: EventTarget | null = null
/** The focused field, while nothing has been typed since it got the focus. */
let untouched: EventTarget | null = null
let isPressed = false

export function selectWhatGivesWay(): void {
  document.addEventListener('focusin', ({ target }) => {
    if (target === focused) return
    focused = untouched = target
    isPressed = false
  })
  document.addEventListener('focusout', ({ target }) => {
    // A window that loses the focus gives it back to the same field, in the middle of a word.
    if (target !== document.activeElement) focused = null
  })
  const keep = () => {
    untouched = null
  }
  document.addEventListener('input', keep, true)
  // Chrome keeps what is selected under a finger, where the second tap shall place the cursor.
  document.addEventListener('mousedown', ({ target }) => void (isMended(target) && getSelection()?.empty()), true)
  // On the way down: some lists keep their clicks to themselves.
  document.addEventListener('click', onPress, true)
}

function onPress({ target, detail }: MouseEvent): void {
  if (!(target instanceof Element)) return
  // The "Rp" and the magnifier look like a part of the field.
  const beside = target.closest('.affix, .search > .icon')?.parentElement?.querySelector('input')
  beside?.focus()
  const field = beside ?? target
  if (!(field instanceof HTMLInputElement) || field !== untouched || isMended(field)) return
  isPressed = true
  // The second half of a double press has marked a word.
  const select = () => field === untouched && (detail > 1 || !isPartSelected(field)) && field.select()
  select()
  // A browser ends the selection only after the click.
  setTimeout(select)
}

/** From the second press on, a letter of a name or an address is meant, and not the whole. */
function isMended(target: EventTarget | null): boolean {
  return isPressed && target === untouched && target instanceof HTMLInputElement && !target.matches(ONE_PIECE)
}

/** By a mouse that was drawn over a few letters. Of a number field, only the page tells. */
function isPartSelected({ selectionStart, selectionEnd }: HTMLInputElement): boolean {
  return selectionStart === null ? String(getSelection()) !== '' : selectionStart !== selectionEnd
}
