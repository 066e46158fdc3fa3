/*
 * Checks in the browser's storage which marks go when the owner's session is cleared, and when a
 * loading tab keeps its admission.
 */
import { expect, test } from 'vitest'
import { STORE_ID } from '../../../test/support/samples.js'
import { clearOwnerDashboardSession, endVisitOfClosedTab } from './owner_session.js'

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

const HOUR = 3_600_000

// The times are functions so that the clock is read when the test runs. Only a time between the
// start of this page's load and now keeps the session; an hour outside that span ends it.
test.each([
  ['follows another one', () => Date.now(), 'active'],
  ['was brought back', () => performance.timeOrigin - HOUR, null],
  ['was brought back with the clock turned back', () => Date.now() + HOUR, null],
])('beside a till, a tab that %s is admitted: %3$s', (_, leftAt, admission) => {
  // The session is ended only where the license names a real store, so without this all cases
  // would stay active.
  localStorage.setItem('drovi_pos_license', JSON.stringify({ storeId: STORE_ID }))
  sessionStorage.setItem('drovi_pos_owner_session', 'active')
  sessionStorage.setItem('drovi_pos_page_left_at', String(leftAt()))
  endVisitOfClosedTab()
  expect(sessionStorage.getItem('drovi_pos_owner_session')).toBe(admission)
})
