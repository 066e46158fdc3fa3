import { STORAGE_KEYS, toFiniteNumber, toPlainRecord } from '../../domain/index.js'
import { readJson, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'

const FREE_TRIES = 5
const PAUSE_MS = 60_000

/** From the fifth wrong PIN on, each costs a minute. They are stored, or a reload would be the way around it. */
export function secondsUntilNextPin(): number {
  const { count, lastAt } = wrongPins()
  const passed = Date.now() - lastAt
  return count < FREE_TRIES || passed < 0 ? 0 : Math.max(0, Math.ceil((PAUSE_MS - passed) / 1000))
}

export function noteWrongPin(): void {
  const noted = { count: wrongPins().count + 1, lastAt: Date.now() }
  writeStorageItem(STORAGE_KEYS.WRONG_OWNER_PINS, JSON.stringify(noted))
}

export function forgetWrongPins(): void {
  removeStorageItem(STORAGE_KEYS.WRONG_OWNER_PINS)
}

function wrongPins(): { count: number; lastAt: number } {
  const { count, lastAt } = toPlainRecord(readJson(STORAGE_KEYS.WRONG_OWNER_PINS))
  return { count: toFiniteNumber(count, 0), lastAt: toFiniteNumber(lastAt, 0) }
}
