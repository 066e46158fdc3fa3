/*
 * Checks both ways in which a right is decided: by the checker when there is one, and otherwise by
 * the user's role and stored rights. The checker cases make sure that its answer is final and that
 * a checker that throws gives no right.
 */
import { describe, expect, test } from 'vitest'
import { canViewFinancialsFor, isActionPermitted } from './access.js'

function failingChecker(): boolean {
  throw new Error('no rights table')
}

describe('isActionPermitted', () => {
  // NIK 1000 makes even a KASIR an owner. The stored `canManageEmployees` and `canVoid` change
  // nothing here, because without a checker only `VIEW_FINANCIALS` looks at a stored right.
  test.each([
    [{ role: 'OWNER' }, 'MANAGE_EMPLOYEES', true],
    [{ role: ' cos ' }, 'OPEN_OWNER_DASHBOARD', true],
    [{ role: 'SUPER_ADMIN' }, 'MANUAL_STOCK_ADJUST', true],
    [{ role: 'KASIR', nik: '1000' }, 'MANAGE_EMPLOYEES', true],
    [{ role: 'KEPALA TOKO' }, 'VOID_ITEM', true],
    [{ role: 'ACOS' }, 'VOID_ITEM', true],
    [{ role: 'KEPALA TOKO', canManageEmployees: true }, 'MANAGE_EMPLOYEES', false],
    [{ role: 'KEPALA TOKO' }, 'VIEW_FINANCIALS', false],
    [{ role: 'CREW', canViewFinancials: true }, 'VIEW_FINANCIALS', true],
    [{ role: 'KASIR', canVoid: true }, 'VOID_ITEM', false],
    [null, 'VOID_ITEM', false],
  ])('%o may %s on a page without rights table: %s', (user, action, expected) => {
    expect(isActionPermitted(user, action)).toBe(expected)
  })

  test('leaves the answer to the checker', () => {
    const checker = (user: { nik: string }, action: string) => user.nik === '7' && action === 'VOID_ITEM'
    expect(isActionPermitted({ nik: '7' }, 'VOID_ITEM', checker)).toBe(true)
    // NIK 1000 passed as an owner above, but gains nothing once a checker has said no.
    expect(isActionPermitted({ nik: '1000' }, 'VOID_ITEM', checker)).toBe(false)
    expect(isActionPermitted({ nik: '1000' }, 'VOID_ITEM', failingChecker)).toBe(false)
  })
})

describe('canViewFinancialsFor', () => {
  // An ACOS needs the stored right to see the financials, while an owner doesn't.
  test.each([
    [{ role: 'COS' }, true],
    [{ role: 'KASIR', nik: '1000' }, true],
    [{ role: 'ACOS' }, false],
    [{ role: 'ACOS', canViewFinancials: true }, true],
    [undefined, false],
  ])('%o on a page without checker: %s', (user, expected) => {
    expect(canViewFinancialsFor(undefined, user)).toBe(expected)
  })

  test('leaves the answer to the checker', () => {
    expect(canViewFinancialsFor(() => true, undefined)).toBe(true)
    // Even an owner is refused when the checker fails, since there is no falling back on the role.
    expect(canViewFinancialsFor(failingChecker, { role: 'OWNER' })).toBe(false)
  })
})
