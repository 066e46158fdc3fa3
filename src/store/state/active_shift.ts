import { STORAGE_KEYS } from '../../domain/index.js'
import { lookup, refreshScreens } from '../../globals.js'
import { removeStorageItem } from '../disk/key_value.js'
import type { POSStore } from './pos_state.js'

const SHIFT_KEYS = [STORAGE_KEYS.ACTIVE_SHIFT, STORAGE_KEYS.ACTIVE_SHIFT_CASHIER, STORAGE_KEYS.LOCKED_CASHIER_NIK]

/** Ends the open shift wherever it stands: in `pos`, in the auth store, on the device and on the shift button. */
export function clearActiveShift(
  pos: POSStore | undefined,
  removeKey: (key: string) => void = removeStorageItem,
): void {
  if (pos) pos.activeShift = null
  for (const key of SHIFT_KEYS) removeKey(key)
  lookup('authStore')?.forgetShift()
  refreshScreens('updateCashierShiftButtonState')
}
