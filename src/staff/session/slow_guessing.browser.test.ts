/*
 * Checks how wrong PINs slow down further tries, at the sign-in and in the approval dialog. The
 * clock stands still and is moved by hand, so a wait ends exactly when a test says so.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { approveAs, mountPage, signInAs, textOf } from '../../../test/support/page.js'
import { cashier, owner, reloadShop, storeHead, testShop } from '../../../test/support/shop.js'
import { withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { lockCashierScreen } from './screen_lock.js'

const WAIT = /^Terlalu banyak PIN salah. Coba lagi dalam \d+ detik.$/
const other = { ...cashier, nik: '1003', name: 'Tono', pin: '3333' }

function stopClock(): void {
  // Timers stay real, since only the date decides whether a wait is over.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
}

const tenSecondsLater = () => vi.setSystemTime(Date.now() + 10_000)

test('after five wrong PINs a cashier waits ten seconds for the next, and nobody else does', async () => {
  stopClock()
  await testShop({ user: null, employees: [owner, cashier, other] })
  mountPage()
  for (let tries = 0; tries < 5; tries++) await signInAs({ ...cashier, pin: '0000' })
  // The fifth miss still gets the usual refusal; the wait meets the try after it.
  expect(textOf('login-error-msg')).not.toMatch(WAIT)
  // The count has to outlast a reload, or reloading would end the wait.
  await reloadShop()
  // The one who guesses knows their own.
  await signInAs(other)
  expect(pos.currentUser?.nik).toBe(other.nik)
  lockCashierScreen()
  // The PIN is right this time, but it is refused until the wait is over.
  await signInAs(cashier)
  expect(textOf('login-error-msg')).toMatch(WAIT)

  tenSecondsLater()
  // One more miss after the wait starts the next at once, without another five tries.
  await signInAs({ ...cashier, pin: '0000' })
  await signInAs(cashier)
  expect(textOf('login-error-msg')).toMatch(WAIT)
  tenSecondsLater()
  await signInAs(cashier)
  expect(pos.currentUser?.nik).toBe(cashier.nik)
})

test('approvals wait as well, whoever is chosen in the list, until the official types the right PIN', async () => {
  stopClock()
  await testShop()
  mountPage()
  const run = vi.fn()
  const ask = () => withRight({ action: 'CASH_DROP', prompt: 'Setor' }, run)
  await ask()
  // The misses are spread over two officials, three and two, yet they add up to one count.
  for (const chosen of [owner, storeHead, owner, storeHead, owner]) {
    await expect(approveAs({ ...chosen, pin: '0000' })).rejects.toThrow('salah!')
  }
  await expect(approveAs(storeHead)).rejects.toThrow('Terlalu banyak PIN salah')
  tenSecondsLater()
  await approveAs(storeHead)
  await ask()
  // The right PIN has cleared the count, so a single miss brings no wait.
  await expect(approveAs({ ...storeHead, pin: '0000' })).rejects.toThrow('salah!')
  await approveAs(storeHead)
  expect(run).toHaveBeenCalledTimes(2)
})
