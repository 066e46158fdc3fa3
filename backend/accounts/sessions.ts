import { randomBytes } from 'node:crypto'
import type { Endpoint } from '../database/endpoint.js'
import { digest } from './pins.js'
import type { Token } from './tokens.js'

export interface Session extends Token {
  refresh_token: string
}

export async function openSession(endpoint: Endpoint, storeId: string, deviceId: string): Promise<Session> {
  const refreshToken = randomBytes(32).toString('base64url')
  await endpoint.run((tx) =>
    tx.query('insert into internal.refresh_tokens(token_hash, endpoint, store_id, device_id) values ($1, $2, $3, $4)', [
      hash(refreshToken),
      endpoint.name,
      storeId,
      deviceId || null,
    ]),
  )
  const token = await endpoint.tokens.issue('store', { store_id: storeId, device_id: deviceId })
  return { ...token, refresh_token: refreshToken }
}

/** A refresh token works once, on the device that it was given to; the new session brings the next one. */
export async function renewSession(
  endpoint: Endpoint,
  refreshToken: string,
  deviceId: string,
): Promise<Session | undefined> {
  const { rows } = await endpoint.run((tx) =>
    tx.query<{ store_id: string }>(
      `delete from internal.refresh_tokens
       where token_hash = $1 and endpoint = $2 and coalesce(device_id, $3) = $3 returning store_id`,
      [hash(refreshToken), endpoint.name, deviceId],
    ),
  )
  return rows[0] && openSession(endpoint, rows[0].store_id, deviceId)
}

function hash(refreshToken: string): string {
  return digest(refreshToken).toString('hex')
}
