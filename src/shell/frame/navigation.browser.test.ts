/*
 * Drives a new router in each test and looks at the tabs it shows, the global entry points it
 * calls and the timers it sets. Stubbed globals report to one shared spy, each with its name in
 * front, so a single list tells who was called and in which order. Time is faked, so that delays
 * pass at once and the clock's texts can be foretold.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { mountPage } from '../../../test/support/page.js'
import { testShop } from '../../../test/support/shop.js'
import { isShown, openModal } from '../dialogs/overlays.js'
import { NavigationRouterService } from './navigation.js'

const calls = vi.fn()

function publishForTest(...names: string[]): void {
  for (const name of names) vi.stubGlobal(name, (...args: unknown[]) => calls(name, ...args))
}

const text = (id: string) => document.getElementById(id)?.textContent
const shownTabs = () => [...document.querySelectorAll('main > :not(.hidden)')].map(({ id }) => id)

let router: NavigationRouterService

beforeEach(async () => {
  await testShop()
  mountPage()
  // A Sunday, one second before the 06.05.10 that the clock test expects. That text is local time,
  // so it holds on a device in the zone +07:00.
  vi.useFakeTimers({ now: new Date('2026-07-05T06:05:09+07:00') })
  calls.mockClear()
  // Not the shared instance: a new one has no running clock, and its flags are still unset.
  router = new NavigationRouterService()
})

afterEach(() => {
  // Before the real timers return, as the interval's id belongs to the faked ones.
  router.stopLiveClockTimer()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

describe('switchTab', () => {
  test('shows one tab and refreshes it, also when one of its parts fails', () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    publishForTest('renderEmployeeTable')
    vi.stubGlobal('loadSettingsToForm', () => {
      throw new Error('rusak')
    })
    router.switchTab('tab-settings')
    expect(shownTabs()).toEqual(['tab-settings'])
    expect(document.getElementById('pos-mobile-bottom-bar')?.classList.contains('hidden')).toBe(true)
    // The part that throws doesn't keep the other from being called.
    expect(calls.mock.calls).toEqual([['renderEmployeeTable']])
  })

  test('finds the reports through their screen when the entry point is missing', () => {
    vi.stubGlobal('renderReports', undefined)
    vi.stubGlobal('reportsScreen', { renderReports: () => calls('reportsScreen') })
    router.switchTab('tab-reports')
    expect(calls.mock.calls).toEqual([['reportsScreen']])
  })
})

test('the clock runs once, and writes the date beside the time where it has no place of its own', () => {
  router.startLiveClockTimer()
  router.startLiveClockTimer()
  // Both starts leave one interval, because the second finds the first one's id.
  expect(vi.getTimerCount()).toBe(1)
  vi.advanceTimersByTime(1_000)
  expect([text('live-date'), text('live-clock')]).toEqual(['Min, 05 Jul', '06.05.10'])
  document.getElementById('live-date')?.remove()
  router.updateLiveClock()
  expect(text('live-clock')).toBe('Min, 05 Jul • 06.05.10')
})

describe('the start', () => {
  test.each([
    ['a signed-in store', { storeId: 'TOKO1' }, 1],
    ['no store', null, 0],
  ])('with %s', (_name, account, morningSyncs) => {
    publishForTest('checkStoreLoginOnStartup', 'renderPosCart', 'triggerSmartMorningSync')
    vi.stubGlobal('getStoredStoreAccount', () => account)
    document.body.insertAdjacentHTML('beforeend', '<div id="app-splash-screen"></div>')
    router.switchTab('tab-reports')
    router.initApp()
    // The reports were opened before the start, so the till's tab can only come from the start
    // itself.
    expect(shownTabs()).toEqual(['tab-pos'])
    expect(calls).toHaveBeenCalledWith('checkStoreLoginOnStartup')
    // Beyond both delays of the start, 380 ms for the splash and 1,200 ms for the morning sync, so
    // a count of 0 means that the sync was never planned.
    vi.advanceTimersByTime(2_000)
    expect(document.getElementById('app-splash-screen')?.style.display).toBe('none')
    expect(calls.mock.calls.filter(([name]) => name === 'triggerSmartMorningSync')).toHaveLength(morningSyncs)
  })
})

test('the way back to the till closes the back office and the store account, and leaves a payment open', () => {
  const dialogs = ['vel-modal-kasbon', 'modal-store-account-info', 'modal-checkout']
  dialogs.forEach(openModal)
  router.ensurePosLandingView()
  expect(dialogs.filter(isShown)).toEqual(['modal-checkout'])
})

test('the first caller decides what F9 runs', () => {
  const [first, second] = [vi.fn(), vi.fn()]
  router.setupKeyboardShortcuts(first)
  router.setupKeyboardShortcuts(second)
  // Sent to the body and bubbling, since the shortcuts listen on the window.
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'F9', bubbles: true }))
  expect(first).toHaveBeenCalledTimes(1)
  expect(second).not.toHaveBeenCalled()
})
