import { expect, test } from 'vitest'
import { toInternationalPhone, toLocalPhone } from './phone.js'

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
