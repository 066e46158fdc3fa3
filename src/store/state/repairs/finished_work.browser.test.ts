import { expect, it } from 'vitest'
import { kopi, STORE_ID, testShop, withPowerCut } from '../../../../test/support/shop.js'
import { normalizeKlerkRecord, normalizeTransactionRecord } from '../../../domain/index.js'

const minutes = (count: number) => new Date(Date.now() + count * 60_000).toISOString()
const saleOfKopi = (changes = {}) =>
  normalizeTransactionRecord(
    { id: 'TRX-1', terminalId: 'K1', createdAt: minutes(5), items: [{ productId: kopi.id, qty: 2 }], ...changes },
    STORE_ID,
  )

it.each([
  ['empties a cart that was sold', {}, [], 0],
  ['keeps one with more than was sold', { items: [{ productId: kopi.id, qty: 1 }] }, [], 1],
  ['keeps one that was filled after the sale', { createdAt: minutes(-1) }, [], 1],
  ['keeps one when another terminal sold the same', { terminalId: 'K2' }, [], 1],
  ['keeps one after the clock was set back', {}, [saleOfKopi({ id: 'TRX-2', createdAt: minutes(60) })], 1],
])('after a power cut, %s', async (_, changes, transactions, lines) => {
  const { pos, posStore } = await testShop({ transactions })
  posStore.addItem(kopi, 2)
  await withPowerCut(() => pos.saveRecords({ transactions: [saleOfKopi(changes)] }))
  expect(posStore.items).toHaveLength(lines)
})

it.each([
  ['sends the members whose points a sale has changed', { memberId: 'MBR-1' }, true],
  ['sends no members for a sale without one', {}, false],
])('after a power cut, %s', async (_, changes, isUnsent) => {
  const { pos } = await testShop()
  await withPowerCut(() => pos.saveRecords({ transactions: [saleOfKopi(changes)] }))
  expect(pos._membersDirty).toBe(isUnsent)
})

it.each([
  ['ends a shift whose closing the mirror lacks', {}, false, true],
  ['leaves a shift open beside a closing that the mirror has', {}, true, false],
  ['leaves a shift open that was opened after the closing', { createdAt: minutes(-1) }, false, false],
  ['leaves a shift open when another terminal was closed', { terminalSlot: 'K2' }, false, false],
])('after a power cut, %s', async (_, changes, isMirrored, isEnded) => {
  const closing = normalizeKlerkRecord({ id: 'KLR-1', terminalSlot: 'K1', createdAt: minutes(5), ...changes }, STORE_ID)
  const { pos } = await testShop({ klerkHistory: isMirrored ? [closing] : [] })
  await withPowerCut(() => pos.saveRecords({ klerkHistory: [closing] }))
  expect(pos.activeShift === null).toBe(isEnded)
})
