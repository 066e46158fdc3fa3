/* Keys into whatever has the focus, on a clock of their own: a busy machine must not turn a scan into typing. */

let clock = 0

/** A scanner reads the code, and ends it with Enter. */
export function scanKeys(code: string): void {
  strike([...code, 'Enter'], 5)
}

/** Fingers type the text, and then these keys. */
export function typeKeys(text: string, ...keys: string[]): void {
  strike([...text, ...keys], 150)
}

function strike(keys: readonly string[], gapMs: number): void {
  clock += 1000
  for (const key of keys) {
    const focused = document.activeElement ?? document.body
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
    clock += gapMs
    Object.defineProperty(event, 'timeStamp', { value: clock })
    if (focused.dispatchEvent(event) && key.length === 1) document.execCommand('insertText', false, key)
  }
}
