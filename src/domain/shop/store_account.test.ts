/*
 * Checks how a row under various field names becomes an account with defaults, and which rows are
 * no account.
 */
import { expect, test } from 'vitest'
import { normalizeStoreAccountRecord } from './store_account.js'

// In the second row whatsapp beats phone, and the number 4821 becomes text. In the third a blank
// storeId still counts as present, so the filled store_id isn't tried.
test.each([
  [{ store_id: 'str-7k2q' }, { storeId: 'STR-7K2Q', clientName: 'Toko Retail', activeSlot: 'K1' }],
  [
    {
      storeCode: 'STR-7K2Q',
      store_name: ' Toko Maju ',
      owner_email: 'sari@toko.example',
      whatsapp: '62812',
      phone: '0811',
      terminal_slot: ' k2 ',
      created_at: '2026-07-05T01:00:00Z',
      supervisorPin: 4821,
    },
    {
      storeId: 'STR-7K2Q',
      clientName: 'Toko Maju',
      ownerEmail: 'sari@toko.example',
      ownerPhone: '62812',
      activeSlot: 'K2',
      registeredAt: '2026-07-05T01:00:00Z',
      pin: '4821',
    },
  ],
  [{ storeId: ' ', store_id: 'STR-7K2Q' }, null],
  [{ clientName: 'Toko Maju' }, null],
  [['STR-7K2Q'], null],
])('%j is the account %j', (row, account) => {
  expect(normalizeStoreAccountRecord(row)).toEqual(account)
})
