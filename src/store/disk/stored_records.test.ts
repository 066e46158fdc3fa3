import { expect, test } from 'vitest'
import { collections, isListField, type ListField, type ListRecord } from './collections.js'
import records from './stored_records.json'

/*
 * Devices and backup files have their lists and records under these names and words, and bring them to every later
 * version. A new field joins the file. One that gets another name has to be read by the former as well.
 */
const stored: { [Field in ListField]: Whole<ListRecord<Field>> } = records

type Whole<Value> = Value extends readonly (infer Item)[]
  ? Whole<Item>[]
  : Value extends object
    ? { [Name in keyof Value]-?: Whole<NonNullable<Value[Name]>> }
    : unknown

test.each(Object.entries(stored))('a record of %s that a device has stored is read whole', (field, record) => {
  expect(isListField(field) && collections[field].normalize(record)).toEqual(record)
})
