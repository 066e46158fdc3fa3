import { isNewPin } from '../../domain/index.js'

export interface PinChange {
  old: string
  new: string
  confirm: string
}

export interface PinFault {
  message: string
  /** Where the user types on. */
  field: keyof PinChange
  /** What stands there is wrong as a whole, and can't be read behind its dots. */
  isRetyped?: true
}

/** What is wrong with a change of the PIN, but for the old one. */
export function faultOfPinChange(typed: PinChange, hasPin: boolean): PinFault | undefined {
  if (typed.old === '') return { message: 'Masukkan PIN lama Anda saat ini!', field: 'old' }
  if (!hasPin) {
    return { message: 'PIN akun belum diatur. Hubungi Owner untuk menyetel PIN terlebih dahulu.', field: 'new' }
  }
  if (!isNewPin(typed.new)) return { message: 'PIN baru minimal harus 4 digit angka!', field: 'new' }
  if (typed.new === typed.old) return { message: 'PIN Baru tidak boleh sama dengan PIN Lama!', field: 'new' }
  if (typed.confirm !== typed.new) {
    const message = 'Konfirmasi PIN Baru tidak cocok! Mohon ketik ulang dengan benar.'
    return { message, field: 'confirm', isRetyped: true }
  }
  return undefined
}
