import { toTrimmedText } from '../domain/index.js'
import { pos } from '../store/state/pos.js'
import { readStoreAccount } from '../store/state/pos_heal.js'

/** The copies of the owner's PIN outside the staff list: a new device knows these before it knows the owner. */
export function getOwnerFallbackPins(): string[] {
  const { supervisorPin, cosPin } = pos.settings
  return [readStoreAccount()?.pin, supervisorPin, cosPin].map((pin) => toTrimmedText(pin)).filter(Boolean)
}
