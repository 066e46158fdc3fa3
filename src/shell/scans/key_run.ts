const MACHINE_MS = 40
/** Fingers may roll over a few keys in less, so that fewer than six must be quicker. */
const SHORT_RUN = 6
const SHORT_RUN_MS = 35
/** Fingers may type two keys as one, but then the next one takes them so long. */
const FINGERS_MS = 60
/** A longer gap weighs no more: radio links stumble. */
const HEAVIEST_GAP_MS = 80
/** From a quantity that somebody has typed to a scan, it takes so long. */
const HAND_MS = 140
const LONGEST_QUANTITY = 3
/** Scanners over Bluetooth pause for up to a quarter of a second in the middle of a code. */
export const LONGEST_PAUSE_MS = 260

export const SHORTEST_CODE = 3

/** Some scanners say first which kind of barcode they have read. */
const KIND_OF_BARCODE = /^\][A-Za-z]\d/

type KeyDown = Pick<KeyboardEvent, 'key' | 'code' | 'timeStamp'>

/** Where keys land; `undefined` where no field has the focus. */
type Field = { readonly value: string; readonly type: string; readonly dataset: DOMStringMap } | undefined

interface Key {
  text: string
  /** Since the key before. */
  gapMs: number
  /** The "00" key of a number pad sends two, so that a second zero tells nothing of the pace. */
  isZeroAgain: boolean
  /** A zero that surely comes from such a key. */
  isSamePress: boolean
  /** What the field held before it. */
  valueBefore: string
  /** Whether all of that was selected, to give way to what is typed; known of the first key. */
  gaveWay: boolean
}

export interface Scan extends Pick<Key, 'valueBefore' | 'gaveWay'> {
  code: string
}

/** The keys that were typed last into one place, without a longer pause. All of them are a scan, or none is. */
export class KeyRun {
  lastKeyAt = 0
  #field: Field
  #keys: Key[] = []
  /** So many of the keys may be a quantity that somebody has typed before the scan. */
  #quantity = 0

  add({ key, code, timeStamp }: KeyDown, field: Field): void {
    const gapMs = timeStamp - this.lastKeyAt
    if (field !== this.#field || gapMs >= LONGEST_PAUSE_MS) this.clear()
    else if (gapMs >= HAND_MS) this.#pause()
    const isZeroAgain = key === '0' && this.#keys.at(-1)?.text === '0' && gapMs < MACHINE_MS
    const isSamePress = isZeroAgain && code === 'Numpad0'
    const valueBefore = field?.value ?? ''
    // A number field tells its selection nowhere else.
    const gaveWay = this.isEmpty && valueBefore !== '' && String(getSelection()).length === valueBefore.length
    this.#keys.push({ text: key, gapMs, isZeroAgain, isSamePress, valueBefore, gaveWay })
    this.#field = field
    this.lastKeyAt = timeStamp
  }

  get isEmpty(): boolean {
    return this.#keys.length === 0
  }

  get isMachine(): boolean {
    return isMachine(this.#keys.slice(this.#quantity))
  }

  clear(): void {
    this.#keys = []
    this.#quantity = 0
  }

  /** What a machine has typed; nothing where fingers have. */
  scan(isKnown: (code: string) => boolean): Scan | undefined {
    if (!this.isMachine) return undefined
    const readFrom = (start: number) => read(this.#keys.slice(start))
    const known = [0, this.#quantity, ...this.#endsOfTyping()].map(readFrom).find(({ code }) => isKnown(code))
    return known ?? readFrom(holdsFigure(this.#field) ? this.#quantity : 0)
  }

  /** Where a scanner may have begun while a hand was still typing. */
  #endsOfTyping(): number[] {
    return this.#keys.flatMap(({ gapMs }, at) => {
      const isLate = gapMs >= FINGERS_MS && this.#keys.length - at >= SHORT_RUN
      return isLate && !isMachine(this.#keys.slice(this.#quantity, at)) ? at : []
    })
  }

  /** What fingers have typed ends here, and a machine goes on. Of a few keys, only their code tells whose they are. */
  #pause(): void {
    const keys = this.#keys.slice(this.#quantity)
    if (mean(gapsOf(keys)) > FINGERS_MS) this.clear()
    else if (keys.length <= LONGEST_QUANTITY && !isMachine(keys)) this.#quantity = this.#keys.length
  }
}

export function holdsFigure(field: Field): boolean {
  return field !== undefined && (field.type === 'number' || 'money' in field.dataset)
}

/** A machine types three keys or more, on average within 40 ms of each other: fewer than six, within 35. */
function isMachine(keys: readonly Key[]): boolean {
  const presses = keys.filter(({ isSamePress }) => !isSamePress).length
  const gaps = gapsOf(keys)
  const isShort = presses < SHORT_RUN
  if (presses < SHORTEST_CODE || (isShort && gaps.some((gap) => gap >= FINGERS_MS))) return false
  return mean(gaps.map((gap) => Math.min(gap, HEAVIEST_GAP_MS))) < (isShort ? SHORT_RUN_MS : MACHINE_MS)
}

function gapsOf(keys: readonly Key[]): number[] {
  return keys.slice(1).flatMap(({ gapMs, isZeroAgain }) => (isZeroAgain ? [] : gapMs))
}

function mean(gaps: readonly number[]): number {
  return gaps.reduce((sum, gap) => sum + gap, 0) / gaps.length
}

function read(keys: readonly Key[]): Scan {
  const text = keys.map((key) => key.text).join('')
  const { valueBefore = '', gaveWay = false } = keys[0] ?? {}
  return { code: text.replace(KIND_OF_BARCODE, ''), valueBefore, gaveWay }
}
