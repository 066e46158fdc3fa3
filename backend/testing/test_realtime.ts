import { RealtimeClient } from '@supabase/realtime-js'
import { onTestFinished } from 'vitest'
import type { TestClient } from './test_client.js'

/** The published realtime client with the key and token of a device, until the test ends. */
export async function realtimeOf({ url, key, token }: TestClient): Promise<RealtimeClient> {
  const client = new RealtimeClient(`${url.replace('http', 'ws')}/realtime/v1`, {
    params: { apikey: key },
    vsn: '1.0.0',
  })
  onTestFinished(async () => {
    await client.removeAllChannels()
  })
  await client.setAuth(token)
  return client
}
