/** What arrives from storage, the backend, a backup or an older version, before a normaliser has read it. */
export type PlainRecord = Record<string, unknown>

export function isPlainObject(value: unknown): value is PlainRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** For reading only: unlike `toPlainRecord` it copies nothing, which saves time over a whole history. */
export function fieldsOf(value: unknown): Readonly<PlainRecord> {
  return isPlainObject(value) ? value : {}
}

export function toPlainRecord(value: unknown): PlainRecord {
  return isPlainObject(value) ? { ...value } : {}
}
