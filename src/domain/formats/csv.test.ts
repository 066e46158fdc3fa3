/*
 * Checks that quotes are doubled, line breaks kept, and 0 not mistaken for nothing.
 */
import { expect, test } from 'vitest'
import { csvEscape } from './csv.js'

test.each([
  ['Kopi "A", 5 kg\nbaru', '"Kopi ""A"", 5 kg\nbaru"'],
  [0, '"0"'],
  [null, '""'],
])('the cell of %j', (value, cell) => {
  expect(csvEscape(value)).toBe(cell)
})
