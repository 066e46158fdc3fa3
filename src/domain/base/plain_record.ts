/** What arrives from storage, the backend, a backup or an older version, before a normaliser has read it. */
export type PlainRecord = Record<string, unknown>

export function isPlainObject(value: unknown): value is PlainRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

export function toPlainRecord(value: unknown): PlainRecord {
  return isPlainObject(value) ? { ...value } : {}
}
