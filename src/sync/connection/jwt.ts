import { isPlainObject, type PlainRecord } from '../../domain/index.js'
import { isMirrorUrl } from './backend_url.js'

const MIRROR_ISSUER = 'supabase'
const PRIMARY_ISSUER = 'drovipos'

/** The JSON object in a base64url text of UTF-8; nothing for anything else. */
export function decodeBase64UrlJson(text: string): PlainRecord | undefined {
  const base64 = text.replaceAll('-', '+').replaceAll('_', '/').replace(/=+$/, '')
  if (!/^[A-Za-z0-9+/]+$/.test(base64)) return undefined
  try {
    const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))
    const value: unknown = JSON.parse(new TextDecoder().decode(bytes))
    return isPlainObject(value) ? value : undefined
  } catch {
    return undefined
  }
}

/** Whether the endpoint of the address issued the token. Its signature is that endpoint's business. */
export function isJwtMatchingHost(token: unknown, url: string): boolean {
  return claimsOf(token)?.iss === (isMirrorUrl(url) ? MIRROR_ISSUER : PRIMARY_ISSUER)
}

export function claimsOf(token: unknown): PlainRecord | undefined {
  const [, claims = ''] = /^[^.]+\.([^.]+)\.[^.]+$/.exec(typeof token === 'string' ? token : '') ?? []
  return decodeBase64UrlJson(claims)
}
