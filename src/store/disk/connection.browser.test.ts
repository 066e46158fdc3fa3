/*
 * Takes the database away from a running till, by refusing its opening or by closing its
 * connection, and checks what the till sells, shows and stores meanwhile. The tests start from a
 * shop with one product and a sale that only the object store has. They compare the page's own
 * lists with the records read back, so a sale that reaches just one of the two is noticed.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { kopi, reloadShop, stored, testShop } from '../../../test/support/shop.js'
import { STORAGE_KEYS } from '../../domain/index.js'
import { transactionRepository } from '../repositories/transaction_repository.js'
import { pos } from '../state/pos.js'
import { indexedDbHelper as posDB } from './object_store.js'

const FULL = '#storage-full-notice'
const LOCKED = '#storage-locked-notice'

/**
 * The page's count comes first, then the object store's: a refused sale may change neither, a
 * stored one lowers both.
 */
const stockOfKopi = async () => [pos.products[0]?.stock, (await posDB.get('products', kopi.id))?.stock]
const sell = (id: string) =>
  transactionRepository.processTransaction({
    id,
    items: [{ productId: kopi.id, name: kopi.name, price: 5000, qty: 1 }],
  })

/** As a browser does whose disk has no room, or whose files are damaged. */
function refuseToOpen(name: string, message = ''): () => void {
  // `openVersion` is async, so this throw reaches `Connection` as a rejection, just as a failed
  // request would.
  const open = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException(message, name)
  })
  return () => open.mockRestore()
}

/** What the browser does after a write that found no room. */
function loseConnection(): void {
  // The browser fires no `close` event when the page itself closes a connection, so the next line
  // sends it by hand.
  posDB.db?.close()
  posDB.db?.dispatchEvent(new Event('close'))
}

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  await testShop({ products: [kopi], transactions: [{ id: 'TRX-1' }] })
  // The mirrors are short: this sale is only in the object store.
  localStorage.removeItem(STORAGE_KEYS.TRANSACTIONS)
})
afterEach(() => {
  vi.restoreAllMocks()
  // The tests share one document, and a notice left over would spoil the next count of exactly
  // one.
  for (const notice of document.querySelectorAll('.storage-notice')) notice.remove()
})

it.each([
  ['is full', 'QuotaExceededError', '', FULL],
  ['is full, in the words of another moment', 'UnknownError', 'IO error: FILE_ERROR_NO_SPACE', FULL],
  ['is damaged', 'UnknownError', 'Internal error opening backing store', LOCKED],
])('a till whose disk %s at its start refuses to sell, and goes on by itself', async (_, name, message, notice) => {
  // This has to stand before the reload, which opens the database.
  const makeRoom = refuseToOpen(name, message)
  await reloadShop()
  expect(await sell('TRX-2')).toMatchObject({ success: false })
  expect(await pos.saveMembers()).toMatchObject({ success: false })
  expect(document.querySelectorAll(notice)).toHaveLength(1)
  expect([pos.products[0]?.stock, pos.transactions, pos.loaded.isComplete]).toEqual([kopi.stock, [], false])

  makeRoom()
  expect(await sell('TRX-3')).toMatchObject({ success: true })
  await pos.loaded.all
  expect(pos.loaded.isComplete).toBe(true)
  // TRX-1 comes back from the object store, and the refused TRX-2 is in neither list.
  for (const sales of [pos.transactions, await stored('transactions')]) {
    expect(sales.map(({ id }) => id).sort()).toEqual(['TRX-1', 'TRX-3'])
  }
  expect(await stockOfKopi()).toEqual([kopi.stock - 1, kopi.stock - 1])
})

it('a till whose connection was closed opens it again for the next write', async () => {
  loseConnection()
  expect(await sell('TRX-2')).toMatchObject({ success: true })

  loseConnection()
  // No `await` may come between the loss and this: the `close` listener can queue a new opening as
  // a microtask, which must meet the refusal.
  const makeRoom = refuseToOpen('QuotaExceededError')
  expect([await sell('TRX-3'), await pos.saveProducts()]).toMatchObject([{ success: false }, { success: false }])
  expect(document.querySelectorAll(FULL)).toHaveLength(1)
  makeRoom()
  expect(await sell('TRX-4')).toMatchObject({ success: true })
  expect(await stockOfKopi()).toEqual([kopi.stock - 2, kopi.stock - 2])
  // TRX-1, TRX-2 and TRX-4.
  expect(await stored('transactions')).toHaveLength(3)
})

it('a record that a closed database has refused is nowhere shown as a stored one', async () => {
  await posDB.put('hold_carts', { id: 'H1' })
  loseConnection()
  refuseToOpen('QuotaExceededError')
  expect(await posDB.putMany('hold_carts', [{ id: 'H2' }])).toBe(false)
  expect(await posDB.setAll('hold_carts', [{ id: 'H3' }])).toBe(false)
  expect(await posDB.delete('hold_carts', 'H1')).toBe(false)
  // The opening still fails here, yet H1 is listed because its deletion was refused too.
  expect(await posDB.getAll('hold_carts')).toEqual([{ id: 'H1' }])
})
