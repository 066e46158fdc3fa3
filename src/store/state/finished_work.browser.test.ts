/*
 * Checks when a cart or a shift that is still there after a start counts as finished, and when it
 * must stay. The first case of each table is one that does finish it; the others change one thing
 * that decides, such as the terminal or the time. Times are relative to the present, because a
 * cart is dated when it is filled.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { normalizeKlerkRecord, normalizeProductRecord, normalizeTransactionRecord } from '../../domain/index.js'
import { PosStore } from '../live/cart_store.js'
import { dropClosedShift, dropSoldCart } from './finished_work.js'
import { POSStore } from './pos_state.js'

/**
 * With -1 this is a minute ago, with 1 a minute ahead: later than whatever the test does itself.
 */
const minutes = (count: number) => new Date(Date.now() + count * 60_000).toISOString()
const KOPI = normalizeProductRecord({ id: 'KOPI', name: 'Kopi A' })

let pos: POSStore

beforeEach(() => {
  localStorage.clear()
  localStorage.setItem('drovi_pos_terminal_slot', 'K2')
  pos = new POSStore()
  vi.stubGlobal('pos', pos)
})
afterEach(() => vi.unstubAllGlobals())

// Each row changes a sale of 2 KOPI on K2, dated after the cart, and gives the number of cart
// lines left.
it.each([
  ['empties a cart that was sold', {}, 0],
  ['keeps one with more than was sold', { items: [{ productId: 'KOPI', qty: 1 }] }, 1],
  ['keeps one that was filled after the sale', { createdAt: minutes(-1) }, 1],
  ['keeps one when another terminal sold the same', { terminalId: 'K1' }, 1],
  ['keeps one after the clock was set back, beside a mirrored sale', { id: 'TRX-MIRRORED' }, 1],
])('%s', (_, changes, lines) => {
  const posStore = new PosStore(null, true)
  vi.stubGlobal('posStore', posStore)
  posStore.addItem(KOPI, 2)
  const items = [{ productId: 'KOPI', qty: 2 }]
  pos.transactions = [
    normalizeTransactionRecord({ id: 'TRX-1', terminalId: 'K2', createdAt: minutes(1), items, ...changes }),
  ]
  // A sale in this set was in the mirror already, so its later time doesn't prove that the cart is
  // out of date.
  dropSoldCart(pos, new Set(['TRX-MIRRORED']))
  expect(posStore.items).toHaveLength(lines)
})

it.each([
  ['ends a shift whose closing the mirror lacks', {}, [], true],
  ['leaves a shift open beside a closing that the mirror has', {}, ['KLR-1'], false],
  ['leaves a shift open that was opened after the closing', { createdAt: minutes(-1) }, [], false],
  ['leaves a shift open when another terminal was closed', { terminalSlot: 'K1' }, [], false],
])('%s', (_, changes, mirrored, isEnded) => {
  pos.activeShift = {
    status: 'OPEN',
    shift: '1',
    initialCash: 0,
    cashierNik: '1002',
    cashierName: 'Sari',
    cashierRole: 'KASIR',
    terminalSlot: 'K2',
    openedAt: minutes(0),
  }
  // With minutes(-1) the closing is older than the opening, so it ended an earlier shift.
  pos.klerkHistory = [normalizeKlerkRecord({ id: 'KLR-1', terminalSlot: 'K2', createdAt: minutes(1), ...changes })]
  dropClosedShift(pos, new Set(mirrored))
  expect(pos.activeShift === null).toBe(isEnded)
})
