/*
 * Checks how an employee record is filled from a backend row, from nothing and from older ways of
 * storing rights. Most cases set two sources against each other, such as a flag against a status
 * or a field against its column, to fix which one wins. The last test counts the rights that each
 * role starts with.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { getDefaultPermissionsByRole, normalizeEmployeeRecord } from './employee.js'

/**
 * A fixed clock lets the tests compare the filled-in timestamps exactly.
 */
const NOW = '2026-07-05T19:30:00.000Z'

beforeEach(() => {
  vi.useFakeTimers()
  vi.setSystemTime(NOW)
})

afterEach(() => {
  vi.useRealTimers()
})

describe('normalizeEmployeeRecord', () => {
  test('reads a backend row', () => {
    // Several values disagree on purpose: the active flag with the status, and the row's store
    // with the one passed in. A `can_kasbon` of null counts as a stored no, although the role
    // would grant it.
    const row = {
      nik: 1002,
      name: ' Sari ',
      pin: 4821,
      role: 'acos',
      phone: ' ',
      store_id: 'str-7k2q',
      is_active: true,
      status: 'inactive',
      can_so: false,
      can_kasbon: null,
      permissions: ['RETUR', 7],
      created_at: '2026-07-01T01:00:00Z',
      cloud_synced: true,
    }
    // Comparing the entries checks the order of the keys as well, and that the blank phone leaves
    // no key behind.
    expect(Object.entries(normalizeEmployeeRecord(row, 'STR-OTHER'))).toEqual(
      Object.entries({
        nik: '1002',
        name: 'Sari',
        pin: '4821',
        role: 'KEPALA TOKO',
        shift: 'Shift 1',
        storeId: 'STR-7K2Q',
        isActive: false,
        status: 'INACTIVE',
        canVoidRetur: true,
        canVoid: true,
        canRetur: true,
        canStockOpname: false,
        canBlindKlerk: true,
        canViewFinancials: false,
        canStockMutation: true,
        canWasteStock: true,
        canManageProducts: true,
        canManageEmployees: false,
        canKasbon: false,
        permissions: ['RETUR'],
        createdAt: '2026-07-01T01:00:00Z',
        updatedAt: '2026-07-01T01:00:00Z',
        cloudSynced: true,
      }),
    )
  })

  test('fills an empty record as a cashier', () => {
    expect(normalizeEmployeeRecord(null, 'str-7k2q')).toEqual({
      nik: '1001',
      name: 'Kasir',
      pin: '',
      role: 'KASIR',
      shift: 'Shift 1',
      storeId: 'STR-7K2Q',
      isActive: true,
      status: 'ACTIVE',
      ...getDefaultPermissionsByRole('KASIR'),
      createdAt: NOW,
      updatedAt: NOW,
    })
  })

  // Without the option a stored update time survives, so merely reading a record doesn't make it
  // look newer.
  test('stamps the update only when told to', () => {
    const employee = { createdAt: '2026-01-01T00:00:00Z', updatedAt: '2026-02-01T00:00:00Z' }
    expect(normalizeEmployeeRecord(employee).updatedAt).toBe('2026-02-01T00:00:00Z')
    expect(normalizeEmployeeRecord(employee, '', { touchUpdatedAt: true }).updatedAt).toBe(NOW)
  })

  // With only `can_void` stored, a KASIR may void but not return, and the combined right becomes
  // true because one of the two is. With `canVoidRetur` false and `canVoid` true, the single right
  // wins for voids and the combined one still decides returns.
  test.each([
    [
      { role: 'ACOS', canVoidRetur: false },
      { canVoidRetur: false, canVoid: false, canRetur: false },
    ],
    [{ can_void: true }, { canVoidRetur: true, canVoid: true, canRetur: false }],
    [
      { canVoidRetur: false, canVoid: true },
      { canVoidRetur: false, canVoid: true, canRetur: false },
    ],
    [
      { role: 'ACOS', canVoid: false, canRetur: false },
      { canVoidRetur: false, canVoid: false, canRetur: false },
    ],
    [
      { permissions: { canKasbon: true }, can_so: true },
      { canKasbon: true, canStockOpname: true },
    ],
    [{ canKasbon: false, can_kasbon: true }, { canKasbon: false }],
  ])('%j has the rights %j', (employee, rights) => {
    expect(normalizeEmployeeRecord(employee)).toMatchObject(rights)
  })

  // NIK 1000 turns the KASIR into an owner. When the stored rights are kept, `canKasbon` stays
  // false, and `canViewFinancials`, of which nothing is stored, still comes from the owner's
  // defaults.
  test('the owner has every right, unless the stored ones are to be kept', () => {
    const owner = { nik: '1000', role: 'KASIR', canKasbon: false }
    expect(normalizeEmployeeRecord(owner)).toMatchObject({ role: 'OWNER', canKasbon: true, canViewFinancials: true })
    expect(normalizeEmployeeRecord(owner, '', { forceOwnerPermissions: false })).toMatchObject({
      canKasbon: false,
      canViewFinancials: true,
    })
  })

  // Either the flag or the status can make someone inactive. Of two flags that disagree,
  // `isActive` is read before `is_active`.
  test.each([
    [{ isActive: false, status: 'ACTIVE' }, false],
    [{ active: false }, false],
    [{ status: ' Inactive ' }, false],
    [{ isActive: true, is_active: false }, true],
    [{ status: 'ACTIVE' }, true],
  ])('%j is active: %s', (employee, isActive) => {
    expect(normalizeEmployeeRecord(employee).isActive).toBe(isActive)
  })
})

// An owner gets all 11 rights. A KEPALA TOKO lacks the financials and the staff, which leaves 9,
// and any role not known here keeps only `canBlindKlerk`.
test.each([
  ['COS', 11],
  ['kepala toko', 9],
  ['SUPERVISOR', 1],
  [undefined, 1],
])('the role %s starts with %d rights', (role, count) => {
  expect(Object.values(getDefaultPermissionsByRole(role)).filter(Boolean)).toHaveLength(count)
})
