/*
 * Checks how store ids and names are cleaned up, and from which source the current store is taken.
 * The cases for the current store replace the global `localStorage` and `pos`, and so show the
 * order: candidate, license, its older key, stored settings, living settings, fallback.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import {
  isLegacyDummyStoreId,
  isRealStoreId,
  normalizeStoreId,
  resolveCurrentStoreId,
  sanitizeStoreName,
} from './store_identity.js'

// Without this, the stubbed store and `pos` would reach the last test, which needs both to be
// absent.
afterEach(() => {
  vi.unstubAllGlobals()
})

// `STR-DEMO` is neither real nor a legacy dummy: the dummies are a smaller group than the
// sentinels.
test.each([
  [' str-7k2q ', 'STR-7K2Q', true, false],
  [12, '12', true, false],
  ['str-guest', 'STR-GUEST', false, false],
  ['dev-001', 'DEV-001', false, true],
  ['STR-DEMO', 'STR-DEMO', false, false],
  [null, '', false, false],
])('%j is "%s"; real: %s; legacy dummy: %s', (value, id, isReal, isDummy) => {
  expect([normalizeStoreId(value), isRealStoreId(value), isLegacyDummyStoreId(value)]).toEqual([id, isReal, isDummy])
})

test.each([
  [' Toko Maju ', 'Toko Maju'],
  ['Velmoran Store (Demo Dev)', 'Toko'],
  [' ', 'Toko'],
])('the store name "%s" counts as "%s"', (name, expected) => {
  expect(sanitizeStoreName(name, 'Toko')).toBe(expected)
})

describe('resolveCurrentStoreId', () => {
  const license = '{"storeId":"str-license"}'
  const settings = '{"store_id":"str-settings"}'
  const livePos = { settings: { storeId: 'str-live' } }

  // Sources that come later in the order are often filled too, so a case fails when the order
  // changes, not only when a source is ignored.
  test.each([
    ['the candidate', ' str-given ', { drovi_pos_license: license }, 'STR-GIVEN'],
    ['even a placeholder candidate', 'STR-MAIN', { drovi_pos_license: license }, 'STR-MAIN'],
    ['the signed-in store', 'STR-001', { drovi_pos_license: license, drovi_pos_settings: settings }, 'STR-LICENSE'],
    ['its older key', '', { drovipos_license_data: license, drovi_pos_settings: settings }, 'STR-LICENSE'],
    [
      'the settings',
      '',
      { drovi_pos_license: '{"storeId":"STR-GUEST"}', drovi_pos_settings: settings },
      'STR-SETTINGS',
    ],
    ['the settings past broken text', '', { drovi_pos_license: '{', drovi_pos_settings: settings }, 'STR-SETTINGS'],
    ['the living settings', 'str-guest', { drovi_pos_license: 'null' }, 'STR-LIVE'],
  ])('takes %s', (_, candidate, stored, expected) => {
    const entries = new Map(Object.entries(stored))
    vi.stubGlobal('localStorage', { getItem: (key: string) => entries.get(key) ?? null })
    vi.stubGlobal('pos', livePos)
    expect(resolveCurrentStoreId(candidate, 'fallback')).toBe(expected)
  })

  // The fallback is neither upper-cased nor tested for being a sentinel, so the caller gets back
  // exactly what it passed.
  test('gives the fallback unchanged where nothing is known', () => {
    expect(resolveCurrentStoreId('STR-001', 'str-guest')).toBe('str-guest')
  })
})
