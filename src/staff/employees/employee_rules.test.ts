/*
 * Pins down the planning rules for staff records without a page or a store. Forms are run against
 * a small staff list holding an owner, a cashier and a dismissed employee, and the resulting plan
 * or refusal is compared. Since toMatchObject ignores extra properties, each case names only what
 * it is about.
 */
import { expect, test } from 'vitest'
import { cashier, owner, storeHead } from '../../../test/support/samples.js'
import { countActivePermissions, nextNik, planEmployee, withActivity } from './employee_rules.js'

/**
 * Inactive, so NIK 1005 is free to be used again; the phone is there to show whether a new holder
 * inherits it.
 */
const dismissed = withActivity({ ...storeHead, nik: '1005', name: 'Lama', phone: '0811' }, false)
const STAFF = [owner, cashier, dismissed]

// Each row holds the form, the NIK being edited and the expected text. ' 1001' is trimmed before
// the comparison, so it still collides with Sari.
test.each([
  [{ nik: '1003', name: 'Tono' }, null, '⚠️ NIK, PIN kasir, dan Nama Karyawan wajib diisi!'],
  [{ nik: '1003', name: 'Tono', pin: '1' }, null, '⚠️ PIN karyawan wajib berupa 4-8 digit angka!'],
  [{ nik: '1001', name: 'Sari', pin: 'abcd' }, '1001', '⚠️ PIN karyawan wajib berupa 4-8 digit angka!'],
  [{ nik: '1001', name: ' ' }, '1001', '⚠️ NIK dan Nama Karyawan wajib diisi!'],
  [{ nik: '1009', name: 'Tono' }, '1009', '⚠️ Karyawan yang ingin diedit tidak ditemukan!'],
  [{ nik: ' 1001', name: 'Tono', pin: '3333' }, null, '⚠️ NIK "1001" sudah digunakan oleh Sari!'],
  [{ nik: '1000', name: 'Sari' }, '1001', '⚠️ NIK "1000" sudah digunakan oleh Budi!'],
])('%o while editing %s is refused', (form, editingNik, text) => {
  expect(planEmployee(form, editingNik, STAFF)).toMatchObject({ text })
})

test('a new employee under a former NIK inherits nothing', () => {
  // With editingNik null there is no edited record to copy from, and the holder of 1005 is
  // inactive, so it blocks nothing.
  const plan = planEmployee({ nik: '1005', name: 'Tono', pin: '3333' }, null, STAFF)
  expect(plan).toMatchObject({ records: [{ isActive: true, role: 'KASIR', pin: '3333', canVoid: false }] })
  expect(plan).not.toHaveProperty('employee.phone')
})

test('a changed NIK keeps the PIN and retires the old NIK', () => {
  expect(planEmployee({ nik: '1005', name: 'Sari' }, '1001', STAFF)).toMatchObject({
    records: [
      { nik: '1005', pin: cashier.pin, status: 'ACTIVE' },
      { nik: '1001', pin: '', status: 'INACTIVE' },
    ],
  })
})

test('NIKs are numbered on from the highest', () => {
  // An empty list starts from 1000 and gives 1001. '1003x' is read as 1003 and 'A9999' as 0, so
  // the next one is 1004.
  expect([
    nextNik([]),
    nextNik([
      { ...cashier, nik: '1003x' },
      { ...cashier, nik: 'A9999' },
    ]),
  ]).toEqual(['1001', '1004'])
})

test('voids and returns count as one right', () => {
  // canVoid and canRetur fold into canVoidRetur, so both together add one.
  expect([owner, { canVoid: true, canRetur: true }, null].map(countActivePermissions)).toEqual([9, 1, 0])
})
