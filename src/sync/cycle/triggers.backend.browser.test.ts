/*
 * Takes both backends down so that sign-in fails and the mirror becomes the active endpoint, then
 * brings them back and checks that a sale made meanwhile lands in the primary's table.
 */
import { expect, test, vi } from 'vitest'
import { kopi } from '../../../test/support/shop.js'
import { sellPastScreens, syncedShop } from '../../../test/support/sync.js'
import { connectionManager } from '../connection/connection_manager.js'
import { storeAuthService } from '../connection/store_auth.js'
import { syncToSupabase } from './sync_cycle.js'
import { startAutoSyncTimer } from './triggers.js'

test('when the line is back, the first cycle signs in to the primary, whatever has failed without it', async () => {
  const { primary, mirror } = await syncedShop()
  await Promise.all([primary.loseRequests({ path: '/rest/' }), mirror.loseRequests({ path: '/rest/' })])
  storeAuthService.clear()
  expect(await storeAuthService.silentLogin()).toBe(false)
  expect(await connectionManager.resolveActiveEndpoint(true)).toMatchObject({ isMirror: true })
  await Promise.all([primary.recover(), mirror.recover()])
  const id = await sellPastScreens(kopi, 1)

  // Timers that these calls set belong to the fake clock and are dropped with it, so the explicit
  // syncToSupabase below is the first cycle.
  vi.useFakeTimers()
  startAutoSyncTimer()
  dispatchEvent(new Event('online'))
  vi.useRealTimers()
  expect(await syncToSupabase()).toMatchObject({ success: true })
  expect(await primary.rows('transactions')).toMatchObject([{ id }])
})
