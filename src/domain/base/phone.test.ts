/*
 * Checks that one phone number written in different ways is reduced to the same digits, that a
 * text counts as a mobile number only when it holds exactly one, and that a typed part is found in
 * a stored number.
 */
import { expect, test } from 'vitest'
import { isInPhone, isSamePhone, toInternationalPhone, toLocalPhone, toMobileNumber } from './phone.js'

// `1500` starts with neither 62, 8 nor 0, so both forms leave it alone.
test.each([
  ['+62 857-901 46', '085790146', '6285790146'],
  ['0857 90146', '085790146', '6285790146'],
  [85790146, '085790146', '6285790146'],
  ['(021) 555-0199', '0215550199', '62215550199'],
  ['1500', '1500', '1500'],
  ['-', '', ''],
  [null, '', ''],
])('%s is %s here and %s abroad', (phone, local, international) => {
  expect(toLocalPhone(phone)).toBe(local)
  expect(toInternationalPhone(phone)).toBe(international)
})

// The slash fails the character check; two numbers parted by a blank pass it, but their 24 digits
// are too long for one.
test.each([
  ['0812-1111-2222', '6281211112222'],
  ['+62 (812) 1111 2222', '6281211112222'],
  ['0812-1111-2222 / 0813-3333-4444', ''],
  ['081211112222 081333334444', ''],
  ['021-5550199', ''],
  ['WA 081211112222', ''],
  ['0822-11', ''],
])('%s reaches one phone as "%s"', (text, number) => expect(toMobileNumber(text)).toBe(number))

test.each([
  ['0812-0000-1111', true, true],
  ['+62 812 0000 1111', true, true],
  ['81200001111', true, true],
  ['+62 812', true, false],
  ['00-11', true, false],
  ['-', false, false],
  ['', false, false],
  ['Toko 0812', false, false],
])('"%s" is in the number: %s, and is the number: %s', (text, isPart, isWhole) => {
  // Both spellings of the stored number must give the same answers.
  for (const phone of ['081200001111', '+62 812-0000-1111']) {
    expect([isInPhone(text, phone), isSamePhone(text, phone)]).toEqual([isPart, isWhole])
  }
  // With no stored number, nothing matches, not even an empty text.
  expect([isInPhone(text, ''), isSamePhone(text, '')]).toEqual([false, false])
})
