import { expect, test } from 'vitest'
import { pinDigest } from '../../domain/index.js'
import { faultOfPinChange } from './own_pin_rules.js'

test.each([
  ['', '5678', '5678', '1111', 'Masukkan PIN lama'],
  ['1111', '5678', '5678', '', 'PIN akun belum diatur'],
  ['1112', '5678', '5678', '1111', 'PIN lama salah!'],
  ['1111', '567', '567', '1111', 'minimal harus 4 digit'],
  ['1111', '123456789', '123456789', '1111', 'minimal harus 4 digit'],
  ['1111', '56a8', '56a8', '1111', 'minimal harus 4 digit'],
  ['1111', '1111', '9999', pinDigest('1111'), 'tidak boleh sama'],
  ['1111', '5678', '5679', '1111', 'Konfirmasi'],
])('from "%s" to "%s", repeated as "%s", is refused', (old, fresh, confirm, stored, message) => {
  expect(faultOfPinChange({ old, new: fresh, confirm }, stored)?.message).toContain(message)
})
