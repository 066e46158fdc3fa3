/*
 * Pins down the order that `compareNames` gives to names.
 */
import { expect, test } from 'vitest'
import { compareNames } from './compare_names.js'

test('case and accents have no say in the order, and a missing name comes first', () => {
  const names = ['Teh', 'Éclair', 'gula', '', 'Es', 'eclair']
  // 'Éclair' and 'eclair' compare as equal, so the stable sort keeps their input order.
  expect(names.sort(compareNames)).toEqual(['', 'Éclair', 'eclair', 'Es', 'gula', 'Teh'])
  expect(compareNames(undefined, 'Air')).toBeLessThan(0)
})
