import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { checkAndShowWelcomeModal, handleWelcomeDismiss } from './welcome.js'

const text = (id: string) => document.getElementById(id)?.textContent

beforeEach(() => {
  localStorage.clear()
  vi.stubGlobal('pos', { settings: {}, currentUser: null })
  vi.stubGlobal('getStoredStoreAccount', () => ({}))
  document.body.innerHTML = `
    <div id="modal-welcome-onboarding" class="hidden">
      <p id="welcome-store-info-text"></p><output id="welcome-meta-store-id">STR-XXXX</output>
    </div>`
})

afterEach(() => {
  vi.unstubAllGlobals()
})

test('greets a store once', () => {
  expect(checkAndShowWelcomeModal()).toBe(true)
  expect(text('welcome-store-info-text')).toBe('Toko "Toko Kasir" siap digunakan! Akun operasional bawaan:')
  expect(text('welcome-meta-store-id')).toBe('STR-XXXX')
  handleWelcomeDismiss()
  // The employee login is still to come.
  expect(document.body.classList.contains('modal-open')).toBe(true)
  expect(checkAndShowWelcomeModal()).toBe(false)
})

test.each([
  ['on a device without a store', () => vi.stubGlobal('getStoredStoreAccount', () => null)],
  ['after an older greeting', () => localStorage.setItem('drovipos_welcome_seen', '1')],
])('stays away %s', (_when, prepare) => {
  prepare()
  expect(checkAndShowWelcomeModal()).toBe(false)
})
