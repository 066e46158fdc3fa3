/*
 * Checks in a real browser how the stock agreement is split between a small head record and a
 * large base record. Each test opens a shop, agrees on 1,200 products, and then looks at what was
 * written or what is read back. Covered are the size of a later write, a refused write, the
 * takeover of a single old record, a restore, and a base written by another tab.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { failNextWrite, reloadShop, STORE_ID, testShop } from '../../../test/support/shop.js'
import { STORAGE_KEYS } from '../../domain/index.js'
import { readJson } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { supabaseClient } from '../connection/rest_client.js'
import { SyncLink } from '../cycle/sync_link.js'
import {
  amendAgreement,
  knownBaseline,
  mirrorAgreement,
  readAgreement,
  setStockBaselineAfterRestore,
} from './agreement.js'

const link = () => new SyncLink(supabaseClient, STORE_ID)
/**
 * 1,200 products exceed both the 400 changes that a head may hold and the 1,000 up to which the
 * mirror is written at once. The quote in each id shows whether the hand-built JSON of the mirror
 * escapes its keys.
 */
const countsOf = (stock: number) => Object.fromEntries(Array.from({ length: 1_200 }, (_, at) => [`P"${at}`, stock]))
const agreed = async () => Object.fromEntries((await readAgreement(link())).baseline)

function agreeOn(counts: Record<string, number | undefined>) {
  return amendAgreement(link(), ({ baseline }) => {
    // An `undefined` count stands for a product that is taken out of the baseline.
    for (const [id, stock] of Object.entries(counts)) baseline.set(id, stock)
    return []
  })
}

test('a large catalogue stores only what has moved, and has all of it after a reload and in the mirror', async () => {
  await testShop()
  await agreeOn(countsOf(10))
  const put = vi.spyOn(IDBObjectStore.prototype, 'put')
  onTestFinished(() => put.mockRestore())
  await agreeOn({ 'P"1': 7, 'P"2': undefined, NEW: 0 })
  // Exactly one record was put, and its baseline holds the three changes, not the 1,200 counts.
  expect(put.mock.calls.map(([{ value }]) => value.baseline.size)).toEqual([3])

  await reloadShop()
  const { 'P"2': _gone, ...kept } = countsOf(10)
  const expected = { ...kept, 'P"1': 7, NEW: 0 }
  expect(await agreed()).toEqual(expected)
  mirrorAgreement(STORE_ID, await readAgreement(link()))
  // A mirror this long is written late, so the test has to wait for it.
  await expect.poll(() => readJson(STORAGE_KEYS.STOCK_BASELINE_PREFIX + STORE_ID)).toEqual(expected)
})

// The two cases take different ways: one change stays in the head, while 1,200 make a new base,
// which the page already keeps in memory when the write fails.
test.each([
  ['one product', { 'P"1': 3 }],
  ['all products', countsOf(3)],
])('a refused amendment of %s leaves the baseline as it was', async (_, counts) => {
  await testShop()
  await agreeOn(countsOf(10))
  failNextWrite()
  await expect(agreeOn(counts)).rejects.toThrow()
  expect(knownBaseline(STORE_ID)?.get('P"1')).toBe(10)
  expect(await agreed()).toEqual(countsOf(10))
})

test('a baseline that was stored as one record is taken over, and a restore leaves nothing of its base', async () => {
  await testShop()
  const masters = new Map([['P"1', 'abc,def']])
  const deltas = new Map([['P"1', -3]])
  const unanswered = { deltas, sentAt: '2026-07-04T09:40:00.000Z' }
  // The old form has all counts in one record, without a `baseStamp`, and its open parcel under
  // `unanswered`.
  const value = { baseline: new Map(Object.entries(countsOf(10))), masters, rowIds: new Map(), cursor: '', unanswered }
  await pos.saveRecords({ settings: [{ key: STORAGE_KEYS.STOCK_BASELINE_PREFIX + STORE_ID, value }] })
  // The first amendment finds 1,200 changes in the head and so moves them into a base.
  await agreeOn({ 'P"1': 7 })
  await reloadShop()
  expect(await agreed()).toEqual({ ...countsOf(10), 'P"1': 7 })
  expect([...(await readAgreement(link())).masters]).toEqual([['P"1', 'name=abc|barcode=def']])
  expect((await readAgreement(link())).parcel).toMatchObject({ deltas, isOpen: true })

  await setStockBaselineAfterRestore(STORE_ID, [{ id: 'NEW', stock: 2 }])
  // Amending after the restore would bring old counts back if the new head still named the former
  // base.
  await agreeOn({ 'P"1': 4 })
  expect(await agreed()).toEqual({ NEW: 2, 'P"1': 4 })
})

test('a base that another tab has folded replaces the one that this page has read', async () => {
  await testShop()
  await agreeOn(countsOf(10))
  const key = STORAGE_KEYS.STOCK_BASELINE_PREFIX + STORE_ID
  // The head names a stamp that differs from that of the base in this page's memory, which forces
  // the stored base to be read.
  const head = { baseline: new Map(), masters: new Map(), rowIds: new Map(), cursor: '', baseStamp: 'other' }
  const base = { stamp: 'other', baseline: new Map([['NEW', 2]]), masters: new Map() }
  await pos.saveRecords({
    settings: [
      { key, value: head },
      { key: `${key}_base`, value: base },
    ],
  })
  expect(await agreed()).toEqual({ NEW: 2 })
})
