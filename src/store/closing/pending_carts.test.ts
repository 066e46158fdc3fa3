/*
 * Fixes the count and the Indonesian wording for no carts, for one held cart, and for a parked
 * cart beside a filled active one, where the count is 2 carts although 5 lines lie in them.
 */
import { expect, test } from 'vitest'
import { describePendingCarts } from './pending_carts.js'

test.each([
  [false, 0, 0, 0, 0, ''],
  [false, 0, 1, 0, 1, 'Masih ada 1 transaksi ditahan (hold) yang belum diselesaikan atau dibatalkan.'],
  [
    true,
    3,
    0,
    2,
    2,
    'Masih ada 1 transaksi tertunda (pending/parkir) berisi 3 item dan keranjang kasir aktif berisi 2 item yang belum diselesaikan atau dibatalkan.',
  ],
])(
  'parked %s with %i lines, %i held, %i in the cart',
  (hasParkedCart, parkedItemsCount, holdCount, activeCartCount, count, message) => {
    expect(describePendingCarts({ hasParkedCart, parkedItemsCount, holdCount, activeCartCount })).toMatchObject({
      hasPending: count > 0,
      count,
      message,
    })
  },
)
