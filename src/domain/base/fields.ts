import { fieldsOf, isPlainObject, type PlainRecord, toPlainRecord } from './plain_record.js'
import { isRealStoreId, normalizeStoreId } from './store_identity.js'

/* Readers that every normaliser uses. A key is present when its value is neither missing nor null. */

export function firstPresent(record: PlainRecord, ...keys: string[]): unknown {
  for (const key of keys) {
    const value = record[key]
    if (value !== undefined && value !== null) return value
  }
  return undefined
}

export function toTrimmedText(value: unknown): string {
  return String(value ?? '').trim()
}

/** The first present value as trimmed text; the fallback only when no key is present, so a blank text stays blank. */
export function presentText(record: PlainRecord, keys: readonly string[], fallback = ''): string {
  const value = firstPresent(record, ...keys)
  return value === undefined ? fallback : toTrimmedText(value)
}

/** The first present value as trimmed text; the fallback also when that text is blank. */
export function filledText(record: PlainRecord, keys: readonly string[], fallback: string): string {
  return presentText(record, keys) || fallback
}

/** A text that says something, trimmed; nothing for blanks and for whatever isn't a text. */
export function nonBlankText(value: unknown): string | undefined {
  return (typeof value === 'string' && value.trim()) || undefined
}

/** A text as it stands, even a blank one; nothing for whatever isn't a text. */
export function textAsGiven(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined
}

/** The first present value, when it is a non-blank text. A present blank hides the keys after it. */
export function optionalText(record: PlainRecord, ...keys: string[]): string | undefined {
  return nonBlankText(firstPresent(record, ...keys))
}

/** The first non-blank text of the keys; unlike in `optionalText`, a blank doesn't hide the keys after it. */
export function firstNonBlankText(record: PlainRecord, ...keys: string[]): string | undefined {
  return keys.map((key) => nonBlankText(record[key])).find((text) => text !== undefined)
}

/** For a field whose null is a value of its own, as in the `klerkId` of a sale that is still open. */
export function textOrNull(value: unknown): string | null {
  return value === undefined || value === null ? null : String(value)
}

/** Reads a key that exists, even when its value is null. */
export function readExisting<Value>(
  record: PlainRecord,
  key: string,
  read: (value: unknown) => Value,
): Value | undefined {
  return key in record ? read(record[key]) : undefined
}

export function toFiniteNumber(value: unknown, fallback = 0): number {
  if (typeof value === 'string' && value.trim() === '') return fallback
  const number = typeof value === 'number' || typeof value === 'string' ? Number(value) : Number.NaN
  return Number.isFinite(number) ? number : fallback
}

/** A finite number of at least 0. */
export function toPositiveAmount(value: unknown, fallback = 0): number {
  return Math.max(0, toFiniteNumber(value, fallback))
}

export function amountOf(record: PlainRecord, keys: readonly string[], fallback = 0): number {
  return toFiniteNumber(firstPresent(record, ...keys), fallback)
}

export function positiveAmountOf(record: PlainRecord, keys: readonly string[], fallback = 0): number {
  return Math.max(0, amountOf(record, keys, fallback))
}

/** The amount when one of the keys is present, else nothing. */
export function optionalAmount(record: PlainRecord, ...keys: string[]): number | undefined {
  const value = firstPresent(record, ...keys)
  return value === undefined ? undefined : toFiniteNumber(value)
}

/** An amount of at least 0 when one of the keys is present, else nothing. */
export function optionalPositiveAmount(record: PlainRecord, ...keys: string[]): number | undefined {
  const amount = optionalAmount(record, ...keys)
  return amount === undefined ? undefined : Math.max(0, amount)
}

export function parseJsonText(value: unknown): unknown {
  if (typeof value !== 'string' || value.trim() === '') return value
  try {
    return JSON.parse(value)
  } catch {
    return value
  }
}

/** The objects of a list that is stored as a list or as its JSON text. */
export function parseRecordList(value: unknown): PlainRecord[] {
  const list = parseJsonText(value)
  return Array.isArray(list) ? list.filter(isPlainObject) : []
}

export function readSyncedFlag(record: PlainRecord): boolean {
  return Boolean('synced' in record ? record.synced : record.isSynced)
}

/** A record without the flag is active; one whose flag is null is not. */
export function readActiveFlag(record: PlainRecord): boolean {
  const flag = 'isActive' in record ? record.isActive : record.is_active
  return flag === undefined || Boolean(flag)
}

/** Whether the cloud mirror has the record; kept as it came, since a lost flag sends the record again. */
export function readCloudSynced(record: PlainRecord): boolean | undefined {
  const flag = firstPresent(record, 'cloudSynced', 'cloud_synced')
  return flag === undefined ? undefined : Boolean(flag)
}

export type PriceTier = 'A' | 'B' | 'C'

export function normalizePriceTier(value: unknown): PriceTier | undefined {
  return value === 'A' || value === 'B' || value === 'C' ? value : undefined
}

export function readRecordStoreId(record: unknown): string {
  const id = firstPresent(fieldsOf(record), 'store_id', 'storeId')
  return typeof id === 'string' || Number.isFinite(id) ? normalizeStoreId(id) : ''
}

/** The record's own store, else the given one. */
export function storeIdOf(record: PlainRecord, storeId: unknown): string {
  return readRecordStoreId(record) || normalizeStoreId(storeId)
}

export function isRecordOfStore(record: unknown, storeId: unknown): boolean {
  if (!isPlainObject(record)) return false
  if (!isRealStoreId(storeId)) return true
  return readRecordStoreId(record) === normalizeStoreId(storeId)
}

export function withStoreId<Item extends object>(record: Item, storeId: unknown): Item & { storeId?: string } {
  const id = storeIdOf(toPlainRecord(record), storeId)
  return id === '' ? { ...record } : { ...record, storeId: id }
}

/** One entry per id, in the order of first occurrence; `merge` decides what stays when an id comes again. */
export function dedupeById<Item extends { id?: unknown }>(
  list: Iterable<Item | null | undefined>,
  merge?: (kept: Item, later: Item) => Item,
): Item[] {
  const byId = new Map<string, Item>()
  for (const item of list) {
    const key = toTrimmedText(item?.id)
    if (!item || key === '') continue
    const kept = byId.get(key)
    if (kept === undefined) byId.set(key, item)
    else if (merge) byId.set(key, merge(kept, item))
  }
  return [...byId.values()]
}

/** Every key must be given; an optional one may be undefined. */
type Fields<Shape> = {
  [Key in keyof Required<Shape>]: Shape[Key] | (object extends Pick<Shape, Key> ? undefined : never)
}

/**
 * A record of all its fields, in the order given and without the undefined ones:
 * stored records are compared as JSON, and the object store would keep an undefined key.
 */
export function buildRecord<Shape extends object>(fields: Fields<Shape>): Shape {
  // Start-up builds tens of thousands of records: a loop is quick, and a copy of what it built is much quicker to read.
  const record: Partial<Fields<Shape>> = {}
  for (const key in fields) if (fields[key] !== undefined) record[key] = fields[key]
  return { ...record } as Shape
}
