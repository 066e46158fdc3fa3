import { expect, test, vi } from 'vitest'
import { TEST_STORE, testBackend } from '../../../test/support/backend.js'
import { click, mountPage, signInAs, textOf } from '../../../test/support/page.js'
import { cashier, owner, reloadShop, STORE_ID, testShop } from '../../../test/support/shop.js'
import { pinMatches, STORAGE_KEYS } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { getOwnerFallbackPins } from '../owner_pin.js'
import { lockCashierScreen } from './screen_lock.js'

test("a cashier's PIN from another device is confirmed once and then works offline", async () => {
  const { primary } = await testBackend()
  await primary.insert('employees', [{ store_id: STORE_ID, nik: cashier.nik, pin: '8642' }])
  await testShop({ user: null, employees: [owner, { ...cashier, pin: '' }] })
  await lookup('storeAuthService')?.reauthenticateWithPin(STORE_ID, TEST_STORE.pin)
  mountPage()
  click('.kl-pay-btn')
  await signInAs({ ...cashier, pin: '0000' })
  expect(textOf('login-error-msg')).toContain('PIN keamanan salah!')
  await signInAs({ ...cashier, pin: '8642' })
  expect(pinMatches('8642', pos.currentUser?.pin)).toBe(true)

  await reloadShop()
  expect(pos._employeesDirty).toBe(false)
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  lockCashierScreen()
  await signInAs({ ...cashier, pin: '8642' })
  expect(pos.currentUser?.nik).toBe(cashier.nik)
})

test("the store's PIN, changed elsewhere, becomes the owner's", async () => {
  await testBackend()
  await testShop({
    user: null,
    employees: [{ ...owner, pin: '0101' }],
    storage: { [STORAGE_KEYS.LICENSE]: { storeId: STORE_ID, pin: '0101' } },
  })
  mountPage()
  click('.kl-pay-btn')
  await signInAs({ ...owner, pin: TEST_STORE.pin })
  expect(new Set([pos.currentUser?.pin, ...getOwnerFallbackPins()])).toEqual(new Set([TEST_STORE.pin]))
})
