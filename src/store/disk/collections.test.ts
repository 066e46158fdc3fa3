import { expect, it } from 'vitest'
import { collections, type ListField } from './collections.js'

const made = '2026-07-05T03:00:00.000Z'
const later = '2026-07-05T03:01:00.000Z'

function placeOfMerged<Field extends ListField>(field: Field, mirrored: object, stored: object): string {
  const { normalize, merge } = collections[field]
  const copy = (changes: object) => normalize({ id: 'A', nik: '1002', createdAt: made, ...changes })
  const storedCopy = copy(stored)
  return merge([copy(mirrored)], [storedCopy])[0] === storedCopy ? 'object store' : 'mirror'
}

it.each<[string, string, ListField, object, object]>([
  ['a record as it was made', 'mirror', 'mutations', {}, {}],
  ['an employee who was edited last there', 'mirror', 'employees', { updatedAt: later }, { updatedAt: made }],
  ['a member who was edited last there', 'object store', 'members', { updatedAt: made }, { updatedAt: later }],
  ['an expense that was closed there', 'mirror', 'expenses', { klerkId: 'KLR-1' }, {}],
  ['a return that was closed there', 'object store', 'returns', {}, { klerkId: 'KLR-1' }],
  ['an expense that was voided there', 'object store', 'expenses', {}, { voidedAt: later }],
  ['a claim that was settled there', 'object store', 'supplierReturns', {}, { resolvedAt: later }],
])('takes %s from the %s', (_, place, field, mirrored, stored) => {
  expect(placeOfMerged(field, mirrored, stored)).toBe(place)
})
