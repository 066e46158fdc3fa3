/** Fingers may roll over two keys so quickly, but never over three. */
const MACHINE_GAP_MS = 35
/** Scanners over Bluetooth pause once in a while in the middle of a code. */
export const LONGEST_PAUSE_MS = 250

export const SHORTEST_CODE = 3
const SHORTEST_WITH_PAUSE = 8

/** Some scanners say first which kind of barcode they have read. */
const KIND_OF_BARCODE = /^\][A-Za-z]\d/

/** Where keys land; `undefined` where no field has the focus. */
type Field = { readonly value: string } | undefined

interface Key {
  text: string
  /** Since the key before. */
  gapMs: number
  /** What the field held before it. */
  valueBefore: string
  /** Whether all of that was selected, to give way to what is typed; known of the first key. */
  gaveWay: boolean
  /** The "00" key of a number pad sends two. */
  isSamePress: boolean
}

export interface Reading extends Pick<Key, 'valueBefore' | 'gaveWay'> {
  code: string
}

/** The keys that were typed last into one place, without a longer pause, and what a machine has typed of them. */
export class KeyRun {
  lastKeyAt = 0
  #field: Field
  #keys: Key[] = []

  add({ key, code, timeStamp }: KeyboardEvent, field: Field): void {
    const gapMs = timeStamp - this.lastKeyAt
    if (field !== this.#field || gapMs >= LONGEST_PAUSE_MS) this.clear()
    const isSamePress = code === 'Numpad0' && this.#keys.at(-1)?.text === '0' && gapMs <= MACHINE_GAP_MS
    const valueBefore = field?.value ?? ''
    // A number field tells its selection nowhere else.
    const gaveWay = this.isEmpty && valueBefore !== '' && String(getSelection()).length === valueBefore.length
    this.#keys.push({ text: key, gapMs, valueBefore, gaveWay, isSamePress })
    this.#field = field
    this.lastKeyAt = timeStamp
  }

  get isEmpty(): boolean {
    return this.#keys.length === 0
  }

  clear(): void {
    this.#keys = []
  }

  /**
   * What a machine has typed last; nothing after fingers. Where the only pause follows the first key or two, these may
   * be a quantity that somebody has typed just before the scan, so there are two readings.
   */
  get readings(): Reading[] {
    const pauses = this.#keys.flatMap(({ gapMs }, at) => (at > 0 && gapMs > MACHINE_GAP_MS ? [at] : []))
    const [last = 0, begin = 0] = pauses.toReversed()
    const hasPause = last > 0 && this.#keys.length - begin >= SHORTEST_WITH_PAUSE
    const isWithinCode = last - begin >= SHORTEST_CODE
    const starts = hasPause && isWithinCode ? [begin] : hasPause && begin === 0 ? [0, last] : [last]
    return starts.flatMap((start) => this.#read(start))
  }

  #read(start: number): Reading[] {
    const keys = this.#keys.slice(start)
    const [first] = keys
    const text = keys.map((key) => key.text).join('')
    const presses = keys.filter(({ isSamePress }) => !isSamePress).length
    if (!first || presses < SHORTEST_CODE || /^0+$/.test(text)) return []
    return [{ ...first, code: text.replace(KIND_OF_BARCODE, '') }]
  }
}
