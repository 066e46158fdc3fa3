import { type PlainRecord, pinDigest, STORAGE_KEYS, toPlainRecord } from '../../domain/index.js'
import { readJson, writeStorageItem } from './key_value.js'

/* Which PIN of each employee the backend has, as this device last sent it or heard it confirmed. */

export function pinsAtBackend(storeId: string, isMirror: boolean): PlainRecord {
  return toPlainRecord(readJson(keyOf(storeId, isMirror)))
}

export function notePinsAtBackend(storeId: string, isMirror: boolean, pinsByNik: Record<string, string>): void {
  const digests = Object.entries(pinsByNik).map(([nik, pin]) => [nik, pinDigest(pin)])
  const noted = { ...pinsAtBackend(storeId, isMirror), ...Object.fromEntries(digests) }
  writeStorageItem(keyOf(storeId, isMirror), JSON.stringify(noted))
}

/** For a PIN that somebody has just typed and saved: it goes out, though this device may have sent the same before. */
export function forgetPinAtBackend(storeId: string, nik: string): void {
  for (const isMirror of [false, true]) notePinsAtBackend(storeId, isMirror, { [nik]: '' })
}

function keyOf(storeId: string, isMirror: boolean): string {
  return `${STORAGE_KEYS.SENT_PINS_PREFIX}${storeId}${isMirror ? '_mirror' : ''}`
}
