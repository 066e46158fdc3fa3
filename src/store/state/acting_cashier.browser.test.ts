/*
 * Checks that a record made now carries the person, shift and terminal of the page's state, and
 * that the settings stand in while nobody is signed in.
 */
import { expect, it } from 'vitest'
import { storeHead, testShop } from '../../../test/support/shop.js'
import { STORAGE_KEYS } from '../../domain/index.js'
import { actingCashier } from './acting_cashier.js'
import { pos } from './pos.js'

it('names who is signed in, with the open shift and the terminal', async () => {
  await testShop({ user: storeHead, shift: { shift: '2' }, storage: { [STORAGE_KEYS.TERMINAL_SLOT]: 'K2' } })
  // The shift is stored as the bare "2"; its label gains the prefix when it is read.
  const shift = { shift: 'Shift 2', shiftOpenedAt: pos.activeShift?.openedAt }
  expect(actingCashier()).toEqual({ nik: '1002', name: 'Dewi', slot: 'K2', ...shift })
})

it('falls back on the settings while nobody is signed in', async () => {
  await testShop({ user: null, settings: { cashierNik: '7', cashierName: 'Ani', shiftName: 'Shift 3' } })
  expect(actingCashier()).toMatchObject({ nik: '7', name: 'Ani', shift: 'Shift 3', slot: 'K1' })
})
