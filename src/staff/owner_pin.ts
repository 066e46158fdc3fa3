import { attempt } from '../attempt.js'
import { isRealStoreId, STORAGE_KEYS, toTrimmedText } from '../domain/index.js'
import { callGlobal } from '../globals.js'
import { writeStorageItem } from '../store/disk/key_value.js'
import type { SaveResult } from '../store/disk/save_result.js'
import { pos } from '../store/state/pos.js'
import { readStoreAccount } from '../store/state/repairs/pos_heal.js'
import { effectiveStoreId } from '../store/state/scoped_ids.js'

/** The copies of the owner's PIN outside the staff list: a new device knows these before it knows the owner. */
export function getOwnerFallbackPins(): string[] {
  const { supervisorPin, cosPin } = pos.settings
  return [readStoreAccount()?.pin, supervisorPin, cosPin].map((pin) => toTrimmedText(pin)).filter(Boolean)
}

/** A PIN that somebody has chosen for the owner. The backend hears of it too, or it would refuse the store's login. */
export function publishOwnerPin(pin: string, ownerPhone?: string): Promise<SaveResult> {
  const saved = pos.batch(() => void pos.syncOwnerPinEverywhere(pin))
  const account = readStoreAccount()
  const storeId = [effectiveStoreId(pos), account?.storeId, pos.settings.storeId].find(isRealStoreId)
  // The sync sends it until the backend has it.
  writeStorageItem(STORAGE_KEYS.STORE_PIN_UNSENT, 'true')
  void attempt('[OwnerPin]', () => callGlobal('syncStorePinToCloud', null, storeId ?? null, pin, ownerPhone ?? null))
  return saved
}
