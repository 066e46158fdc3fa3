/*
 * Checks the label of an hour on both sides of each change of shift: 6, 14 and 22.
 */
import { expect, test } from 'vitest'
import { shiftLabelAtHour } from './shift_rules.js'

test.each([
  [5, 'Shift 3 (Malam)'],
  [6, 'Shift 1 (Pagi)'],
  [13, 'Shift 1 (Pagi)'],
  [14, 'Shift 2 (Siang)'],
  [21, 'Shift 2 (Siang)'],
  [22, 'Shift 3 (Malam)'],
])('hour %i belongs to %s', (hour, label) => {
  expect(shiftLabelAtHour(hour)).toBe(label)
})
