/*
 * Tests what staff.ts makes of the stored employee list, both its permission answers and what it
 * leaves out. Storage is written before the calls because the functions read it again each time.
 */
import { expect, test } from 'vitest'
import { STORAGE_KEYS } from '../../domain/index.js'
import { writeStorageItem } from '../../store/disk/key_value.js'
import { checkStaffPermission, getOwnerEmployees } from './staff.js'

/**
 * NIK 1000 is stored as KASIR but comes back as OWNER, so it passes even for a made-up flag. The
 * text 'yes' is not a boolean and grants nothing.
 */
const STAFF = JSON.stringify([
  { nik: '1000', role: 'KASIR', pin: '123456' },
  { nik: '1001', role: 'GUDANG', canVoid: true, canDiscount: true, canKlerk: 'yes' },
  { nik: '1002', role: 'KEPALA TOKO', status: 'INACTIVE' },
  null,
])

test.each([
  ['1000', 'anything', true],
  ['1001', 'canVoid', true],
  ['1001', 'canDiscount', true],
  ['1001', 'canKlerk', false],
  ['1001', 'canViewFinancials', false],
  ['1002', 'canVoid', false],
])('NIK %s has %s: %s', (nik, flag, isAllowed) => {
  writeStorageItem(STORAGE_KEYS.EMPLOYEES, STAFF)
  expect(checkStaffPermission(nik, flag)).toBe(isAllowed)
})

test('the employees come without their PINs, and a broken list is an empty one', () => {
  writeStorageItem(STORAGE_KEYS.EMPLOYEES, STAFF)
  expect(getOwnerEmployees().map(({ role }) => role)).toEqual(['OWNER', 'KASIR'])
  expect(JSON.stringify(getOwnerEmployees())).not.toContain('123456')
  writeStorageItem(STORAGE_KEYS.EMPLOYEES, '[{')
  expect(getOwnerEmployees()).toEqual([])
})
