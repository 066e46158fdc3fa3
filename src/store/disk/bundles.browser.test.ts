/*
 * Checks that a long restored history reads, changes and deletes like single records while it
 * still lies in bundles, and that unpacking it loses nothing. restoreWithoutUnpacking holds the
 * unpacking back so that a test can work on bundled records. A test that wants them unpacked later
 * lifts the refusal and then reloads the shop, because a refused run has ended and the next start
 * has to take it up. rowCounts tells the two states apart, since a bundle is one row.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { failNextWrite, reloadShop, STORE_ID, stored, testShop } from '../../../test/support/shop.js'
import { normalizeDetailedSale, normalizeStockMutationRecord, STORAGE_KEYS } from '../../domain/index.js'
import { transactionDao } from '../repositories/transaction_dao.js'
import { pos } from '../state/pos.js'
import { replaceLists } from '../state/replace_lists.js'
import { putInBulk, readRecord } from './bundles.js'
import { resultOf } from './database.js'
import { indexedDbHelper } from './object_store.js'
import type { RecordKey } from './schema.js'

/**
 * More than the 1,000 that putInBulk still puts singly, so each list becomes four bundles of 250
 * and one of 100.
 */
const COUNT = 1_100
/**
 * The numbers aren't padded and the keys sort as text: TRX-10 comes before TRX-2, so a bundle
 * doesn't hold a plain run of numbers.
 */
const rows = (prefix: string, more = {}) =>
  Array.from({ length: COUNT }, (_, index) => ({ id: `${prefix}-${index}`, storeId: STORE_ID, ...more }))
const history = (note = '') => ({
  transactions: rows('TRX', { klerked: true, synced: false }).map((row) => normalizeDetailedSale(row)),
  mutations: rows('MUT', { note, synced: true }).map((row) => normalizeStockMutationRecord(row)),
})
const restore = (lists = history()) => replaceLists(pos, () => ({ lists }))

/** How many rows the two stores have, be they records or bundles. */
function rowCounts(): Promise<(number | null)[]> {
  const { db } = indexedDbHelper
  // Without a database the count is null, which untilUnpacked never matches.
  const count = (store: string) => db && resultOf(db.transaction(store).objectStore(store).count())
  return Promise.all([count('transactions'), count('mutations')])
}

/** In one transaction: each of its own would read a whole bundle. */
function findEach(store: string, keys: readonly RecordKey[]) {
  const source = indexedDbHelper.db?.transaction(store).objectStore(store)
  return Promise.all(keys.map((key) => source && readRecord(source, key)))
}

/** Restores a long history, of which nothing is unpacked until the answered function is called. */
async function restoreWithoutUnpacking(): Promise<() => void> {
  await testShop()
  // Taken before the spy is set, or the calls that are let through would end in the spy again.
  const { getKey } = IDBObjectStore.prototype
  const refusal = vi.spyOn(IDBObjectStore.prototype, 'getKey').mockImplementation(function (this: IDBObjectStore, key) {
    // unpackBundles asks from the empty array on, while readRecord asks from `[key]` on, an array
    // of one, and has to keep working. unpackBundles catches the error and leaves the bundles as
    // they are.
    const asksForAnyBundle = key instanceof IDBKeyRange && key.lower.length === 0
    if (!asksForAnyBundle) return getKey.call(this, key)
    throw new DOMException('The connection is closing.', 'InvalidStateError')
  })
  onTestFinished(() => refusal.mockRestore())
  expect(await restore()).toEqual({ success: true })
  expect(await rowCounts()).toEqual([5, 5])
  return () => refusal.mockRestore()
}

/**
 * A restore answers before its bundles are unpacked, so the counts have to be polled.
 */
const untilUnpacked = (counts = [COUNT, COUNT]) => expect.poll(rowCounts).toEqual(counts)

test('a long history ends as single records', async () => {
  await testShop()
  await restore()
  await untilUnpacked()
})

test('bundled records are found by their key, in their list and by the next start', async () => {
  await restoreWithoutUnpacking()
  const ids = rows('TRX').map(({ id }) => id)
  expect(await findEach('transactions', ids)).toEqual(history().transactions)
  expect(await indexedDbHelper.get('transactions', 'TRX-5')).toMatchObject({ id: 'TRX-5' })
  // As text this key falls between TRX-599 and TRX-6, inside the third bundle. The lookup does
  // reach a bundle and must find nothing in it.
  expect(await indexedDbHelper.get('transactions', 'TRX-5x')).toBeUndefined()
  expect(await stored('mutations')).toHaveLength(COUNT)

  await reloadShop()
  // The mirror keeps at most 200 movements that were sent, as these are, so the full count has to
  // come out of the bundles.
  expect([pos.transactions.length, pos.mutations.length, pos.loaded.isComplete]).toEqual([COUNT, COUNT, true])
})

