/*
 * Checks how a list is cut down for its mirror, by a count of records in `selectCapped` and also
 * by a length of text in `boundedJson`. In both, unsent records go before synced ones.
 */
import { expect, it } from 'vitest'
import { boundedJson, selectCapped } from './mirror_selection.js'

const records = (count: number, from: number, synced: boolean) =>
  Array.from({ length: count }, (_, index) => ({ id: `R${from + index}`, synced }))

const ids = (list: readonly unknown[]) => list.map((item) => Object(item).id)

it('keeps what is not synced yet, then fills up in list order', () => {
  const synced = records(120, 0, true)
  const unsynced = records(10, 120, false)
  // The 10 unsent records leave 110 of the 120 places.
  expect(selectCapped([...synced, ...unsynced], 120)).toEqual([...unsynced, ...synced.slice(0, 110)])
  expect(selectCapped(records(150, 0, false), 100)).toHaveLength(150)
})

it('drops repeated identities only above the cap', () => {
  const list = [{ nik: '1' }, { nik: '1' }, { name: 'no identity' }, { name: 'no identity' }, null]
  // At the cap the very same array comes back, repeats and null included.
  expect(selectCapped(list, 5, 'nik')).toBe(list)
  expect(selectCapped(list, 4, 'nik')).toEqual([{ nik: '1' }, { name: 'no identity' }, { name: 'no identity' }])
  // A record without `synced` counts as unsent, so '1' and 2 take both places.
  expect(ids(selectCapped([{ id: 1, synced: true }, { id: '1' }, { id: 2 }], 2))).toEqual(['1', 2])
})

it.each([
  ['a short list as it is', 'AbC', 5, 1000, 'AbC'],
  ['the unsent first, then the others up to the cap', 'ABcDe', 3, 1000, 'ceA'],
  ['more unsent records than the cap', 'abCd', 2, 1000, 'abd'],
  ['only the first unsent records that fit', 'aBcde', 5, 80, 'acd'],
  ['the records behind a huge one', 'a!b', 5, 1000, 'ab'],
])('bounds a mirror to %s', (_, letters, cap, maxLength, kept) => {
  // A capital letter is a synced record, and '!' an unsent one too long for the limit.
  const list = [...letters].map((id) => ({
    id,
    synced: /[A-Z]/.test(id),
    ...(id === '!' && { image: id.repeat(999) }),
  }))
  const text = boundedJson(list, cap, maxLength)
  expect(JSON.parse(text)).toMatchObject([...kept].map((id) => ({ id })))
  expect(text.length).toBeLessThanOrEqual(maxLength)
  expect(boundedJson(list, cap, maxLength, list.filter(({ synced }) => !synced).length)).toBe(text)
})
