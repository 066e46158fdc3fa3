/** Fingers are slower than this from one key to the next. */
const SCANNER_GAP_MS = 95
/** Even a roll over the number keys is slower than this. */
const QUICKEST_FINGERS_MS = 25
/** Scanners over Bluetooth pause now and then in the middle of a code. */
export const LONGEST_PAUSE_MS = 250
/** Slow scanners keep a beat over a whole code, which fingers don't. */
const BEAT_MS = 30
const SHORTEST_WITH_BEAT = 8

/** Where keys land; `undefined` where no field has the focus. */
type Field = { readonly value: string } | undefined

interface Key {
  /** Since the key before. */
  gapMs: number
  /** What the field held before it. */
  valueBefore: string
}

/** The keys that were typed last into one place, in one go. */
export class TypedRun {
  text = ''
  lastKeyAt = 0
  #field: Field
  #keys: Key[] = []

  add(key: string, at: number, field: Field): void {
    const gapMs = at - this.lastKeyAt
    if (field !== this.#field || gapMs > LONGEST_PAUSE_MS) this.clear()
    this.text += key
    this.#field = field
    this.#keys.push({ gapMs, valueBefore: field?.value ?? '' })
    this.lastKeyAt = at
  }

  /** Whether a scanner may have typed the run's last characters. One pause is its hiccup; two are fingers. */
  hasScannerPace(code: string): boolean {
    const gaps = this.#gapsWithin(code)
    const longest = gaps.at(-2) ?? 0
    const keepsBeat = code.length >= SHORTEST_WITH_BEAT && longest - (gaps[0] ?? 0) < BEAT_MS
    return longest <= SCANNER_GAP_MS || keepsBeat
  }

  isBeyondFingers(code: string): boolean {
    return (this.#gapsWithin(code).at(-2) ?? 0) < QUICKEST_FINGERS_MS
  }

  /** What was typed behind each pause: a scan may follow right behind a quantity. */
  get endings(): string[] {
    return this.#keys.flatMap(({ gapMs }, at) => {
      const nextGapMs = this.#keys[at + 1]?.gapMs ?? gapMs
      return at > 0 && gapMs > Math.max(SCANNER_GAP_MS, 1.5 * nextGapMs) ? [this.text.slice(at)] : []
    })
  }

  /** What the field held before the run's last characters were typed. */
  valueBefore(code: string): string {
    return this.#keys.at(-code.length)?.valueBefore ?? ''
  }

  clear(): void {
    this.text = ''
    this.#keys = []
  }

  /** From the shortest to the longest. */
  #gapsWithin(code: string): number[] {
    return this.#keys
      .slice(1 - code.length)
      .map(({ gapMs }) => gapMs)
      .toSorted((a, b) => a - b)
  }
}
