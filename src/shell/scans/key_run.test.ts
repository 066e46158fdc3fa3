/*
 * Plays random key sequences of scanners and fingers through KeyRun and accepts two outcomes: the
 * code is taken whole, or all keys stay in the field. A test builds a Round from presses, the text
 * and code expected of them, and the codes the shop knows. The play function gives it to a fresh
 * Field, which reckons time from the gaps alone and so needs no real timers, then compares what
 * was taken with what is left.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { Dice } from '../../../test/journeys/support/dice.js'
import { KeyRun, LONGEST_PAUSE_MS } from './key_run.js'

const TIMES = 20_000
const dice = new Dice(1)

interface Press {
  key: string
  /** Since the key before. */
  gapMs: number
  code?: string
  repeat?: boolean
}

/** A field, and what becomes of the keys in it: the run is asked at the moments at which the page asks it. */
class Field {
  readonly dataset = {}
  readonly taken: string[] = []
  readonly #run = new KeyRun()
  #held = ''
  #now = 0

  constructor(
    public value: string,
    readonly type: string,
    readonly isKnown: (code: string) => boolean,
  ) {}

  press(presses: readonly Press[]): this {
    for (const press of presses) this.#press(press)
    this.#endBySilence(130)
    this.#endBySilence(LONGEST_PAUSE_MS)
    return this
  }

  #press({ key, gapMs, code = '', repeat = false }: Press): void {
    const isCharacter = key.length === 1 && !repeat
    this.#now += gapMs
    // Before a key that comes after 200 ms, the quiet timer has already run out, so a known code
    // is taken before this key counts.
    if (gapMs >= 130) this.#endBySilence(130)
    // A Backspace or a repeated key is no part of a code and ends the run at once, like the
    // longest silence.
    if (key !== 'Enter') this.#endBySilence(isCharacter ? gapMs : LONGEST_PAUSE_MS)
    else if (gapMs >= LONGEST_PAUSE_MS || !this.#take(() => true)) this.#endBySilence(LONGEST_PAUSE_MS)
    // The run notes the value as it was before the key, so this must come before the key is
    // written.
    if (isCharacter) this.#run.add({ key, code, timeStamp: this.#now }, this)
    if (this.#run.isMachine) this.#held += key
    else {
      this.#release()
      if (key === 'Backspace') this.value = this.value.slice(0, -1)
      else if (key !== 'Enter') this.value += key
    }
  }

  #endBySilence(silenceMs: number): void {
    const isOver = silenceMs >= LONGEST_PAUSE_MS
    // After 130 ms only a known code is taken, and any other keeps waiting. At 260 ms an unknown
    // one of six digits or more is taken too, while five unknown digits are given back to the
    // field.
    if (silenceMs < 130 || this.#take((code) => this.isKnown(code) || (isOver && code.length >= 6)) || !isOver) return
    this.#run.clear()
    this.#release()
  }

  #take(isFinished: (code: string) => boolean): boolean {
    const scan = this.#run.scan(this.isKnown)
    if (!scan || !isFinished(scan.code)) return false
    this.taken.push(scan.code)
    // The first two keys of a scan have reached the field before the third shows a machine: "3"
    // has become "312" and must be "3" again.
    this.value = scan.valueBefore
    this.#held = ''
    this.#run.clear()
    return true
  }

  #release(): void {
    this.value += this.#held
    this.#held = ''
  }
}

/** Each answers how long after the last key the next one comes. */
const SCANNERS: (() => () => number)[] = [
  () => {
    const gapMs = dice.between(1, 30)
    return () => gapMs
  },
  () => () => dice.between(10, 30),
  () => () => dice.between(17, 33),
  () => () => dice.between(26, 34),
  () => () => dice.between(15, 45),
  // A radio link sends together what has come meanwhile.
  () => {
    let waiting = 0
    return () => {
      // A draw of 2 gives the gaps 1, 1 and 45, then the next draw follows.
      waiting = waiting > 0 ? waiting - 1 : dice.between(1, 4)
      return waiting > 0 ? 1 : 45
    }
  },
  // Another one loses a key once in a while, and sends it again.
  () => () => (dice.falls(5) ? 60 : 30),
]

