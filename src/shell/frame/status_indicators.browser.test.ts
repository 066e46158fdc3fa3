/*
 * Checks the header services by what they leave in the mounted page: the texts, and the tone kept
 * in a dot's `data-tone`. The printer answer and the toast are stubs on the global object, which
 * are taken away again after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { mountPage } from '../../../test/support/page.js'
import { testShop } from '../../../test/support/shop.js'
import { SystemStatusService } from './status_indicators.js'

const showToast = vi.fn()

beforeEach(async () => {
  await testShop()
  mountPage()
  // `mockClear` returns the mock itself, so the same function is stubbed each time with an empty
  // list of calls.
  vi.stubGlobal('showToast', showToast.mockClear())
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const text = (id: string) => document.getElementById(id)?.textContent
const tone = (id: string) => document.getElementById(id)?.dataset.tone

test('the clock turns with the day', () => {
  // In UTC this instant is still 17:00 on 4 August, so a date taken in UTC would show the day
  // before.
  vi.useFakeTimers({ now: new Date('2026-08-05T00:00:00+07:00') })
  // The till's own header has another clock.
  document.body.insertAdjacentHTML('beforeend', '<time id="header-clock"></time><time id="header-date"></time>')
  SystemStatusService.updateClock()
  expect([text('header-clock'), text('header-date')]).toEqual(['00:00:00', 'Rabu, 05 Agu 2026'])
})

test.each([
  ['online', '', 'ok', 'AUTO 30s'],
  ['online', '10:15', 'ok', '10:15'],
  ['syncing', '', 'warn', 'SYNC...'],
  ['entah', '', 'bad', 'OFFLINE'],
])('the cloud is shown as %s %s', (state, label, expectedTone, expectedLabel) => {
  // A state that is not known, such as `entah`, counts as offline.
  SystemStatusService.updateNetworkStatus(state, label)
  expect([tone('cloud-status-dot'), text('cloud-status-label')]).toEqual([expectedTone, expectedLabel])
})

test.each([
  [true, 'ok', ['Printer terhubung', 'success']],
  [false, 'bad', ['Gagal menyambungkan ke printer', 'error']],
])('a printer that is connected: %s, is told once', async (isConnected, expectedTone, toast) => {
  vi.stubGlobal('isBluetoothConnected', () => isConnected)
  const { triggerQuickPrinterReconnect } = SystemStatusService
  // The second call begins while the first is still in its pause and returns at once, so one toast
  // is expected, not two.
  await Promise.all([triggerQuickPrinterReconnect(), triggerQuickPrinterReconnect()])
  expect(tone('printer-status-dot')).toBe(expectedTone)
  expect(showToast.mock.calls).toEqual([toast])
})