test('the next start unpacks what is left, and what has changed or gone since stays so', async () => {
  const allowUnpacking = await restoreWithoutUnpacking()
  await pos.updateRecords(['transactions'], async ({ getMany }) => ({
    transactions: [...(await getMany('transactions', ['TRX-700'])).values()].map((sale) => ({ ...sale, shift: 'X' })),
  }))
  await transactionDao.markSynced(['TRX-800'])
  pos.mutations = pos.mutations.filter(({ id }) => id !== 'MUT-900')
  await pos.saveMutations()
  const changed = async () => (await stored('transactions')).filter(({ shift, synced }) => shift === 'X' || synced)
  // The two changed sales now lie both singly and in a bundle, and must count once.
  expect(await stored('transactions')).toHaveLength(COUNT)
  expect(await changed()).toMatchObject([{ id: 'TRX-700' }, { id: 'TRX-800' }])

  allowUnpacking()
  await reloadShop()
  // One movement fewer: unpacking must not bring MUT-900 back.
  await untilUnpacked([COUNT, COUNT - 1])
  expect(await changed()).toMatchObject([{ id: 'TRX-700' }, { id: 'TRX-800' }])
  expect(pos.transactions).toHaveLength(COUNT)
})

test('a save of many bundled records reads each bundle once', async () => {
  await restoreWithoutUnpacking()
  const get = vi.spyOn(IDBObjectStore.prototype, 'get')
  onTestFinished(() => get.mockRestore())
  for (const sale of pos.transactions) sale.shift = 'X'
  expect(await pos.saveTransactions()).toEqual({ success: true })

  // Lookups of single records find nothing here and are filtered out. Without the sharing in
  // readBundleOnce there would be a bundle read for each of the 1,100 sales.
  expect(get.mock.results.filter(({ value }) => value.result?.records).length).toBe(5)
  expect((await stored('transactions')).map(({ shift }) => shift)).toEqual(Array(COUNT).fill('X'))
})

test('a full device can be rid of a history that it has no room to unpack', async () => {
  await restoreWithoutUnpacking()
  // Emptying the list may only delete bundles; putting a record back would meet this failure.
  failNextWrite('mutations')
  pos.mutations = []
  expect(await pos.saveMutations()).toEqual({ success: true })
  expect(await rowCounts()).toEqual([5, 0])
})

test("a bundle's first and last record can be deleted, also when they were changed before", async () => {
  const allowUnpacking = await restoreWithoutUnpacking()
  const ids = rows('TRX')
    .map(({ id }) => id)
    .sort()
  // In key order, 0 and 249 are the ends of the first bundle, 250 starts the second and 1,099 ends
  // the last. All but the first are changed beforehand, so they have a single copy to delete as
  // well.
  const gone = ids.filter((_, index) => [0, 249, 250, COUNT - 1].includes(index))
  await transactionDao.markSynced(gone.slice(1))
  for (const id of gone) await indexedDbHelper.delete('transactions', id)
  const found = await findEach('transactions', ids)
  expect(ids.filter((_, index) => !found[index])).toEqual(gone)

  // A start merges the mirror into the list, so a deleted sale that is still there could return
  // and spoil the count.
  localStorage.removeItem(STORAGE_KEYS.TRANSACTIONS)
  allowUnpacking()
  await reloadShop()
  await untilUnpacked([COUNT - gone.length, COUNT])
})

test('odd keys are found again', async () => {
  await testShop()
  const ids = Array.from({ length: 300 }, (_, index) => [index, `${index}`, `😀${index}`, `\uffff${index}`]).flat()
  const records = ids.map((id) => ({ id }))
  await indexedDbHelper.write(['mutations'], (transaction) => putInBulk(transaction.objectStore('mutations'), records))
  expect(await findEach('mutations', ids)).toEqual(records)
})

test('a second restore replaces what is still bundled', async () => {
  await restoreWithoutUnpacking()
  await restore({ ...history('lagi'), transactions: [] })
  expect(await stored('transactions')).toEqual([])
  // The ids are the same as before, so an old copy that survived would show by its empty note.
  expect((await stored('mutations')).map(({ note }) => note)).toEqual(Array(COUNT).fill('lagi'))
})

test('a refused bundle undoes the whole restore', async () => {
  await testShop()
  failNextWrite('mutations')
  expect(await restore()).toMatchObject({ success: false })
  // The sales must be gone too, though only a write of movements was refused.
  expect(await rowCounts()).toEqual([0, 0])
})
