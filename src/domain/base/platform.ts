import { isPlainObject, type PlainRecord } from './plain_record.js'

export function globalValue(key: string): unknown {
  return Reflect.get(globalThis, key)
}

/** A property of a living object; a copy of the object would lose the getters of its class. */
export function propertyOf(owner: unknown, name: string): unknown {
  return Reflect.get(Object(owner), name)
}

/** The trimmed text under a key of the persistent key-value store; empty when there is none or it can't be read. */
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
