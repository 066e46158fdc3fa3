/*
 * Checks session permissions as tables of user, action and answer: first what role and own record
 * give, then what a supervisor's approval or unlocked figures add.
 */
import { expect, it } from 'vitest'
import { isPermittedInSession } from './session_permissions.js'

const nothingApproved = { financialsUnlocked: false, supervisorApprovedActions: new Set<string>() }
const cashier = { nik: '1002', role: 'KASIR' }
const lead = { nik: '1003', role: 'Kepala Toko' }

// The first two users pass on their role as `normalizeRole` reads it together with the `nik`. For
// the others, a right set to false beats being lead, except for `CASH_DROP`, which a lead has
// regardless.
it.each([
  [{ nik: '1000', role: 'KASIR' }, 'MANUAL_STOCK_ADJUST', true],
  [{ nik: '1004', role: 'cos' }, 'VIEW_FINANCIALS', true],
  [{ ...lead, canManageProducts: true }, 'MANUAL_STOCK_ADJUST', false],
  [cashier, 'BLIND_KLERK', true],
  [{ ...cashier, canBlindKlerk: false }, 'BLIND_KLERK', false],
  [cashier, 'STOCK_OPNAME', false],
  [lead, 'STOCK_OPNAME', true],
  [{ ...lead, canStockOpname: false }, 'STOCK_OPNAME', false],
  [{ ...lead, canVoidRetur: false }, 'RETURN', false],
  [{ ...lead, canVoidRetur: false }, 'CASH_DROP', true],
  [{ ...cashier, canRetur: true }, 'CASH_DROP', true],
  [{ ...cashier, canVoidRetur: false, canVoid: true }, 'VOID_TRANSACTION', false],
  [lead, 'SYSTEM_SETTINGS', false],
  [lead, 'VIEW_FINANCIALS', false],
])('%o and %s: %s', (user, action, permitted) => {
  expect(isPermittedInSession(user, action, nothingApproved)).toBe(permitted)
})

// An approval covers its own action, and the two kasbon codes cover each other. Financial figures
// and actions without an entry in the table can't be approved this way.
it.each([
  ['STOCK_OPNAME', 'STOCK_OPNAME', true],
  ['MANAGE_KASBON', 'KASBON', true],
  ['STOCK_OPNAME', 'STOCK_WASTE', false],
  ['VIEW_FINANCIALS', 'VIEW_FINANCIALS', false],
  ['MANUAL_STOCK_ADJUST', 'MANUAL_STOCK_ADJUST', false],
])("a supervisor's approval of %s permits %s: %s", (approved, action, permitted) => {
  const approvals = { ...nothingApproved, supervisorApprovedActions: new Set([approved]) }
  expect(isPermittedInSession(cashier, action, approvals)).toBe(permitted)
})

it('shows financial figures once they are unlocked', () => {
  expect(isPermittedInSession(cashier, 'VIEW_FINANCIALS', { ...nothingApproved, financialsUnlocked: true })).toBe(true)
})
