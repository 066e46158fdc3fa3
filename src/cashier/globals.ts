import { cartGlobals } from './cart/cart_globals.js'

type CashierGlobals = typeof cashierGlobals

declare module '../globals.js' {
  interface GlobalKeys extends CashierGlobals {}
}

export const cashierGlobals = {
  ...cartGlobals,
}
