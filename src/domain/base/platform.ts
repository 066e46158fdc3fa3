import { isPlainObject, type PlainRecord } from './plain_record.js'

/** The trimmed text under a key of the persistent key-value store; empty when the key is absent or the store unreadable. */
export function readStoredText(key: string): string {
  try {
    return localStorage.getItem(key)?.trim() ?? ''
  } catch {
    return ''
  }
}

export function readStoredRecord(key: string): PlainRecord | undefined {
  try {
    const value: unknown = JSON.parse(readStoredText(key))
    return isPlainObject(value) ? value : undefined
  } catch {
    return undefined
  }
}
