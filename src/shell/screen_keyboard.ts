/** What the markup of a field asks for, while its on-screen keyboard is held back. */
const askedKeypads = new WeakMap<HTMLElement, string>()

/**
 * A field that gets the focus unasked opens no on-screen keyboard, which would cover the buttons, until it is tapped.
 * A real keyboard and a scanner work at once all the same.
 */
export function holdScreenKeyboard(field: HTMLElement): void {
  const isTapped = field === document.activeElement
  if (isTapped || askedKeypads.has(field) || !field.matches('input, textarea')) return
  const asked = field.getAttribute('inputmode')
  const end = new AbortController()
  const release = () => {
    end.abort()
    askedKeypads.delete(field)
    if (asked === null) field.removeAttribute('inputmode')
    else field.setAttribute('inputmode', asked)
  }
  askedKeypads.set(field, asked ?? '')
  field.setAttribute('inputmode', 'none')
  for (const type of ['pointerdown', 'blur']) field.addEventListener(type, release, { signal: end.signal })
}

/** The keypad that suits a field, also while it is held back. */
export function keypadOf(field: HTMLElement): string {
  return askedKeypads.get(field) ?? field.inputMode
}
