/*
 * Starts a session guard where both the store's channel and the tab channel throw, and expects it
 * to become the till regardless.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { testShop } from '../../../test/support/shop.js'
import { supabaseClient } from '../connection/rest_client.js'
import { SessionGuardService } from './session_guard.js'

function refuse(): never {
  throw new DOMException('The operation is insecure.', 'SecurityError')
}

test('a tab whose channels are refused is the till all the same', async () => {
  await testShop()
  const guard = new SessionGuardService()
  const channel = vi.spyOn(supabaseClient, 'channel').mockImplementation(refuse)
  vi.stubGlobal('BroadcastChannel', refuse)
  onTestFinished(() => {
    guard.stopAllTimers()
    channel.mockRestore()
    vi.unstubAllGlobals()
  })
  await guard.init()
  // The one call shows that the guard went on to the store's channel after the tab channel had
  // failed.
  expect([guard.isPrimaryInstance, guard.localTabChannel, channel.mock.calls.length]).toEqual([true, null, 1])
})
