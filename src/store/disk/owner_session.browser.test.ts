import { expect, test } from 'vitest'
import { clearOwnerDashboardSession } from './owner_session.js'

test("ends the owner's session for every store, and leaves the tab's other marks", () => {
  sessionStorage.clear()
  for (const suffix of ['', '_role', '_TOKO1', '_TOKO2'])
    sessionStorage.setItem(`drovi_pos_owner_session${suffix}`, 'x')
  sessionStorage.setItem('drovi_pos_tab_id', 'TAB-1')
  localStorage.setItem('drovi_pos_owner_auth_token', 'x')
  clearOwnerDashboardSession()
  expect({ ...sessionStorage }).toEqual({ drovi_pos_tab_id: 'TAB-1' })
  expect(localStorage.getItem('drovi_pos_owner_auth_token')).toBeNull()
})
