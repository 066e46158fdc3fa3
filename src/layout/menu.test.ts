/*
 * Checks the menu search against the real menu table, so adding, moving or renaming an entry may
 * change the expected numbers.
 */
import { expect, test } from 'vitest'
import { filterMenuCategories } from './menu.js'

// Each row holds the query, the entries left per category, and the indexes of expanded categories.
test.each([
  ['', [6, 6, 2, 2, 3, 7], []],
  ['  ', [6, 6, 2, 2, 3, 7], []],
  [' Retur ', [1, 0, 0, 0, 0, 0], [1]],
  // Found by the title of its category.
  ['laporan', [0, 0, 0, 0, 3, 0], [5]],
  ['kasir', [6, 0, 0, 0, 0, 1], [1, 6]],
  ['zzz', [0, 0, 0, 0, 0, 0], []],
])('a search for "%s" leaves %j entries', (query, counts, expanded) => {
  const categories = filterMenuCategories(query)
  expect(categories.map(({ count }) => count)).toEqual(counts)
  expect(categories.filter(({ isExpanded }) => isExpanded).map(({ index }) => index)).toEqual(expanded)
})
