import { expect, test, vi } from 'vitest'
import { mountLayoutToDom, resetLayoutMountState } from './app_layout.js'

const byId = (id: string) => document.getElementById(id)

test('the frame is drawn and bound once, and follows who is signed in', () => {
  const listeners: (() => void)[] = []
  const authStore = {
    currentUser: null as { name: string } | null,
    getActiveShift: () => ({ shift: 2 }),
    subscribe: (listener: () => void) => listeners.push(listener),
  }
  const syncToSupabase = vi.fn()
  Object.assign(globalThis, { authStore, syncToSupabase })

  const root = mountLayoutToDom()
  expect(document.body.firstElementChild).toBe(root)
  expect(byId('top-header-store-name')?.textContent).toBe('Velmoran Duzud')
  expect(byId('header-user-info')?.textContent).toBe('Kasir Toko')

  resetLayoutMountState()
  expect(mountLayoutToDom()).toBe(root)
  byId('cloud-status-indicator')?.click()
  expect(syncToSupabase).toHaveBeenCalledExactlyOnceWith(false, true, { reason: 'HEADER_MANUAL_SYNC', showToast: true })
  byId('btn-open-vel-drawer')?.click()
  expect(byId('vel-drawer')?.className).not.toContain('translate-x-full')

  authStore.currentUser = { name: 'Sari' }
  for (const listener of listeners) listener()
  expect(byId('header-user-info')?.textContent).toBe('Sari')
  expect(byId('header-shift-info')?.textContent).toBe('Shift 2')
})

test('a root that holds something keeps it', () => {
  document.body.innerHTML = '<div id="kiosk"><p>Tutup</p></div>'
  expect(mountLayoutToDom('kiosk')?.innerHTML).toBe('<p>Tutup</p>')
})
