/*
 * Checks which copy of a record the page starts with when the mirror and the object store both
 * have one. The tests take normalize and merge from the collections table, build the copies with
 * the first and pass them to the second. Single-copy choices, the joining of two sales and the
 * order of a history are tested apart.
 */
import { expect, it } from 'vitest'
import { collections, type ListField } from './collections.js'

const made = '2026-07-05T03:00:00.000Z'
const later = '2026-07-05T03:01:00.000Z'

function placeOfMerged<Field extends ListField>(field: Field, mirrored: object, stored: object): string {
  const { normalize, merge } = collections[field]
  const copy = (changes: object) => normalize({ id: 'A', nik: '1002', createdAt: made, ...changes })
  const storedCopy = copy(stored)
  // Compares by identity, so it relies on merge handing back one of the given objects; a newly
  // built one would count as the mirror's.
  return merge([copy(mirrored)], [storedCopy])[0] === storedCopy ? 'object store' : 'mirror'
}

// Each row gives the title, the expected place, the list, and what the mirrored and the stored
// copy have beyond the common fields. Equal copies go to the mirror.
it.each<[string, string, ListField, object, object]>([
  ['a record as it was made', 'mirror', 'mutations', {}, {}],
  ['an employee who was edited last there', 'mirror', 'employees', { updatedAt: later }, { updatedAt: made }],
  ['a member who was edited last there', 'object store', 'members', { updatedAt: made }, { updatedAt: later }],
  ['an expense that was closed there', 'mirror', 'expenses', { klerkId: 'KLR-1' }, {}],
  ['a return that was closed there', 'object store', 'returns', {}, { klerkId: 'KLR-1' }],
  ['an expense that was voided there', 'object store', 'expenses', {}, { voidedAt: later }],
  ['a receipt that was voided there', 'object store', 'lpbRecords', {}, { note: '[DIBATALKAN] salah' }],
  ['a claim that was settled there', 'object store', 'supplierReturns', {}, { resolvedAt: later }],
])('takes %s from the %s', (_, place, field, mirrored, stored) => {
  expect(placeOfMerged(field, mirrored, stored)).toBe(place)
})

const closed = { klerkId: 'KLR-1', synced: false }

// In the first three rows the sent copy lacks the real closing, so the joined sale must count as
// unsent, or the closing would not go out. In the last row both copies have it, and the sent mark
// stays.
it.each([
  ['open and sent', { synced: true, cloudSynced: true }, closed, closed],
  ['archived', { klerkId: 'PAST-ARCHIVE', synced: true }, closed, closed],
  ['of another device', { klerkId: 'CLOUD-SYNCED', synced: true }, closed, closed],
  ['closed and sent', { ...closed, synced: true }, closed, { ...closed, synced: true }],
])('joins a closed sale with a copy that is %s', (_, one, other, expected) => {
  const { normalize, merge } = collections.transactions
  const [a, b] = [normalize({ id: 'A', ...one }), normalize({ id: 'A', ...other })]
  // Joined in both orders, as either place may hold either copy.
  for (const sale of [...merge([a], [b]), ...merge([b], [a])]) {
    expect(sale).toMatchObject(expected)
    expect(sale.cloudSynced).not.toBe(true)
  }
})

it('puts a history in order of time', () => {
  const { normalize, merge } = collections.transactions
  const onDays = (...days: number[]) =>
    days.map((day) => normalize({ id: `${day}`, createdAt: `2026-07-0${day}T03:00Z` }))
  // Day 5 is in both lists and must come out once; the stored days are out of order on purpose.
  expect(merge(onDays(2, 5), onDays(1, 4, 3, 5)).map(({ id }) => id)).toEqual(['5', '4', '3', '2', '1'])
})
