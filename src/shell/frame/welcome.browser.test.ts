/*
 * Covers when the greeting appears and when it stays away, on a mounted page with nobody signed in
 * and neither greeting key expected to be set.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { mountPage } from '../../../test/support/page.js'
import { testShop } from '../../../test/support/shop.js'
import { STORAGE_KEYS } from '../../domain/index.js'
import { byId } from '../page_elements.js'
import { checkAndShowWelcomeModal, handleWelcomeDismiss } from './welcome.js'

const text = (id: string) => byId(id).textContent

beforeEach(async () => {
  await testShop({ user: null, storage: { [STORAGE_KEYS.ONBOARDING_SEEN]: null } })
  mountPage()
  // An account without a name or an id: it counts as a store, yet both texts must then come from
  // the settings.
  vi.stubGlobal('getStoredStoreAccount', () => ({}))
})

afterEach(() => {
  vi.unstubAllGlobals()
})

test('greets a store once', () => {
  expect(checkAndShowWelcomeModal()).toBe(true)
  expect(text('welcome-store-info-text')).toBe('Toko "Toko Uji" siap digunakan! Akun operasional bawaan:')
  expect(text('welcome-meta-store-id')).toBe('STR-UJI1')
  handleWelcomeDismiss()
  // The employee login is still to come.
  expect(document.body.classList.contains('modal-open')).toBe(true)
  // Dismissing has stored both keys, so the next check stops before it shows anything.
  expect(checkAndShowWelcomeModal()).toBe(false)
})

test.each([
  ['on a device without a store', () => vi.stubGlobal('getStoredStoreAccount', () => null)],
  ['after an older greeting', () => localStorage.setItem(STORAGE_KEYS.WELCOME_SEEN, '1')],
])('stays away %s', (_when, prepare) => {
  // Runs after the common set-up, so its stub replaces the account given there.
  prepare()
  expect(checkAndShowWelcomeModal()).toBe(false)
})
