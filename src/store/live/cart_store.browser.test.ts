/*
 * Exercises the cart store against real browser storage and `pos`: adding and removing lines,
 * totals, the order of saving and notifying, and what a reload restores. A reload is imitated by
 * building a second `PosStore` that persists, which reads what the shared one has written. Damaged
 * entries are put into storage by hand.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { testShop } from '../../../test/support/shop.js'
import { normalizeProductRecord } from '../../domain/index.js'
import { readJson } from '../disk/key_value.js'
import { pos } from '../state/pos.js'
import { PosStore, posStore as store } from './cart_store.js'

const coffee = normalizeProductRecord({ id: 'P1', name: 'Kopi A', price: 5000 })
const sugar = normalizeProductRecord({ id: 'P2', name: 'Gula B', price: 15_000 })

beforeEach(async () => {
  await testShop()
})

/**
 * Assigning `pendingCart` saves nothing; the notification from `clearCart` does. The parked lines
 * survive the clearing because that gives the store a new list instead of emptying this one.
 */
const park = () => {
  store.pendingCart = { time: '10.15', timestamp: 1, cart: store.items, totals: store.getTotals() }
  store.clearCart()
}
const storeCart = (state: unknown) => localStorage.setItem('drovi_pos_active_cart', JSON.stringify(state))

it('keeps a cart that the device has no room for, and logs that', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  // Replaced on the prototype, because a function assigned to `localStorage` itself would be
  // stored as an item.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  store.addItem(coffee)
  // Restored before the checks, so that a failing check can't leave storage broken for later
  // cases.
  full.mockRestore()
  expect(store.items).toHaveLength(1)
  expect(log).toHaveBeenCalledWith('[PosStore] Gagal menyimpan keranjang aktif:', 'drovi_pos_active_cart')
})

it('grows the line of a product and selects the last one', () => {
  store.addItem(coffee)
  store.addItem(sugar)
  store.addItem(coffee, 2)
  // Coffee is one line of 1 + 2 = 3 pieces, in its old place.
  expect(store.items).toMatchObject([
    { productId: 'P1', qty: 3, priceB: 5000 },
    { productId: 'P2', qty: 1 },
  ])
  // The last line, sugar, is selected although the coffee line grew.
  expect(store.selectedIndex).toBe(1)
  store.removeItem(5)
  store.removeItem(1)
  expect([store.items.length, store.selectedIndex]).toEqual([1, 0])
})

it('adds up lines, promotions, discount and tax', () => {
  pos.settings = { taxEnabled: true, taxPercent: 10 }
  store.addItem({ ...coffee, promoDiscountType: 'fixed', promoDiscountValue: 500 }, 2)
  store.addItem(sugar)
  store.setDiscount('percent', 50)
  // Coffee is 2 × (5000 − 500) = 9000, and sugar makes that 24,000. Half of it comes off, 10% tax
  // on the remaining 12,000 is 1200, and the sum is 13,200. The promotion of 2 × 500 is shown but
  // not taken off again.
  expect(store.getTotals()).toMatchObject({
    subtotal: 24_000,
    totalQty: 3,
    totalItems: 2,
    itemPromoDiscount: 1000,
    discountAmount: 12_000,
    taxAmount: 1200,
    grandTotal: 13_200,
    finalTotal: 13_200,
  })
})

it('has saved a change, and told pos, before subscribers hear of it', () => {
  // The subscriber itself reads storage and `pos`, so its return value shows what was there at the
  // moment of the notification.
  const heard = vi.fn(() => [readJson('drovi_pos_active_cart'), pos.cart.length])
  store.subscribe(heard)
  store.addItem(coffee)
  store.updateItemQty(0, 4)
  expect(heard).toHaveLastReturnedWith([expect.objectContaining({ cart: [expect.objectContaining({ qty: 4 })] }), 1])
  store.updateItemQty(1, 4)
  // One call for the added line and one for the quantity. Index 1 has no line, so that change
  // isn't announced.
  expect(heard).toHaveBeenCalledTimes(2)
  store.clearCart()
  // With no line, parked cart or member left, the entry is removed and not stored as an empty
  // cart.
  expect(heard).toHaveLastReturnedWith([undefined, 0])
})

describe('after a reload', () => {
  it('goes on with the cart, its discount and the parked cart', () => {
    store.addItem(sugar)
    park()
    store.addItem(coffee, 12)
    store.setItemTier(0, 'C')
    store.setDiscount('percent', 5)
    // Puts in a field that the cart store doesn't know; the save that follows must carry it over.
    storeCart({ ...Object(readJson('drovi_pos_active_cart')), cashierNik: '1002' })
    store.saveCartState()

    const reloaded = new PosStore(null, true)
    // The selection isn't stored, so a restored cart starts at the first line.
    expect(reloaded.getState()).toEqual({ ...store.getState(), selectedIndex: 0 })
    expect(reloaded.pendingCart).toEqual(store.pendingCart)
    expect(readJson('drovi_pos_active_cart')).toMatchObject({ cashierNik: '1002' })
  })

  it('keeps the parked cart when the active one is unreadable', () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {})
    store.addItem(sugar)
    park()
    // A list is valid JSON but no cart. The parked one is then found under its own key.
    storeCart([])
    const reloaded = new PosStore(null, true)
    expect(reloaded.items).toEqual([])
    expect(reloaded.pendingCart?.cart).toHaveLength(1)
    expect(log).toHaveBeenCalledWith(
      '[PosStore] Gagal memulihkan keranjang tersimpan:',
      new Error('Format keranjang tersimpan tidak valid.'),
    )
  })

  it('leaves out lines and discounts that make no sense', () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {})
    // The first line lacks a quantity and counts as one piece. The others fail for want of a name,
    // for a quantity of 0 and for not being an object.
    storeCart({
      cart: [{ id: 'P1', name: 'Kopi A', priceA: 5000 }, { id: 'P2' }, { id: 'P3', name: 'Teh', qty: 0 }, null],
      activeDiscount: { type: 'PERCENT', value: -5 },
    })
    const reloaded = new PosStore(null, true)
    expect(reloaded.items).toMatchObject([{ productId: 'P1', qty: 1, subtotal: 5000 }])
    // 'PERCENT' isn't the exact word 'percent', so the type becomes fixed, and the negative value
    // becomes 0.
    expect([reloaded.discountType, reloaded.discountValue]).toEqual(['fixed', 0])
    // One message covers all three dropped lines.
    expect(log).toHaveBeenCalledExactlyOnceWith(
      '[PosStore] Sebagian item keranjang tersimpan tidak valid dan tidak dapat dipulihkan.',
    )
  })

  const parkedLine = { id: 'P1', name: 'Kopi A', priceA: 5000, qty: 2 }
  // A bare list has no time, so that becomes empty. In the second case the time stays, but a
  // single total isn't enough, and all six are worked out from 2 × 5000.
  it.each([
    ['only its lines', [parkedLine], ''],
    ['incomplete totals', { time: '10.15', cart: [parkedLine], totals: { subtotal: 1 } }, '10.15'],
  ])('adds up a parked cart with %s', (_, parked, time) => {
    localStorage.setItem('drovi_pos_pending_cart', JSON.stringify(parked))
    expect(new PosStore(null, true).pendingCart).toMatchObject({
      time,
      timestamp: expect.any(Number),
      totals: {
        subtotal: 10_000,
        totalQty: 2,
        totalItems: 1,
        discountAmount: 0,
        grandTotal: 10_000,
        finalTotal: 10_000,
      },
    })
  })
})
