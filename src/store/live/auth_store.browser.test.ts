/*
 * Checks that the sign-in store, `pos` and the device's key-value storage agree with each other
 * through a reload, a shift and a logout. The cases use the shared instance, except the last,
 * which builds a store of its own on a Map.
 */
import { beforeEach, expect, it } from 'vitest'
import { reloadShop, testShop } from '../../../test/support/shop.js'
import { normalizeEmployeeRecord } from '../../domain/index.js'
import { readJson } from '../disk/key_value.js'
import { pos } from '../state/pos.js'
import { AuthStore, authStore as auth } from './auth_store.js'

const ani = normalizeEmployeeRecord({ nik: '1002', name: 'Ani', role: 'KASIR' })

// Each case starts with nobody signed in.
beforeEach(async () => {
  await testShop({ user: null })
})

// The stored text goes through parseInt, not through a JSON parser: '2' gives 2, while text that
// starts with a brace gives NaN and so falls back to 1.
it.each([
  ['2', 2],
  ['{"status":"OPEN","shift":"3"}', 1],
])('reads the stored shift %s as shift %i', async (stored, shift) => {
  localStorage.setItem('drovi_pos_active_shift', stored)
  localStorage.setItem('drovi_pos_terminal_slot', 'K2')
  await reloadShop()
  expect(auth.getState()).toMatchObject({ activeShift: { shift }, isShiftOpen: true, terminalSlot: 'K2' })
})

it('opens a shift in the form that the till and a reload read', () => {
  auth.setCurrentUser(ani)
  auth.openShift({ shift: '2', initialCash: 200_000 })
  // The store counts shifts as numbers, whereas `pos` and the device hold the same shift as the
  // string '2'.
  expect(auth.getActiveShift()).toMatchObject({ shift: 2, status: 'OPEN', cashierNik: '1002', cashierName: 'Ani' })
  expect(pos.activeShift).toMatchObject({ shift: '2', status: 'OPEN', cashierNik: '1002', initialCash: 200_000 })
  expect(readJson('drovi_pos_active_shift')).toEqual(pos.activeShift)

  auth.closeShift()
  expect([auth.isShiftOpen(), pos.activeShift, localStorage.getItem('drovi_pos_active_shift')]).toEqual([
    false,
    null,
    null,
  ])
})

it('forgets the user and every approval at logout', () => {
  auth.setCurrentUser(ani)
  auth.unlockFinancials()
  auth.authorizeSupervisorAction('STOCK_WASTE')
  expect([auth.hasRole('owner', 'kasir'), auth.hasPermission('STOCK_WASTE'), pos.currentUser]).toEqual([
    true,
    true,
    ani,
  ])
  // The unlock is mirrored in a global flag, which has to follow the store in both directions.
  expect(Reflect.get(globalThis, 'financialsTempUnlocked')).toBe(true)

  auth.logout()
  expect([auth.isAuthenticated(), auth.hasPermission('BLIND_KLERK'), pos.currentUser]).toEqual([false, false, null])
  expect(Reflect.get(globalThis, 'financialsTempUnlocked')).toBe(false)
  // Without a user every permission is refused, so somebody must sign in again to show that the
  // approvals were really cleared.
  auth.setCurrentUser(ani)
  expect([auth.hasPermission('STOCK_WASTE'), auth.hasPermission('VIEW_FINANCIALS')]).toEqual([false, false])
})

it('reads and writes the key-value store that it is given', () => {
  const given = new Map([['drovi_pos_terminal_slot', 'K2']])
  const own = new AuthStore({
    getItem: (key) => given.get(key) ?? null,
    setItem: (key, value) => void given.set(key, value),
    removeItem: (key) => void given.delete(key),
  })
  // The entries are evaluated in order: the slot as restored, the result of the change, then what
  // the Map holds afterwards.
  const slots = [own.terminalSlot, own.setTerminalSlot('k3'), given.get('drovi_pos_terminal_slot')]
  expect([slots, localStorage.getItem('drovi_pos_terminal_slot')]).toEqual([['K2', 'K3', 'K3'], null])
})
