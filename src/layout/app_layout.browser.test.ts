/*
 * Checks in a browser that mounting the layout again neither redraws it nor doubles its effects,
 * that the header follows the user, and that a filled root is left alone.
 */
import { expect, test, vi } from 'vitest'
import { mountPage } from '../../test/support/page.js'
import { cashier, testShop } from '../../test/support/shop.js'
import { mountLayoutToDom, resetLayoutMountState } from './app_layout.js'

const byId = (id: string) => document.getElementById(id)

test('the frame is drawn and bound once, and follows who is signed in', async () => {
  const { authStore } = await testShop({ user: null })
  mountPage()
  const syncToSupabase = vi.fn()
  vi.stubGlobal('syncToSupabase', syncToSupabase)
  expect(byId('header-user-info')?.textContent).toBe('Belum Login Kasir')

  const header = byId('main-header-bar')
  // The next mount now goes through its first-time part again over the same DOM, yet one click
  // must still call the sync once.
  resetLayoutMountState()
  expect(mountLayoutToDom()?.firstElementChild).toBe(header)
  byId('cloud-status-indicator')?.click()
  expect(syncToSupabase).toHaveBeenCalledExactlyOnceWith(false, true, { reason: 'HEADER_MANUAL_SYNC', showToast: true })
  byId('btn-open-vel-drawer')?.click()
  // A toggle that ran twice would open and close the drawer in one click, and the class would be
  // back.
  expect(byId('vel-drawer')?.className).not.toContain('translate-x-full')

  authStore.setCurrentUser(cashier)
  expect(byId('header-user-info')?.textContent).toBe('Sari')
})

test('a root that holds something keeps it', () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="kiosk"><p>Tutup</p></div>')
  expect(mountLayoutToDom('kiosk')?.innerHTML).toBe('<p>Tutup</p>')
})
