import { type EmployeeRecord, STORAGE_KEYS } from '../../domain/index.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'

/* One drawer belongs to one cashier: who leaves the till with unclosed cash keeps it locked to their NIK. */

/** An official has broken the lock, so the next sign-in takes the drawer over without a question. */
interface Override {
  official: EmployeeRecord
  fromNik: string | null
}

let override: Override | undefined

export function storedLockNik(): string | undefined {
  return readStorageItem(STORAGE_KEYS.LOCKED_CASHIER_NIK) || undefined
}

/** The NIK that the drawer is locked to. A lock whose shift was closed meanwhile is removed. */
export function lockedCashierNik(): string | undefined {
  const nik = storedLockNik()
  if (nik === undefined || hasDrawerToClose(nik)) return nik
  removeStorageItem(STORAGE_KEYS.LOCKED_CASHIER_NIK)
  return undefined
}

export function hasDrawerToClose(nik: string): boolean {
  // By name as well: older sales carry no NIK.
  const name = pos.employees.find((employee) => employee.nik === nik)?.name ?? ''
  return klerkRepository.hasAnythingToClose({ nik, name })
}

/** Whether this till has a shift of theirs to close. The closing finds its records by NIK. */
export async function isOnShift(nik: string): Promise<boolean> {
  await pos.loaded.sales
  return [pos.activeShift?.cashierNik, storedLockNik()].includes(nik) || hasDrawerToClose(nik)
}

export function lockDrawerTo(nik: string): void {
  writeStorageItem(STORAGE_KEYS.LOCKED_CASHIER_NIK, nik)
  writeStorageItem(STORAGE_KEYS.ACTIVE_SHIFT_CASHIER, nik)
}

export function overrideLock(official: EmployeeRecord): void {
  override = { official, fromNik: storedLockNik() ?? override?.fromNik ?? null }
}

export function lockOverride(): Readonly<Override> | undefined {
  return override
}

export function forgetLockOverride(): void {
  override = undefined
}

/** The drawer has a cashier again, or needs none. */
export function releaseDrawer(): void {
  removeStorageItem(STORAGE_KEYS.LOCKED_CASHIER_NIK)
  forgetLockOverride()
}
