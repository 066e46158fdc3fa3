import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

const derive = promisify<string, Buffer, number, Buffer>(scrypt)
const KEY_LENGTH = 32

/** What a store may choose when it signs up or resets its PIN. */
export function isValidPin(pin: string): boolean {
  return /^\d{4,6}$/.test(pin)
}

/** A store's PIN is kept only as a salted slow hash. */
export async function hashPin(pin: string): Promise<string> {
  const salt = randomBytes(16)
  const key = await derive(pin.trim(), salt, KEY_LENGTH)
  return `${salt.toString('hex')}:${key.toString('hex')}`
}

export async function pinMatchesHash(pin: string, hash: string | null): Promise<boolean> {
  const [salt, key] = (hash ?? '').split(':').map((part) => Buffer.from(part, 'hex'))
  if (!salt || key?.length !== KEY_LENGTH) return false
  return timingSafeEqual(await derive(pin.trim(), salt, KEY_LENGTH), key)
}

/** Compares two secrets without telling by the time it takes how much of them agrees. */
export function sameSecret(entered: string, expected: string): boolean {
  return timingSafeEqual(digest(entered), digest(expected))
}

export function digest(secret: string): Buffer {
  return createHash('sha256').update(secret).digest()
}
