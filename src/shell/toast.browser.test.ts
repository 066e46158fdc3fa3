/*
 * Checks the toast in a real page, since the popover's open state is part of what is tested. Time
 * is faked, so the tests step through a toast's life without waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { alertType, showToast, toastDuration } from './toast.js'

beforeEach(() => {
  document.body.innerHTML = '<div id="toast-container" popover="manual"></div>'
  vi.useFakeTimers()
})

afterEach(() => {
  vi.useRealTimers()
})

const host = () => document.getElementById('toast-container')

test('shows only the newest message, as text', () => {
  showToast('lama')
  showToast('<b>baru</b>', 'error')
  expect(host()?.childElementCount).toBe(1)
  expect(host()?.querySelector('p')?.textContent).toBe('<b>baru</b>')
  expect(host()?.matches(':popover-open')).toBe(true)
})

// The first toast would end at 1800 ms. The second appears at 1700, so at 2200 it must still
// stand, untouched by the first one's timer. Its own time ends at 3500, and at 4000 the container
// is empty and closed.
test('a newer message outlives the time of the one it replaced', () => {
  showToast('pertama', 'success')
  vi.advanceTimersByTime(1700)
  showToast('kedua', 'success')
  vi.advanceTimersByTime(500)
  expect(host()?.querySelector('p')?.textContent).toBe('kedua')
  vi.advanceTimersByTime(1800)
  expect(host()?.childElementCount).toBe(0)
  expect(host()?.matches(':popover-open')).toBe(false)
})

// Zero and the text "900" don't count as a duration, so both rows fall back to 1800 ms.
test.each([
  ['error', 10_000, 3500],
  ['warning', undefined, 3000],
  ['success', 1000, 1000],
  ['info', 0, 1800],
  ['success', '900', 1800],
] as const)('%s asked for %s stays %i ms', (type, asked, expected) => {
  expect(toastDuration(type, asked)).toBe(expected)
})

// The first text reports a success and a failure at once; the failure decides.
test.each([
  ['Transaksi berhasil, cetak gagal', 'error'],
  ['✅ Tersimpan', 'success'],
  ['Stok menipis', 'warning'],
])('an alert "%s" becomes a toast of type %s', (text, expected) => {
  expect(alertType(text)).toBe(expected)
})
