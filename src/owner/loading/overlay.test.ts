/*
 * Checks which copy of a record wins when lists from the device, the primary and the mirror are
 * laid over each other. Each case builds small lists in which the same id carries different
 * values, so the result shows whose copy was taken. Order is compared too: replaced rows keep
 * their place and additions follow.
 */
import { expect, test } from 'vitest'
import { debtOf, saleOf } from '../../../test/support/owner_records.js'
import { kopi, product } from '../../../test/support/samples.js'
import { type KasbonRecord, normalizeExpenseRecord, type TransactionRecord } from '../../domain/index.js'
import { underDevice, underDeviceStock, withMirror } from './overlay.js'

const sale = (id: string, grandTotal: number, synced = true) => saleOf(kopi, 1, { id, grandTotal, synced })
const totals = (sales: readonly TransactionRecord[]) => sales.map(({ id, grandTotal }) => `${id} ${grandTotal}`)

test('what the device has not sent counts over the primary’s copy, which counts over the rest', () => {
  const own = [sale('SENT', 1), sale('UNSENT', 1, false), sale('OWN', 1)]
  const primary = [sale('SENT', 2), sale('UNSENT', 2), sale('OTHERS', 2)]
  // UNSENT is swapped inside the primary's list, while OWN, which has no counterpart there, is
  // joined on at the end.
  expect(totals(underDevice('transactions', own, primary))).toEqual(['SENT 2', 'UNSENT 1', 'OTHERS 2', 'OWN 1'])
})

test('a product has the primary’s stock with what the device has moved since, and its unsent price', () => {
  const own = [product('A', { stock: 40 }), product('B', { stock: 7, priceA: 9000, synced: false }), product('C')]
  const primary = [product('A', { stock: 30 }), product('B', { stock: 5 }), product('D', { stock: 1 })]
  const [a, b] = own
  // A becomes 30 - 10 = 20, and the device's own 40 plays no part. B has no movement, so its
  // unsent copy gives the price but takes the stock 5 + 0.
  const products = underDeviceStock(own, primary, new Map([[a?.id ?? '', -10]]))
  expect(products.map(({ name, stock }) => [name, stock])).toEqual([
    [a?.name, 20],
    [b?.name, 5],
    ['D', 1],
    ['C', product('C').stock],
  ])
  expect(products[1]?.priceA).toBe(9000)
})

test('the mirror adds sales, and changes a record only when its copy is newer', () => {
  const held = [sale('A', 2)]
  expect(totals(withMirror('transactions', held, []))).toEqual(['A 2'])
  expect(totals(withMirror('transactions', held, [sale('A', 1), sale('B', 1)]))).toEqual(['A 2', 'B 1'])
  expect(totals(withMirror('transactions', [], [sale('B', 1)]))).toEqual(['B 1'])

  const debt = (status: KasbonRecord['status'], updatedAt: string) => [debtOf('K', { status, updatedAt })]
  const [march, june] = ['2026-03-01T00:00:00Z', '2026-06-01T00:00:00Z']
  expect(withMirror('kasbonRecords', debt('PAID', june), debt('OPEN', march))).toMatchObject([{ status: 'PAID' }])
  expect(withMirror('kasbonRecords', debt('OPEN', march), debt('PAID', june))).toMatchObject([{ status: 'PAID' }])

  const expense = (note: string) => [normalizeExpenseRecord({ id: 'E', amount: 1, note })]
  // Neither copy is given an update time here, so the cancellation mark in the note has to decide.
  const cancelled = expense('[DIBATALKAN] salah')
  expect(withMirror('expenses', expense(''), cancelled)).toEqual(cancelled)
})

test('a product that was deleted since the mirror last heard doesn’t come back with it', () => {
  const at = (name: string, updatedAt: string) => product(name, { updatedAt })
  const held = [at('A', '2026-06-01T00:00:00Z')]
  // The latest change among the held products is the cutoff: March falls before it, five past
  // midnight after it.
  const mirror = [at('DELETED', '2026-03-01T00:00:00Z'), at('NEW', '2026-06-01T00:05:00Z')]
  expect(withMirror('products', held, mirror).map(({ name }) => name)).toEqual(['A', 'NEW'])
})
