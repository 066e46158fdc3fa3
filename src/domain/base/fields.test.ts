/*
 * Pins down how the field readers treat competing keys, blanks, nulls and wrong types, since
 * records arrive in several spellings. The tables put the odd inputs beside the ordinary ones, as
 * the readers differ mainly in when a blank or a null hides the next key.
 */
import { describe, expect, test } from 'vitest'
import {
  buildRecord,
  dedupeById,
  isRecordOfStore,
  optionalText,
  parseRecordList,
  readCloudSynced,
  readRecordStoreId,
  readSyncedFlag,
  toFiniteNumber,
  withStoreId,
} from './fields.js'

// The fallback 7 exposes what a bare `Number()` would let through: it turns a blank and null into
// 0, true into 1 and [5] into 5.
test.each([
  [' 42 ', 42],
  ['1e3', 1000],
  ['12 pcs', 7],
  [' ', 7],
  [true, 7],
  [null, 7],
  [[5], 7],
  [Number.POSITIVE_INFINITY, 7],
])('toFiniteNumber(%j, 7) is %d', (value, number) => {
  expect(toFiniteNumber(value, 7)).toBe(number)
})

test('a present blank hides the keys after it', () => {
  expect(optionalText({ a: null, b: ' x ' }, 'a', 'b')).toBe('x')
  expect(optionalText({ a: ' ', b: 'x' }, 'a', 'b')).toBeUndefined()
})

// `store_id` goes before `storeId` unless it is null. A finite number is accepted as an id; an
// object is not.
test.each([
  [{ store_id: 'str-a', storeId: 'STR-B' }, 'STR-A'],
  [{ store_id: null, storeId: 'STR-B' }, 'STR-B'],
  [{ store_id: 17 }, '17'],
  [{ store_id: {} }, ''],
  [{}, ''],
])('the store id of %j is "%s"', (record, id) => {
  expect(readRecordStoreId(record)).toBe(id)
})

// The guest id and an empty id name no real store, so any plain object passes for them, even one
// of another store. Lists and null are refused before that.
test.each([
  [{ storeId: 'str-a' }, 'STR-A', true],
  [{ storeId: 'STR-B' }, 'STR-A', false],
  [{ storeId: 'STR-GUEST' }, 'STR-A', false],
  [{}, 'STR-A', false],
  [{ storeId: 'STR-B' }, 'str-guest', true],
  [{}, '', true],
  [[], '', false],
  [null, '', false],
])('%j belongs to the store "%s": %s', (record, storeId, expected) => {
  expect(isRecordOfStore(record, storeId)).toBe(expected)
})

// The record's own store wins over the given one, even when it is the guest store; without either,
// no `storeId` key is added.
test.each([
  [{ id: 1 }, ' str-a ', { id: 1, storeId: 'STR-A' }],
  [{ store_id: 'str-guest' }, 'STR-A', { store_id: 'str-guest', storeId: 'STR-GUEST' }],
  [{ id: 1 }, null, { id: 1 }],
])('%j stamped with "%s"', (record, storeId, expected) => {
  expect(withStoreId(record, storeId)).toEqual(expected)
})

describe('dedupeById', () => {
  // Ids are compared as trimmed text, so 7 and "7 " are the same. The null entry, the missing id
  // and the blank id are dropped.
  const list = [{ id: 7, n: 1 }, null, { id: 8, n: 2 }, { n: 3 }, { id: ' ', n: 4 }, { id: '7 ', n: 5 }]

  test('keeps the first of each id', () => {
    expect(dedupeById(list).map(({ n }) => n)).toEqual([1, 2])
  })

  // Setting an existing key of a `Map` keeps its position, so entry 5 takes the place of entry 1,
  // ahead of 2.
  test('puts the merged record in the first place', () => {
    expect(dedupeById(list, (_, later) => later).map(({ n }) => n)).toEqual([5, 2])
  })
})

test.each([
  ['[{"id":1},5,{"id":2}]', [{ id: 1 }, { id: 2 }]],
  [[{ id: 1 }, null, []], [{ id: 1 }]],
  ['{"id":1}', []],
  ['[{', []],
  [undefined, []],
])('the records of %j', (value, records) => {
  expect(parseRecordList(value)).toEqual(records)
})

// Here the mere existence of `synced` decides, so its null hides `isSynced`; `readCloudSynced`
// below skips a null instead.
test.each([
  [{ synced: null, isSynced: true }, false],
  [{ isSynced: 1 }, true],
  [{}, false],
])('%j is synced: %s', (record, expected) => {
  expect(readSyncedFlag(record)).toBe(expected)
})

test.each([
  [{ cloud_synced: true }, true],
  [{ cloudSynced: false, cloud_synced: true }, false],
  [{ cloudSynced: null }, undefined],
])('%j is mirrored: %s', (record, expected) => {
  expect(readCloudSynced(record)).toBe(expected)
})

// JSON leaves out undefined keys by itself, so only the second assertion proves that `a` is gone.
test('buildRecord keeps the order and drops what is undefined, not what is null', () => {
  const record = buildRecord<{ b: string | null; a?: string; c: number }>({ b: null, a: undefined, c: 0 })
  expect(JSON.stringify(record)).toBe('{"b":null,"c":0}')
  expect(record).not.toHaveProperty('a')
})
