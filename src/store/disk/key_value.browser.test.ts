/*
 * Fills the browser's own localStorage and checks what gives way when a value no longer fits:
 * first the snapshot, then synced records, and unsent ones only where the object store has them
 * too. One test takes the store away altogether, and then single values last in memory while lists
 * are refused.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { reloadShop, STORE_ID, testShop } from '../../../test/support/shop.js'
import { normalizeExpenseRecord } from '../../domain/index.js'
import { readJson, readStorageItem, removeStorageItem, saveArrayToStorage, writeStorageItem } from './key_value.js'

const SNAPSHOT = 'drovi_pos_latest_auto_snapshot'

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  // This works only after the globals are restored, as one test replaces localStorage with
  // undefined.
  localStorage.clear()
})

/** Fills the store until only so many characters fit. */
function leaveRoom(characters: number): void {
  // Holds the wanted space while the fillers take the rest, and is removed at the end to free it.
  localStorage.setItem('room', 'x'.repeat(characters))
  for (let size = 2 ** 22; size >= 1; size /= 2) {
    try {
      localStorage.setItem(`filler-${size}`, 'x'.repeat(size))
    } catch {
      // A smaller piece may still fit.
    }
  }
  localStorage.removeItem('room')
}

const sales = (count: number, synced: boolean) =>
  Array.from({ length: count }, (_, index) => ({ id: `${synced}-${index}`, synced, note: 'x'.repeat(900) }))

it('gives a full store a shorter list that still has everything unsynced', () => {
  localStorage.setItem(SNAPSHOT, 'x'.repeat(10_000))
  leaveRoom(45_000)
  const list = [...sales(100, true), ...sales(30, false)]

  // A record takes about 940 characters, so 120 or 80 of them don't fit even without the snapshot,
  // but 40 do: all 30 unsent and 10 synced.
  expect(saveArrayToStorage('drovi_pos_transactions', list, 120)).toBe(true)
  const kept = readJson('drovi_pos_transactions')
  expect(kept).toHaveLength(40)
  expect(kept).toEqual([...sales(30, false), ...sales(10, true)])
  expect(readStorageItem(SNAPSHOT)).toBeUndefined()
})

it('makes room for the open shift at the expense of the largest list', () => {
  localStorage.setItem('drovi_pos_products', JSON.stringify(sales(200, true)))
  leaveRoom(0)
  writeStorageItem('drovi_pos_active_shift', '{"status":"OPEN"}')
  expect(localStorage.getItem('drovi_pos_active_shift')).toBe('{"status":"OPEN"}')
  // Where no object store keeps the list, it is halved by count, from 200 to 100. The fillers are
  // no mirrors and stay.
  expect(readJson('drovi_pos_products')).toHaveLength(100)
})

it('does not try a refused mirror again until it is shorter', () => {
  leaveRoom(20_000)
  // Unsent records stay at every size, so each try would select the same 50, and only the first is
  // written.
  expect(saveArrayToStorage('drovi_pos_mutations', sales(50, false), 200)).toBe(false)
  const setItem = vi.spyOn(Storage.prototype, 'setItem')
  // 51 is not below the refused 50, so the list is skipped before it is even serialised.
  expect(saveArrayToStorage('drovi_pos_mutations', sales(51, false), 200)).toBe(false)
  expect(setItem).not.toHaveBeenCalled()
  expect(saveArrayToStorage('drovi_pos_mutations', sales(10, false), 200)).toBe(true)
})

it('cuts unsent records from the mirror, and makes room with them, while the object store has them', async () => {
  const { pos, posDB } = await testShop()
  pos.expenses = sales(1000, false).map((row) => normalizeExpenseRecord({ ...row, description: row.note }, STORE_ID))
  await pos.saveExpenses()
  expect(readStorageItem('drovi_pos_expenses')?.length).toBeLessThanOrEqual(200_000)
  expect(readJson('drovi_pos_expenses')).toContainEqual(pos.expenses[0])

  leaveRoom(0)
  expect(writeStorageItem('drovi_pos_active_cart', 'x'.repeat(5000))).toBe(true)
  // The mirror was cut twice, so the full thousand can only come from the object store.
  expect((await reloadShop()).pos.expenses).toHaveLength(1000)
  posDB.close()
})

it('keeps values in memory while the platform has no store', () => {
  vi.stubGlobal('localStorage', undefined)
  writeStorageItem('drovi_pos_settings', '5')
  expect(readStorageItem('drovi_pos_settings')).toBe('5')
  expect(saveArrayToStorage('drovi_pos_returns', [])).toBe(false)
  // The map in memory outlives the test, so the value has to be removed from it.
  removeStorageItem('drovi_pos_settings')
  expect(readStorageItem('drovi_pos_settings')).toBeUndefined()
})
