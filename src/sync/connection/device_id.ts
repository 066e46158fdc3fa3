import { generateRandomToken, STORAGE_KEYS } from '../../domain/index.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'

const KEYS = [STORAGE_KEYS.DEVICE_ID, STORAGE_KEYS.LEGACY_DEVICE_ID]

/** The id that store tokens are issued to. One that the device can't keep says so in its name. */
export function getDeviceId(): string {
  const stored = KEYS.map((key) => readStorageItem(key)).find(Boolean)
  const id = stored ?? `DEV-${generateRandomToken(8)}-${Date.now().toString(36).toUpperCase()}`
  const isKept = KEYS.map((key) => readStorageItem(key) === id || writeStorageItem(key, id)).includes(true)
  return isKept ? id : `DEV-FALLBACK-${Date.now()}`
}
