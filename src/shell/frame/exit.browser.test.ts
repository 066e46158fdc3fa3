import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { handleExitApp, openExitModal } from './exit.js'

const isShown = (id: string) => document.getElementById(id)?.classList.contains('hidden') === false

beforeEach(() => {
  document.body.innerHTML = `
    <div id="toast-container"></div>
    <div id="modal-confirm-exit" class="modal-backdrop hidden"></div>
    <div id="screen-app-exited" class="hidden"></div>`
})

afterEach(() => {
  vi.unstubAllGlobals()
})

test('an open cart keeps the till open', () => {
  vi.stubGlobal('pos', { cart: [] })
  vi.stubGlobal('posStore', { items: [{}] })
  openExitModal()
  expect(isShown('modal-confirm-exit')).toBe(false)
  expect(document.querySelector('.toast p')?.textContent).toBe(
    '⚠️ Selesaikan atau batalkan transaksi di keranjang sebelum keluar aplikasi!',
  )
  vi.stubGlobal('posStore', { items: [] })
  openExitModal()
  expect(isShown('modal-confirm-exit')).toBe(true)
})

test('leaving signs out the employee and the owner, also when the cart could not be saved', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const close = vi.spyOn(window, 'close').mockImplementation(() => {})
  const saveCurrentUser = vi.fn()
  const saveActiveCart = () => {
    throw new Error('penuh')
  }
  vi.stubGlobal('pos', { saveActiveCart, saveCurrentUser })
  for (const key of ['session', 'session_role', 'session_TOKO1']) sessionStorage.setItem(`drovi_pos_owner_${key}`, 'x')
  sessionStorage.setItem('drovi_pos_access_source', 'vel')
  handleExitApp()
  expect(saveCurrentUser).toHaveBeenCalledWith(null)
  expect(Object.keys(sessionStorage)).toEqual(['drovi_pos_access_source'])
  expect(isShown('screen-app-exited')).toBe(true)
  expect(close).toHaveBeenCalled()
})
