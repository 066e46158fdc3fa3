import { type PlainRecord, toFiniteNumber, toPlainRecord } from '../../../domain/index.js'
import type { RecordKey } from '../schema.js'

export interface RecordChange<Item> {
  /** Nothing for a new record. */
  before: Item | undefined
  after: Item
}

export type RecordChanges<Item> = ReadonlyMap<RecordKey, RecordChange<Item>>

const COUNTERS = ['stock', 'points', 'totalSpend']

/** The record with the fields that the change touches, and no others. Stock and points move by their difference. */
export function applyChange<Item extends object>(record: Item, change: RecordChange<object>): Item {
  const [current, before, after] = [toPlainRecord(record), toPlainRecord(change.before), toPlainRecord(change.after)]
  const changed: PlainRecord = {}
  for (const field of Object.keys({ ...before, ...after })) {
    if (!haveSameContent(before[field], after[field])) changed[field] = after[field]
  }
  for (const field of COUNTERS) {
    if (field in changed && field in before && current[field] !== before[field])
      changed[field] = toFiniteNumber(current[field]) + toFiniteNumber(after[field]) - toFiniteNumber(before[field])
  }
  const result = { ...record, ...changed }
  for (const field in changed) if (changed[field] === undefined) delete result[field]
  return result
}

/** The record without the change; nothing when the change made the record. */
export function undoChange<Item extends object>(record: Item, { before, after }: RecordChange<object>) {
  return before && applyChange(record, { before: after, after: before })
}

/** Gives a record new content in place, so that whoever holds the record sees the change. */
export function overwrite<Item extends object>(record: Item, content: Item): void {
  for (const field in record) if (!(field in content)) delete record[field]
  Object.assign(record, content)
}

export function haveSameContent(a: unknown, b: unknown): boolean {
  return Object.is(a, b) || (isObject(a) && isObject(b) && haveSameFields(a, b))
}

function haveSameFields(a: object, b: object): boolean {
  let surplus = 0
  for (const field in a) {
    // With `a[field]`, Chromium would compile this loop again and again, and thousands of records come by.
    if (!haveSameContent(Reflect.get(a, field), Reflect.get(b, field))) return false
    surplus++
  }
  for (const _ in b) surplus--
  return surplus === 0
}

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null
}
