/*
 * Checks where the receipt's texts and the cashier's name come from, with live settings, stored
 * settings and single localStorage keys holding different values, so that the printed text tells
 * which source won.
 */
import { expect, test } from 'vitest'
import { STORE_ID, STORE_NAME, testShop } from '../../test/support/shop.js'
import { resolveEffectiveCashierName, resolveEffectiveReceiptProfile } from './receipt_profile.js'

test('each text of the profile comes from the first place that has it', async () => {
  const { pos } = await testShop({ settings: { storeTagline: 'Murah', storePhone: '0811' } })
  localStorage.setItem('drovi_pos_owner_address', 'Jl. Lama 1')
  // Changes the live settings alone. The emptied phone falls back to the stored 0811, while the
  // emptied tagline stays empty. The demo name and the id "str-001" are passed over for the shop's
  // own.
  Object.assign(pos.settings, { storeName: 'Toko Demo Velmoran', storeTagline: '', storePhone: '' })
  expect(
    resolveEffectiveReceiptProfile({ receiptFooter: ' Sampai jumpa ', storeName: ' ', storeId: 'str-001' }),
  ).toEqual({
    storeName: STORE_NAME,
    storeTagline: '',
    storeAddress: 'Jl. Lama 1',
    storePhone: '0811',
    receiptFooter: 'Sampai jumpa',
    storeId: STORE_ID,
  })

  localStorage.clear()
  // Settings that aren't valid JSON must count as none, so the defaults appear and nothing throws.
  localStorage.setItem('drovi_pos_settings', '{broken')
  Object.assign(pos, { settings: {}, license: null })
  expect(resolveEffectiveReceiptProfile()).toMatchObject({
    storeName: 'VELMORAN DUZUD',
    receiptFooter: expect.stringContaining('kunjungan Anda!'),
  })
})

test.for([
  ['a name as it is', ' Ani ', '1002', 'Ani'],
  ['the holder of the shift, by NIK', 'KASIR', '1002', 'Dewi'],
  ['the holder of the shift, by name', '', 'Joko', 'Joko'],
  ['the placeholder when nobody is known', 'KASIR', '9999', 'KASIR'],
])('the cashier line takes %s', async ([, given, shiftCashier = '', printed]) => {
  // With nobody signed in and only the placeholder in the settings, the shift's key decides.
  await testShop({ user: null, settings: { cashierName: 'Kasir' } })
  localStorage.setItem('drovi_pos_active_shift_cashier', shiftCashier)
  expect(resolveEffectiveCashierName(given)).toBe(printed)
})
