/** Fingers are slower than this from one key to the next. */
const SCANNER_GAP_MS = 95
/** Even a roll over the number keys is slower than this. */
const QUICKEST_FINGERS_MS = 25
/** Scanners over Bluetooth pause now and then in the middle of a code. */
export const LONGEST_PAUSE_MS = 250

/** Where keys land; `undefined` where no field has the focus. */
type Field = { readonly value: string } | undefined

/** The keys that were typed last into one place, in one go, with what its field held before each of them. */
export class TypedRun {
  text = ''
  lastKeyAt = 0
  #field: Field
  #slowGaps = 0
  #fingerGaps = 0
  #valuesBefore: string[] = []

  add(key: string, at: number, field: Field): void {
    const gap = at - this.lastKeyAt
    if (field !== this.#field || gap > LONGEST_PAUSE_MS) this.clear()
    if (this.text !== '' && gap > SCANNER_GAP_MS) this.#slowGaps++
    if (this.text !== '' && gap >= QUICKEST_FINGERS_MS) this.#fingerGaps++
    this.text += key
    this.#field = field
    this.#valuesBefore.push(field?.value ?? '')
    this.lastKeyAt = at
  }

  /** One pause is a scanner's hiccup; two are fingers. */
  get hasScannerPace(): boolean {
    return this.#slowGaps <= 1
  }

  get isBeyondFingers(): boolean {
    return this.#fingerGaps <= 1
  }

  /** What the field held before the run's last characters were typed. */
  valueBefore(code: string): string {
    return this.#valuesBefore[this.text.length - code.length] ?? ''
  }

  clear(): void {
    this.text = ''
    this.#slowGaps = 0
    this.#fingerGaps = 0
    this.#valuesBefore = []
  }
}
