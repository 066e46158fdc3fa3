/*
 * Drives the sync timers on a fake clock and counts the cycles they start. The first step of a
 * cycle is mocked with a promise that never settles, so a begun cycle holds its lock until a test
 * clears it.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { mountPage } from '../../../test/support/page.js'
import { testShop } from '../../../test/support/shop.js'
import { byId } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { connectionManager } from '../connection/connection_manager.js'
import { syncToSupabase, triggerBackgroundSync } from './sync_cycle.js'
import { syncState } from './sync_state.js'
import { updateCloudStatus } from './sync_store.js'
import { startAutoSyncTimer, stopAutoSync } from './triggers.js'

const label = () => byId('cloud-status-label').textContent
const pass = (seconds: number) => vi.advanceTimersByTime(seconds * 1_000)
/**
 * An online cycle asks for the endpoint once, so calls equal cycles; one that ends offline isn't
 * counted.
 */
const cycles = () => vi.mocked(connectionManager.resolveActiveEndpoint).mock.calls.length
const endCycle = () => Object.assign(syncState, { syncInFlight: false })

beforeEach(async () => {
  await testShop()
  mountPage()
  vi.useFakeTimers()
  // A cycle that has begun stands still at its first step, before any request.
  vi.spyOn(connectionManager, 'resolveActiveEndpoint').mockReturnValue(new Promise(() => {}))
  updateCloudStatus('online', 'Sync 14.05.09')
  onTestFinished(() => {
    stopAutoSync()
    endCycle()
    vi.restoreAllMocks()
    vi.useRealTimers()
  })
})

test('a burst of saves gives one cycle, after the last of them', () => {
  // With nothing pending, a silent cycle would return before it asks for the endpoint, and the
  // count would stay 0.
  pos._membersDirty = true
  for (const _ of [1, 2, 3, 4, 5]) {
    triggerBackgroundSync()
    pass(1)
  }
  expect(cycles()).toBe(0)
  // The last call came at 4 s and waits 1.5 s, so the cycle is due at 5.5 s; the loop ended at 5
  // s.
  pass(0.5)
  expect(cycles()).toBe(1)
})

test('an idle till counts down and pulls at every twentieth due point; a cycle stops the countdown', () => {
  startAutoSyncTimer()
  startAutoSyncTimer(2_000)
  pass(1)
  expect([label(), byId('cloud-status-indicator').title]).toEqual([
    '4s',
    expect.stringContaining('Next: 4s) • Sync 14.05.09'),
  ])
  // Due points fall at 5 s and every 30 s after, the twentieth at 5 + 19 * 30 = 575 s. This stops
  // at 574 s.
  pass(4 + 19 * 30 - 1)
  expect(cycles()).toBe(0)
  pass(40)
  expect([cycles(), label(), syncState.syncCountdownSeconds]).toEqual([1, 'SYNC...', 30])
  expect(byId('cloud-status-dot').dataset.tone).toBe('warn')
})

test('the till says when the line is gone, and pulls when it is back', async () => {
  const line = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  startAutoSyncTimer()
  pass(60)
  expect(label()).toBe('Koneksi Offline')
  expect(await syncToSupabase(false)).toEqual({ success: false, reason: 'NETWORK_OFFLINE' })
  expect([cycles(), label()]).toEqual([0, 'Internet Putus'])
  line.mockReturnValue(true)
  dispatchEvent(new Event('online'))
  pass(1.2)
  expect(cycles()).toBe(1)
})

test('coming back to the page pulls at most every three minutes', () => {
  startAutoSyncTimer()
  // The events fall at 0, 2, 173 and 194 s; only the last is more than 180 s after the first pull.
  // Clearing the lock each time shows that the interval, not a running cycle, holds the others
  // back.
  const counts = [1, 170, 20, 1].map((seconds) => {
    document.dispatchEvent(new Event('visibilitychange'))
    pass(1)
    endCycle()
    pass(seconds)
    return cycles()
  })
  expect(counts).toEqual([1, 1, 1, 2])
})
