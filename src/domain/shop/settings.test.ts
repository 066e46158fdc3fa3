/*
 * Checks how settings under mixed field names collapse into one record, and when the fallback
 * store id is used.
 */
import { expect, test } from 'vitest'
import { normalizeSettingsRecord } from './settings.js'

// In the third row the alias comes later and fills the empty storeName; in the fourth the field's
// own name comes last and overwrites 'Lama' with ''.
test.each([
  [{ store_name: 'Lama', storeName: 'Baru' }, { storeName: 'Baru' }],
  [{ storeName: 'Baru', store_name: 'Lama' }, { storeName: 'Baru' }],
  [{ storeName: '', store_name: 'Lama' }, { storeName: 'Lama' }],
  [{ store_name: 'Lama', storeName: '' }, { storeName: '' }],
  [{ terminal_id: '', terminal_slot: 'K2', terminal_slot_id: 'K1' }, { terminalSlot: 'K2' }],
  [{ service_charge: 0, service_charge_rate: 5 }, { serviceChargeRate: 0 }],
  [
    { store_code: 'str-7k2q', storeCode: 'POS-02' },
    { storeId: 'STR-7K2Q', storeCode: 'POS-02' },
  ],
  [{ receiptLogo: null }, { receiptLogo: null }],
  ['broken', {}],
])('%j is read as %j', (settings, expected) => {
  expect(normalizeSettingsRecord(settings)).toEqual(expected)
})

// The fallback replaces a missing or null id, not an empty one.
test.each([
  [{}, 'STR-7K2Q'],
  [{ storeId: null }, 'STR-7K2Q'],
  [{ storeId: '' }, ''],
  [{ storeId: 'str-own' }, 'STR-OWN'],
])('%j takes the store id "%s"', (settings, expected) => {
  expect(normalizeSettingsRecord(settings, 'str-7k2q').storeId).toBe(expected)
})
