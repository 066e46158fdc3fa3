/*
 * Checks who counts as the owner, by role or by the NIK 1000, and that the search for the active
 * owner goes past an inactive one.
 */
import { expect, test } from 'vitest'
import { normalizeEmployeeRecord } from './employee.js'
import { activeOwner, isOwner } from './owner.js'

// The NIK 1000 wins over the role KASIR, while a null employee has neither role nor NIK and so is
// no owner.
test.each([
  [{ role: 'OWNER', nik: '7' }, true],
  [{ role: 'KASIR', nik: '1000' }, true],
  [{ role: 'KEPALA TOKO', nik: '1001' }, false],
  [null, false],
])('isOwner(%j) is %s', (employee, expected) => {
  expect(isOwner(employee)).toBe(expected)
})

test('an owner who has left is passed over', () => {
  const employees = [
    { nik: '5', role: 'KASIR' },
    { nik: '6', role: 'OWNER', isActive: false },
    { nik: '7', role: 'OWNER' },
  ].map((employee) => normalizeEmployeeRecord(employee))
  expect(activeOwner(employees)?.nik).toBe('7')
})