function digits(fewest: number, most: number): string {
  return Array.from({ length: dice.between(fewest, most) }, () => dice.between(0, 9)).join('')
}

/** Within a barcode of goods, some scanners pause. */
function scan(code: string, gapOf: () => number, afterMs = 1000): Press[] {
  // At least four keys come before the pause, one more than KeyRun may set aside as a typed
  // quantity. Shorter codes get none, since below six keys a gap of 60 ms already means fingers.
  const pausesAt = code.length >= 8 && dice.falls(50) ? dice.between(4, code.length - 4) : undefined
  const keys = [...code].map((key, at) => {
    return { key, gapMs: at === 0 ? afterMs : at === pausesAt ? dice.between(100, 250) : gapOf() }
  })
  const end = dice.pick([[], [{ key: 'Enter', gapMs: gapOf() }], [{ key: 'Enter', gapMs: dice.between(50, 200) }]])
  return [...keys, ...end]
}

/** Some have a glance, a slip, a roll over two keys, a key that is held, or one that types several zeros. */
function typeByHand(text: string): Press[] {
  // Some number pads send the digits of the upper row. There, a roll beside a "00" is like a scan.
  const row = dice.pick(['Numpad', 'Digit'])
  let rolls = false
  const gapOf = () => {
    // Two quick gaps never follow each other: 30 and 60 average 45 ms, too slow for a machine.
    rolls = !rolls && row === 'Numpad' && dice.falls(20)
    return rolls ? 30 : dice.falls(5) ? dice.between(300, 2000) : dice.between(60, 220)
  }
  const presses = (text.match(/000|00|./g) ?? []).flatMap((keys): Press[] => {
    const [key = ''] = keys
    const isHeld = dice.falls(20)
    const zeros = [...keys.slice(1)].map((_, at) =>
      isHeld ? { key, gapMs: at === 0 ? 400 : 33, repeat: true } : { key, gapMs: dice.between(0, 16) },
    )
    const slip = dice.falls(5)
      ? [
          { key: '7', gapMs: gapOf() },
          { key: 'Backspace', gapMs: gapOf() },
        ]
      : []
    // With "Numpad0", KeyRun counts the quick zeros of a "00" as one press; with "Digit0" they
    // count as two.
    return [...slip, ...[{ key, gapMs: gapOf() }, ...zeros].map((press) => ({ ...press, code: `${row}${key}` }))]
  })
  return presses.map((press, at) => (at === 0 ? { ...press, gapMs: 1000 } : press))
}

interface Round {
  presses: Press[]
  /** What fingers type of it, and then a scanner. */
  typed?: string
  code?: string
  isKnown: (code: string) => boolean
}

/** Tells how often the code was taken whole, and how often all has stayed; nothing else may happen. */
function play(once: () => Round, types = ['number', 'text']) {
  const fates: Record<string, number> = {}
  for (let time = 0; time < TIMES; time++) {
    const { presses, typed = '', code = '', isKnown } = once()
    const before = dice.pick(['', '3'])
    const { taken, value } = new Field(before, dice.pick(types), isKnown).press(presses)
    // With "3" before, "12" typed and a code taken, "312" must remain. A code taken twice fails as
    // well, because the joined text then differs.
    const isTaken = code !== '' && taken.join() === code && value === before + typed
    const isLeft = taken.length === 0 && value === before + typed + code
    const story = () => `${presses.map(({ key, gapMs }) => `${gapMs} ${key}`).join(', ')}: ${taken} "${value}"`
    // A wrong outcome is filed under its whole story, so the failed comparison with {} prints the
    // gaps and keys.
    const fate = isTaken ? 'taken' : isLeft ? 'left' : story()
    fates[fate] = (fates[fate] ?? 0) + 1
  }
  const { taken = 0, left = 0, ...wrong } = fates
  expect(wrong).toEqual({})
  return { taken: taken / TIMES, left: left / TIMES }
}

