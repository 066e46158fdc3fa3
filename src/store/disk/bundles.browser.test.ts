import { expect, onTestFinished, test, vi } from 'vitest'
import { failNextWrite, reloadShop, STORE_ID, stored, testShop } from '../../../test/support/shop.js'
import { normalizeDetailedSale, normalizeStockMutationRecord } from '../../domain/index.js'
import { transactionDao } from '../repositories/transaction_dao.js'
import { pos } from '../state/pos.js'
import { replaceLists } from '../state/replace_lists.js'
import { resultOf } from './database.js'
import { indexedDbHelper } from './object_store.js'

const COUNT = 1_100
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
  const count = (store: string) => db && resultOf(db.transaction(store).objectStore(store).count())
  return Promise.all([count('transactions'), count('mutations')])
}

/** Restores a long history, of which nothing is unpacked until the answered function is called. */
async function restoreWithoutUnpacking(): Promise<() => void> {
  await testShop()
  const refusal = vi.spyOn(IDBObjectStore.prototype, 'getKey').mockImplementation(() => {
    throw new DOMException('The connection is closing.', 'InvalidStateError')
  })
  onTestFinished(() => refusal.mockRestore())
  expect(await restore()).toEqual({ success: true })
  expect(await rowCounts()).toEqual([5, 5])
  return () => refusal.mockRestore()
}

const untilUnpacked = (counts = [COUNT, COUNT]) => expect.poll(rowCounts, { timeout: 30_000 }).toEqual(counts)

test('a long history ends as single records', async () => {
  await testShop()
  await restore()
  await untilUnpacked()
})

test('bundled records are found by their key, in their list and by the next start', async () => {
  await restoreWithoutUnpacking()
  const sales = await Promise.all(rows('TRX').map(({ id }) => indexedDbHelper.get('transactions', id)))
  expect(sales).toEqual(history().transactions)
  expect(await indexedDbHelper.get('transactions', 'TRX-5x')).toBeUndefined()
  expect(await stored('mutations')).toHaveLength(COUNT)

  await reloadShop()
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
  expect(await stored('transactions')).toHaveLength(COUNT)
  expect(await changed()).toMatchObject([{ id: 'TRX-700' }, { id: 'TRX-800' }])

  allowUnpacking()
  await reloadShop()
  await untilUnpacked([COUNT, COUNT - 1])
  expect(await changed()).toMatchObject([{ id: 'TRX-700' }, { id: 'TRX-800' }])
  expect(pos.transactions).toHaveLength(COUNT)
})

test('a second restore replaces what is still bundled', async () => {
  await restoreWithoutUnpacking()
  await restore({ ...history('lagi'), transactions: [] })
  expect(await stored('transactions')).toEqual([])
  expect((await stored('mutations')).map(({ note }) => note)).toEqual(Array(COUNT).fill('lagi'))
})

test('a refused bundle undoes the whole restore', async () => {
  await testShop()
  failNextWrite('mutations')
  expect(await restore()).toMatchObject({ success: false })
  expect(await rowCounts()).toEqual([0, 0])
})
