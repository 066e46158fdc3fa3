/*
 * Opens, renews and ends the sessions of stores. A session pairs a signed token, which is checked
 * without being stored, with a random refresh token, whose hash is a row in the database. Ending
 * sessions therefore takes two steps: the refresh rows are deleted, and a cutoff time is recorded
 * against which identifyCaller holds the signed tokens of stores.
 */
import { randomBytes } from 'node:crypto'
import type { Transaction } from '@electric-sql/pglite'
import type { Endpoint } from '../database/endpoint.js'
import { digest } from './pins.js'
import { type Caller, invalidToken, type Token } from './tokens.js'

export interface Session extends Token {
  refresh_token: string
}

export async function openSession(endpoint: Endpoint, storeId: string, deviceId: string): Promise<Session> {
  // The clear text goes out in the returned session; the table gets only its hash.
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
  // Deleting and reading in one statement makes the token work once. A row without a device
  // matches any device; a row for device A does not match device B and stays.
  const { rows } = await endpoint.run((tx) =>
    tx.query<{ store_id: string }>(
      `delete from internal.refresh_tokens
       where token_hash = $1 and endpoint = $2 and coalesce(device_id, $3) = $3 returning store_id`,
      [hash(refreshToken), endpoint.name, deviceId],
    ),
  )
  return rows[0] && openSession(endpoint, rows[0].store_id, deviceId)
}

/** Whom a token speaks for. Raises for one whose session has been ended. */
export async function identifyCaller(endpoint: Endpoint, token: string): Promise<Caller> {
  const caller = await endpoint.tokens.verify(token)
  if (caller.role === 'store' && (await hasEnded(endpoint, caller))) throw invalidToken()
  return caller
}

/** Ends a store's sessions on both endpoints, but for those of one device. */
export async function endSessions(tx: Transaction, storeId: string, keptDevice: string): Promise<void> {
  // "Is not true" also covers rows without a device, where the comparison gives null and a plain
  // "not" would leave them in place.
  await tx.query(`delete from internal.refresh_tokens where store_id = $1 and (device_id = $2) is not true`, [
    storeId,
    keptDevice,
  ])
  // A store has one row, so a later ending overwrites the time and the kept device. Without a kept
  // device the column is null, which differs from the device of every verified token, so none is
  // exempt.
  await tx.query(
    `insert into internal.ended_sessions(store_id, ended_at, kept_device) values ($1, $2, nullif($3, ''))
     on conflict (store_id) do update set ended_at = excluded.ended_at, kept_device = excluded.kept_device`,
    [storeId, Date.now(), keptDevice],
  )
}

async function hasEnded(endpoint: Endpoint, { storeId, deviceId, issuedAt }: Caller): Promise<boolean> {
  // With an end at 1000 that keeps device A, a token issued at 900 is refused from device B but
  // accepted from A; one issued at 1001 is accepted from both.
  const { rows } = await endpoint.run((tx) =>
    tx.query(
      `select 1 from internal.ended_sessions where store_id = $1 and ended_at > $2 and kept_device is distinct from $3`,
      [storeId, issuedAt, deviceId],
    ),
  )
  return rows.length > 0
}

function hash(refreshToken: string): string {
  return digest(refreshToken).toString('hex')
}