beforeEach(() => {
  vi.stubGlobal('getSelection', () => '')
})

/** The shop may have it, and has an article with its last digits for a code. */
function codesLike(code: string): (other: string) => boolean {
  const isKnown = dice.falls(50)
  // The last three digits are always known, which tempts the run to take a tail such as 678 of
  // 12345678.
  return (other) => (isKnown && other === code) || other === code.slice(-3)
}

test('a scan is taken whole, also where its scanner pauses behind four keys or more', () => {
  const once = () => {
    const code = digits(8, 18)
    return { presses: scan(code, dice.pick(SCANNERS)()), code, isKnown: codesLike(code) }
  }
  expect(play(once).taken).toBeGreaterThan(0.95)
})

test("a label of the shop's own is taken whole", () => {
  const once = () => {
    const code = digits(3, 7)
    return { presses: scan(code, dice.pick(SCANNERS)()), code, isKnown: codesLike(code) }
  }
  // The bar is lower because an unknown code of four or five digits without an Enter is given
  // back.
  expect(play(once).taken).toBeGreaterThan(0.75)
})

test('what a slow scanner types stays as it is, and so does what fingers type', () => {
  const slowScan = () => {
    const code = digits(3, 18)
    return { presses: scan(code, () => dice.between(40, 80)), code, isKnown: codesLike(code) }
  }
  expect(play(slowScan).left).toBe(1)
  const typed = ['600', '101', '5000', '12500', '100000', '2000000', '123456', 'aqua 600', 'telur', '8991002105423']
  const hand = () => {
    const text = dice.falls(50) ? dice.pick(typed) : digits(1, 9)
    const end = dice.falls(50) ? [{ key: 'Enter', gapMs: dice.between(60, 220) }] : []
    // Some of the typed texts are product codes themselves, and even those must stay when fingers
    // type them.
    return { presses: [...typeByHand(text), ...end], typed: text, isKnown: (code: string) => typed.includes(code) }
  }
  expect(play(hand).left).toBe(1)
})

test('a quantity stays that is typed just before a scan', () => {
  const once = () => {
    const [typed, code] = [String(dice.between(1, 999)), digits(8, 13)]
    const presses = [...typeByHand(typed), ...scan(code, dice.pick(SCANNERS)(), dice.between(150, 300))]
    return { presses, typed, code, isKnown: codesLike(code) }
  }
  // Only a figure field is used, because elsewhere an unknown code is read from the first key,
  // quantity included.
  expect(play(once, ['number']).taken).toBeGreaterThan(0.95)
})

test('fingers that roll over a few keys are no scanner', () => {
  const once = () => {
    const typed = dice.pick(['144', '1250', '12500', 'gula', 'sabun'])
    // Five keys at most must average less than 35 ms to be a machine, so even a steady 35 is still
    // fingers.
    const presses = [...typed].map((key, at) => ({ key, gapMs: at === 0 ? 1000 : dice.between(35, 50) }))
    return { presses: [...presses, { key: 'Enter', gapMs: 120 }], typed, isKnown: () => false }
  }
  expect(play(once).left).toBe(1)
})

test("what is typed stands, however soon one of the shop's barcodes is scanned behind it", () => {
  const once = () => {
    const [typed, code] = [dice.pick(['7', '12', '144', '1250', '12500']), digits(13, 13)]
    const [fingersMs, scannerMs] = [dice.between(55, 120), dice.between(1, 20)]
    const presses = [...typed, ...code].map((key, at) => {
      // Even slow fingers can pass as a machine here: behind "12500", five gaps capped at 80 and
      // twelve of 20 average about 38 ms, below 40. The known code then shows where the scan
      // begins.
      const gapMs = at < typed.length ? fingersMs : at === typed.length ? dice.between(70, 250) : scannerMs
      return { key, gapMs: at === 0 ? 1000 : gapMs }
    })
    return { presses, typed, code, isKnown: (other: string) => other === code }
  }
  expect(play(once, ['number']).taken).toBe(1)
})
