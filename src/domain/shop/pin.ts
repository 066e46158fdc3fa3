import { deployment } from '../base/deployment.js'
import { toTrimmedText } from '../base/fields.js'
import { sha256Pure } from './sha256.js'

/* The one policy for PINs: a credential is the PIN itself or its digest, so a stored PIN can be sealed at any time. */

export function pinDigest(pin: string): string {
  return sha256Pure(`${pin.trim()}${deployment.pinSalt}`)
}

export function isPinDigest(text: unknown): boolean {
  return typeof text === 'string' && /^[0-9a-f]{64}$/i.test(text.trim())
}

/** A PIN that somebody may choose for themselves or their staff: no longer than what the fields take that ask for it. */
export function isNewPin(text: string): boolean {
  return /^\d{4,8}$/.test(text)
}

export function pinMatches(entered: unknown, credential: unknown): boolean {
  const pin = toTrimmedText(entered)
  const expected = toTrimmedText(credential)
  if (pin === '' || expected === '') return false
  if (!isPinDigest(expected)) return pin === expected
  // Earlier versions stored digests without the salt.
  return [pinDigest(pin), sha256Pure(pin)].includes(expected.toLowerCase())
}

/** Whether two stored credentials stand for one PIN, sealed or not. Never for what was typed: it takes a digest. */
export function isSamePin(a: unknown, b: unknown): boolean {
  return toTrimmedText(a) === toTrimmedText(b) || pinMatches(a, b) || pinMatches(b, a)
}

export function matchesAnyPin(entered: unknown, credentials: Iterable<unknown>): boolean {
  for (const credential of credentials) if (pinMatches(entered, credential)) return true
  return false
}
