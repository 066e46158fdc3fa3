/*
 * Saves a receipt through its model into a real database and checks what is kept, refused and
 * counted.
 */
import { expect, it, vi } from 'vitest'
import { LpbModel, normalizeLpbRecord } from '../../domain/index.js'
import { IndexedDbHelper } from '../disk/object_store.js'
import { LogisticsDao } from './logistics_dao.js'

it('saves a valid receipt and keeps what its model lacks', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  // A random name gives the test a database of its own.
  const dao = new LogisticsDao(new IndexedDbHelper(`logistics_dao_${crypto.randomUUID()}`))
  const record = normalizeLpbRecord({
    id: 'INV-1',
    date: '2026-07-05',
    createdAt: '2026-07-04T17:30:00.000Z',
    items: [{ productId: 'P1', name: 'Kopi A', qty: 5, costPrice: 3500 }],
    paymentStatus: 'LUNAS',
    synced: true,
  })
  await dao.idb.put('lpb_records', record)
  expect(await dao.save(new LpbModel({ ...record, note: 'Dus rusak' }))).toBe(true)
  // Without items the model is invalid, so the note saved before must survive.
  expect(await dao.save(new LpbModel({ ...record, items: [] }))).toBe(false)
  expect(warn).toHaveBeenCalledOnce()
  expect(await dao.idb.getAll('lpb_records')).toEqual([{ ...record, note: 'Dus rusak' }])
  // Counted under its `date`, although `createdAt` falls on the 4th in UTC.
  expect([await dao.countDailyLpb('2026-07-05'), await dao.countDailyLpb('2026-07-04')]).toEqual([1, 0])
})
