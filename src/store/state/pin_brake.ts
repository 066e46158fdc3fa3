import { STORAGE_KEYS, toFiniteNumber, toPlainRecord } from '../../domain/index.js'
import { readJson, writeStorageItem } from '../disk/key_value.js'

const FREE_TRIES = 5
const PAUSE_MS = 10_000

/** Mistakes of a whole day add up to no guessing. Who waits this long for the free tries gets fewer of them. */
const FORGOTTEN_AFTER_MS = 10 * 60_000

interface WrongPins {
  count: number
  lastAt: number
}

/** Empty when the PINs of these employees may be tried. From the fifth wrong one on, each costs them ten seconds. */
export function pauseText(niks: readonly string[]): string {
  const seconds = Math.max(0, ...niks.map(secondsUntilNextPin))
  return seconds > 0 ? `Terlalu banyak PIN salah. Coba lagi dalam ${seconds} detik.` : ''
}

export function noteWrongPin(niks: readonly string[]): void {
  const lastAt = Date.now()
  writeWrongPins(niks.map((nik) => [nik, { count: wrongPinsOf(nik).count + 1, lastAt }]))
}

/** For the right PIN of the very employee; that of another one would let them go on guessing. */
export function forgetWrongPins(nik: string): void {
  if (wrongPinsOf(nik).count > 0) writeWrongPins([[nik, undefined]])
}

function secondsUntilNextPin(nik: string): number {
  const { count, lastAt } = wrongPinsOf(nik)
  return count < FREE_TRIES ? 0 : Math.max(0, Math.ceil((lastAt + PAUSE_MS - Date.now()) / 1000))
}

function wrongPinsOf(nik: string): WrongPins {
  const { count, lastAt } = toPlainRecord(toPlainRecord(readJson(STORAGE_KEYS.WRONG_PINS))[nik])
  const noted = { count: toFiniteNumber(count, 0), lastAt: toFiniteNumber(lastAt, 0) }
  const age = Date.now() - noted.lastAt
  // A clock that was set back would stretch the pause.
  return age < 0 || age > FORGOTTEN_AFTER_MS ? { count: 0, lastAt: 0 } : noted
}

/** They are stored, or a reload would be the way around it. */
function writeWrongPins(changes: [nik: string, noted: WrongPins | undefined][]): void {
  const noted = { ...toPlainRecord(readJson(STORAGE_KEYS.WRONG_PINS)), ...Object.fromEntries(changes) }
  writeStorageItem(STORAGE_KEYS.WRONG_PINS, JSON.stringify(noted))
}
