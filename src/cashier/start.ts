import { cartCockpit } from './cart/cart_cockpit.js'

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startCashier(): void {
  cartCockpit.mount()
}
