import { CartItemModel } from './cart_item.js'
import { CODE128_PATTERNS, generateCode128SVG } from './code128.js'
import {
  INITIAL_CATEGORIES,
  INITIAL_PRODUCTS,
  INITIAL_SETTINGS,
  INITIAL_STOCK_MUTATIONS,
  INITIAL_TRANSACTIONS,
} from './constants.js'
import { formatRupiahSimple } from './money.js'
import { KlerkModel } from './shift_closing_model.js'

type DomainGlobals = typeof domainGlobals

declare module '../globals.js' {
  interface GlobalKeys extends DomainGlobals {}
}

/** What embedders find on the page's global object. */
export const domainGlobals = {
  INITIAL_CATEGORIES,
  INITIAL_SETTINGS,
  INITIAL_PRODUCTS,
  INITIAL_TRANSACTIONS,
  INITIAL_STOCK_MUTATIONS,
  CartItemModel,
  KlerkModel,
  generateCode128SVG,
  formatRupiahSimple,
  CODE128_PATTERNS,
}
