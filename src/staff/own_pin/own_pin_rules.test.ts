/*
 * Checks that each faulty PIN change is refused with its own message.
 */
import { expect, test } from 'vitest'
import { faultOfPinChange } from './own_pin_rules.js'

// The rows follow the order of the checks. The row with 1111 twice and 9999 breaks two rules, and
// the one checked first gives the message.
test.each([
  ['', '5678', '5678', true, 'Masukkan PIN lama'],
  ['1111', '5678', '5678', false, 'PIN akun belum diatur'],
  ['1111', '567', '567', true, 'minimal harus 4 digit'],
  ['1111', '123456789', '123456789', true, 'minimal harus 4 digit'],
  ['1111', '56a8', '56a8', true, 'minimal harus 4 digit'],
  ['1111', '1111', '9999', true, 'tidak boleh sama'],
  ['1111', '5678', '5679', true, 'Konfirmasi'],
])('from "%s" to "%s", repeated as "%s", is refused', (old, fresh, confirm, hasPin, message) => {
  expect(faultOfPinChange({ old, new: fresh, confirm }, hasPin)?.message).toContain(message)
})
