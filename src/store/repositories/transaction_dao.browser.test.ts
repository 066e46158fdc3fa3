/*
 * Checks the sales DAO on a real object store together with its copies in pos and the mirror. The
 * three sales lie around a local midnight, so a day taken from the UTC timestamp would give other
 * figures.
 */
import { beforeEach, expect, it } from 'vitest'
import { STORE_ID, testShop } from '../../../test/support/shop.js'
import { normalizeTransactionRecord } from '../../domain/index.js'
import { readJson } from '../disk/key_value.js'
import { pos } from '../state/pos.js'
import { transactionDao as dao } from './transaction_dao.js'

const sale = (id: string, createdAt: string, changes = {}) =>
  normalizeTransactionRecord({
    id,
    storeId: STORE_ID,
    createdAt,
    payableAmount: 5000,
    profit: 1500,
    klerkId: 'KLR-1',
    klerked: true,
    ...changes,
  })

const EVENING = sale('TRX-1', '2026-07-04T15:00:00.000Z', { cashierNik: '1001' })
/**
 * At UTC+7 this is 00:30 on 5 July, though its timestamp still says 4 July.
 */
const NIGHT = sale('TRX-2', '2026-07-04T17:30:00.000Z')
const MORNING = sale('TRX-3', '2026-07-05T03:00:00.000Z')

beforeEach(() => testShop({ transactions: [EVENING, NIGHT, MORNING] }))

it('counts a sale after midnight on its local day only', async () => {
  expect(await dao.getTotalSalesByDate('2026-07-04')).toEqual({ totalRevenue: 5000, totalProfit: 1500, count: 1 })
  expect(await dao.countDailyTransactions('2026-07-05')).toBe(2)
  expect(await dao.getRecent(2)).toMatchObject([{ id: 'TRX-3' }, { id: 'TRX-2' }])
})

it('brings whole records into the page', async () => {
  pos.transactions = []
  await dao.syncAllToLocalStorage()
  expect(pos.transactions).toEqual([MORNING, NIGHT, EVENING])
  expect(readJson('drovi_pos_transactions')).toEqual(pos.transactions)
})

it('marks the sales that the backend has, and no others', async () => {
  // Copies, because markSynced changes the listed sales in place and the constants are compared
  // with later. TRX-3 is left out of the page but stays in the store.
  pos.transactions = [{ ...EVENING }, { ...NIGHT }]
  // The first id is trimmed, the blank one is dropped, and TRX-9 matches no sale and must not
  // create one.
  await dao.markSynced([' TRX-1 ', ' ', 'TRX-9'])
  const expected = [{ ...EVENING, synced: true }, NIGHT]
  expect(await dao.idb.getAll('transactions')).toEqual([...expected, MORNING])
  expect(pos.transactions).toEqual(expected)
  expect(readJson('drovi_pos_transactions')).toEqual(expected)
})
