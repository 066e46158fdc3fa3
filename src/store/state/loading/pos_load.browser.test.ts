/*
 * Checks what a page holds in its first moment, filled from key-value storage. The tests go
 * through `load`, which prepares a shop, writes raw values under the till's keys and then begins a
 * reload. What they look at is the repair of odd values, the owner's PIN, unsent deletions and who
 * counts as signed in.
 */
import { expect, it } from 'vitest'
import { beginReload, testShop } from '../../../../test/support/shop.js'
import { posStore } from '../../live/cart_store.js'
import type { POSStore } from '../pos_state.js'

const store = { storeId: 'TOKO1' }
const owner = { nik: '1000', name: 'Sari', role: 'OWNER', ...store }
const cashier = { nik: '1001', name: 'Ani', role: 'KASIR', ...store }

/** The first moment of a page whose key-value stores hold these values, as they stand. */
async function load(stored: Record<string, unknown>, session: Record<string, unknown> = {}): Promise<POSStore> {
  // Starts without a user, products or employees, so that those found later come from the values
  // below.
  await testShop({ user: null, products: [], employees: [] })
  const write = (storage: Storage, values: Record<string, unknown>) => {
    for (const [key, value] of Object.entries(values)) {
      // Text goes in as it stands, so a case can store broken JSON such as "[{" or a flag such as
      // "true".
      storage.setItem(`drovi_pos_${key}`, typeof value === 'string' ? value : JSON.stringify(value))
    }
  }
  // The case's own values come last and can replace the licence, as the one with a PIN does.
  write(localStorage, { license: { ...store, clientName: 'Toko Sari' }, ...stored })
  write(sessionStorage, session)
  return (await beginReload()).pos
}

it('has what the till needs, whatever state the values are in', async () => {
  const pos = await load({
    settings: { taxRate: 11, storeId: 'STR-001' },
    settings_dirty: 'true',
    products: [{ id: 'P-1', ...store }, { id: 'P-1', ...store }, { id: 'P-2', storeId: 'TOKO2' }, { id: 'P-3' }, null],
    waste: [{ id: 'W-1', ...store }],
    employees: [{ nik: '1001' }],
    hold_carts: '[{',
    active_shift: { status: 'OPEN', shift: 2 },
    active_cart: { cashierNik: 1001, activeMember: { id: 'MBR-9' } },
  })
  // One of five products is left: P-1 was there twice, P-2 is another store's, P-3 names no store
  // and null is no record. An employee without a store is kept and gets this one's.
  expect(pos).toMatchObject({
    settings: { storeId: 'TOKO1', storeName: 'Toko Sari', taxPercent: 11 },
    _settingsDirty: true,
    _productsDirty: false,
    products: [{ id: 'P-1' }],
    wasteRecords: [{ id: 'W-1' }],
    employees: [{ nik: '1001', storeId: 'TOKO1' }],
    holdCarts: [],
    activeShift: { status: 'OPEN', shift: '2' },
    activeMember: { id: 'MBR-9' },
    activeCartCashierNik: '1001',
  })
  // The very same list, not an equal one: what the cart store adds must show here too.
  expect(pos.cart).toBe(posStore.items)
})

it('gives every copy of the owner the PIN of the store', async () => {
  const pos = await load({
    license: { ...store, pin: '2222' },
    settings: { supervisorPin: '1111' },
    employees: [{ ...owner, pin: '1111' }],
  })
  expect([pos.settings.supervisorPin, pos.settings.cosPin, pos.employees[0]?.pin]).toEqual(['2222', '2222', '2222'])
})

it.each([
  [true, ['MBR-1', 'MBR-2']],
  [false, ['MBR-2']],
])('keeps a deleted member while the deletion is unsent: %s', async (isUnsent, expected) => {
  const members = [
    { id: 'MBR-1', isActive: false, ...store },
    { id: 'MBR-2', ...store },
  ]
  const pos = await load({ members, members_dirty: String(isUnsent) })
  expect(pos.members.map(({ id }) => id)).toEqual(expected)
})

const ownerSession = { owner_session: 'active', owner_session_role: 'OWNER' }

it.each([
  ['the employee of the device', { active_employee: cashier }, {}, '1001'],
  ['nobody for a tab that remembers more than the device', {}, { active_employee: owner }, undefined],
  ['one whom the list does not know', { active_employee: { ...cashier, nik: '1009' } }, {}, '1009'],
  ['no one who was dismissed', { active_employee: { ...cashier, nik: '1002' } }, {}, undefined],
  ['the owner', {}, ownerSession, '1000'],
  ['no owner from before a lock', {}, { ...ownerSession, owner_session_visit: 'V1' }, undefined],
  ['the owner of this store', { owner_store_id: 'toko1' }, { ...ownerSession, owner_session_TOKO1: 'active' }, '1000'],
  [
    'no owner of another store',
    { owner_store_id: 'TOKO2' },
    { ...ownerSession, owner_session_TOKO1: 'active', owner_session_TOKO2: 'active' },
    undefined,
  ],
])('signs in %s', async (_, stored, session, nik) => {
  // The list has 1002 as dismissed, which must outweigh the stored copy that doesn't say so. 1009
  // is missing from the list, so the stored copy is all there is to go by.
  const employees = [cashier, { ...cashier, nik: '1002', status: 'INACTIVE' }, owner]
  expect((await load({ employees, ...stored }, session)).currentUser?.nik).toBe(nik)
})
