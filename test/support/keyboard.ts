/* Keys into whatever has the focus, on a clock of their own: a busy machine must not turn a scan into typing. */

import { vi } from 'vitest'

let clock = 0

/** Fingers keep no beat. */
const FINGER_GAPS_MS = [150, 210, 120, 180]

/** A scanner reads the code, and ends it with Enter. */
export function scanKeys(code: string): void {
  strike([...code, 'Enter'], [5])
}

/** Fingers type the text, and then these keys. */
export function typeKeys(text: string, ...keys: string[]): void {
  strike([...text, ...keys], FINGER_GAPS_MS)
}

/** Real keys come as fast as the machine sends them: until the test ends, the page takes them for those of fingers. */
export function slowRealKeys(): void {
  let place = 0
  vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(() => {
    clock += FINGER_GAPS_MS[place++ % FINGER_GAPS_MS.length] ?? 0
    return clock
  })
}

/** A program types the text for its user, as a test does. */
export function typeAtOnce(text: string, ...keys: string[]): void {
  strike([...text, ...keys], [0])
}

/** Fingers press a key so soon after the last one. */
export function pressAfter(gapMs: number, key: string): void {
  strikeKey(key, gapMs)
}

function strike(keys: readonly string[], gapsMs: readonly number[]): void {
  clock += 1000
  for (const [place, key] of keys.entries()) strikeKey(key, gapsMs[place % gapsMs.length] ?? 0)
}

function strikeKey(key: string, gapMs: number): void {
  const focused = document.activeElement ?? document.body
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
  clock += gapMs
  Object.defineProperty(event, 'timeStamp', { value: clock })
  if (focused.dispatchEvent(event) && key.length === 1) document.execCommand('insertText', false, key)
}

export interface Pace {
  gapMs: number
  /** Over a poor radio link, every fourth key comes later. */
  lateMs?: number
  /** A scanner over Bluetooth may stop for a moment, as a rule behind the fourth character. */
  pauseMs?: number
  pauseBehind?: number
  /** Some scanners end a code with Tab, others with silence. */
  end?: 'Enter' | 'Tab' | 'silence'
  /** Others send their Enter late. */
  endAfterMs?: number
  /** What fingers have typed just before. */
  behind?: string
}

/** A scan at its own pace; `wait` moves the page's timers on, so that a pause is one. */
export async function scanAtPace(code: string, pace: Pace, wait: (ms: number) => Promise<unknown>): Promise<void> {
  const { gapMs, lateMs = gapMs, pauseMs, pauseBehind = 4, end = 'Enter', endAfterMs = gapMs, behind = '' } = pace
  strike([...behind], FINGER_GAPS_MS)
  clock += behind ? 150 : 1000
  for (const [place, key] of [...code, ...(end === 'silence' ? [] : [end])].entries()) {
    const pace = place % 4 === 3 ? lateMs : gapMs
    const gap = key === end ? endAfterMs : place === pauseBehind ? (pauseMs ?? pace) : pace
    await wait(gap)
    strikeKey(key, gap)
  }
  await wait(1000)
}
