/*
 * Reads the stored employee list and cuts it down to the fields that owner code may have. The list
 * is parsed again on every call, rebuilt row by row and filtered to active people. Permission
 * checks search that same result, so an inactive employee is refused whatever flags are stored.
 */
import {
  type EmployeeRecord,
  normalizeEmployeeRecord,
  type PlainRecord,
  parseRecordList,
  STORAGE_KEYS,
  USER_ROLES,
} from '../../domain/index.js'
import { readStorageItem } from '../../store/disk/key_value.js'

/* The till's employees, for other code on this page. Only a device that is also a till has any; no PIN is handed out. */

const FURTHER_FLAGS = ['canDiscount', 'canReturn', 'canCashDrop', 'canKlerk', 'canPriceCheck', 'canManualTier'] as const

type Facts = 'nik' | 'storeId' | 'name' | 'role' | 'isActive' | 'status' | 'createdAt' | 'updatedAt'

export type OwnerEmployee = Pick<EmployeeRecord, Facts | 'canVoid' | 'canViewFinancials' | 'canKasbon'> &
  Partial<Record<(typeof FURTHER_FLAGS)[number], boolean>>

export function getOwnerEmployees(): OwnerEmployee[] {
  return parseRecordList(readStorageItem(STORAGE_KEYS.EMPLOYEES))
    .map(toOwnerEmployee)
    .filter(({ isActive }) => isActive)
}

export function checkStaffPermission(nik: string, flag: string): boolean {
  const employee = getOwnerEmployees().find((each) => each.nik === nik)
  if (!employee) return false
  return employee.role === USER_ROLES.OWNER || Object.entries(employee).some(([key, value]) => key === flag && value)
}

/**
 * Names its fields one by one instead of spreading the record, so a newly stored field stays out
 * until it is added here. A role such as GUDANG comes out as KASIR.
 */
function toOwnerEmployee(stored: PlainRecord): OwnerEmployee {
  const record = normalizeEmployeeRecord(stored)
  const { nik, storeId, name, role, isActive, status, createdAt, updatedAt } = record
  const { canVoid, canViewFinancials, canKasbon } = record
  // Read from the raw row; a flag that isn't a real boolean is left off and later counts as not
  // granted.
  const further = FURTHER_FLAGS.filter((flag) => typeof stored[flag] === 'boolean').map((flag) => [flag, stored[flag]])
  return {
    nik,
    storeId,
    name,
    role: role === USER_ROLES.OWNER || role === USER_ROLES.KEPALA_TOKO ? role : USER_ROLES.KASIR,
    isActive,
    status,
    createdAt,
    updatedAt,
    canVoid,
    canViewFinancials,
    canKasbon,
    ...Object.fromEntries(further),
  }
}
