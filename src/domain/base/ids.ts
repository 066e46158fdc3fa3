import { DOCUMENT_PREFIXES } from './constants.js'
import { formatLocalIsoDate } from './dates.js'

/** An id for a record that arrived without one. */
export function generateDocumentId(type: string, slot = 'K1', date?: unknown): string {
  const day = dayDigits(date instanceof Date ? date : new Date())
  if (type === 'INBOUND_LOGISTICS' || type === 'KLERK_SHIFT') {
    return `${DOCUMENT_PREFIXES[type]}-${day}-${randomBetween(100, 999)}`
  }
  const terminal = type === 'TRANSACTION' ? slot.toUpperCase() || 'K1' : 'K1'
  return `${DOCUMENT_PREFIXES.TRANSACTION}-${terminal}-${day}-${randomBetween(1000, 9999)}`
}

/** An id that any terminal of any store can make offline, without asking anybody. */
export function generateScopedDocumentId(prefix = 'DOC', storeId = '', slot = ''): string {
  const parts = [
    prefix.toUpperCase().replace(/[^A-Z0-9]/g, ''),
    storeId.toUpperCase().replace(/[^A-Z0-9-]/g, ''),
    slot.toUpperCase().replace(/[^A-Z0-9]/g, ''),
    dayDigits(new Date()),
    generateRandomToken(8),
  ]
  return parts.filter(Boolean).join('-')
}

export function generateRandomToken(length = 8): string {
  const size = clampLength(length, 4, 32)
  return randomText(size).slice(0, size).padEnd(size, '0').toUpperCase()
}

export function generateNumericCode(length = 10): string {
  const size = clampLength(length, 4, 12)
  const source = globalThis.crypto
  if (source?.getRandomValues) {
    return [...source.getRandomValues(new Uint32Array(2))]
      .map((number) => String(number).padStart(10, '0'))
      .join('')
      .slice(0, size)
  }
  return `${String(Date.now()).slice(-4)}${String(randomBetween(0, 999_999)).padStart(6, '0')}`.slice(0, size)
}

let lastMillisecondId = 0

/** PREFIX-milliseconds for records without an id; a whole list is read within one millisecond, so numbers never repeat. */
export function generateMillisecondId(prefix: string): string {
  lastMillisecondId = Math.max(Date.now(), lastMillisecondId + 1)
  return `${prefix}-${lastMillisecondId}`
}

function randomText(size: number): string {
  const source = globalThis.crypto
  // On a shop's own network the page comes over plain http, where there is no randomUUID.
  if (source?.randomUUID) return source.randomUUID().replaceAll('-', '')
  if (source?.getRandomValues) {
    return [...source.getRandomValues(new Uint8Array(Math.ceil(size / 2) + 4))]
      .map((byte) => byte.toString(16).padStart(2, '0'))
      .join('')
  }
  // Cut from the end: the first digits of the time stay the same for years.
  return `${Date.now().toString(36)}${randomBetween(0, 1_679_614).toString(36).padStart(4, '0')}`.slice(-size)
}

function clampLength(length: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, Math.trunc(length)))
}

export function randomBetween(least: number, most: number): number {
  return least + Math.floor(Math.random() * (most - least + 1))
}

function dayDigits(date: Date): string {
  return formatLocalIsoDate(date).replaceAll('-', '')
}
