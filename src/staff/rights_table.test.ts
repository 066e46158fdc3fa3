/*
 * Checks `hasPermissionForAction` row by row: who asks, their record, the action and the expected
 * answer.
 */
import { expect, test } from 'vitest'
import { hasPermissionForAction } from './rights_table.js'

/**
 * Neither record has a flag, so used as they are they show what the role alone gives; a row that
 * spreads one adds the flags under test.
 */
const LEAD = { role: 'KEPALA TOKO', nik: '1001' }
const CASHIER = { role: 'KASIR', nik: '1002' }

// The first present flag decides: `canVoidRetur: false` beats `canVoid: true`, and a `null` counts
// as present and refuses. `CASH_DROP` has no flags, so there the role decides.
test.each([
  ['nobody', undefined, 'VOID_ITEM', false],
  ['an owner by an older name', { role: 'cos' }, 'OPEN_OWNER_DASHBOARD', true],
  ['an owner', { role: 'OWNER' }, 'ANYTHING', true],
  ['the owner account as a cashier', { role: 'KASIR', nik: 1000 }, 'MANUAL_STOCK_ADJUST', true],
  ['a store head', LEAD, 'ANYTHING', false],
  ['a store head', LEAD, 'CASH_DROP', true],
  ['a store head', LEAD, 'VIEW_FINANCIALS', false],
  ['a store head', LEAD, 'OPEN_OWNER_DASHBOARD', false],
  ['a store head without the right', { ...LEAD, canKasbon: null }, 'MANAGE_KASBON', false],
  ['a cashier', CASHIER, 'BLIND_KLERK', true],
  ['a cashier', CASHIER, 'VOID_ITEM', false],
  ['a cashier', { ...CASHIER, canManageProducts: true }, 'MANAGE_PRODUCTS', true],
  ['a cashier whatever the flags say', { ...CASHIER, canVoidRetur: true }, 'CASH_DROP', false],
  ['a cashier whose combined right is off', { ...CASHIER, canVoidRetur: false, canVoid: true }, 'VOID_ITEM', false],
  ['a cashier with the older single right', { ...CASHIER, canReturn: true }, 'RETUR', true],
])('%s (%o) asks for %s: %s', (_who, user, action, expected) => {
  // Untyped, as an embedder calls it.
  expect(Reflect.apply(hasPermissionForAction, undefined, [user, action])).toBe(expected)
})
