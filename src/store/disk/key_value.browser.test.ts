import { afterEach, expect, it, vi } from 'vitest'
import { readJson, readStorageItem, removeStorageItem, saveArrayToStorage, writeStorageItem } from './key_value.js'

const SNAPSHOT = 'drovi_pos_latest_auto_snapshot'

afterEach(() => {
  vi.unstubAllGlobals()
  localStorage.clear()
})

/** Fills the store until only so many characters fit. */
function leaveRoom(characters: number): void {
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
  expect(readJson('drovi_pos_products')).toHaveLength(100)
})

it('keeps values in memory while the platform has no store', () => {
  vi.stubGlobal('localStorage', undefined)
  writeStorageItem('drovi_pos_settings', '5')
  expect(readStorageItem('drovi_pos_settings')).toBe('5')
  expect(saveArrayToStorage('drovi_pos_returns', [])).toBe(false)
  removeStorageItem('drovi_pos_settings')
  expect(readStorageItem('drovi_pos_settings')).toBeUndefined()
})
