import { isPlainObject, STORAGE_KEYS, type StoreSettings, toFiniteNumber } from '../../domain/index.js'
import { readJson, writeStorageItem } from '../disk/key_value.js'

/*
 * The settings stand in both stores, and either may miss a save: the key-value store when it is full or the power
 * fails, the object store when it is full or not open. So each copy says when it was saved.
 */

export const SETTINGS_RECORD = 'store_config'

export interface MirroredSettings {
  settings: unknown
  savedAt: number
}

export function readSettingsMirror(): MirroredSettings {
  const stored = readJson(STORAGE_KEYS.SETTINGS)
  if (!isPlainObject(stored)) return { settings: undefined, savedAt: 0 }
  const { savedAt, ...settings } = stored
  // Settings that were put there by other means than a save count as the latest.
  return { settings, savedAt: toFiniteNumber(savedAt, Date.now()) }
}

/** False when the device didn't keep them. */
export function writeSettingsMirror(settings: StoreSettings, savedAt: number): boolean {
  return writeStorageItem(STORAGE_KEYS.SETTINGS, JSON.stringify({ ...settings, savedAt }))
}
