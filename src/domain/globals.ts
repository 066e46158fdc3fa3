/*
 * Collects the starting data, models and formatters in one object and adds its type to the global
 * keys, so that values and declarations can't drift apart.
 */
import {
  INITIAL_CATEGORIES,
  INITIAL_PRODUCTS,
  INITIAL_STOCK_MUTATIONS,
  INITIAL_TRANSACTIONS,
} from './base/constants.js'
import { formatRupiahSimple } from './base/money.js'
import { CODE128_PATTERNS, generateCode128SVG } from './formats/code128.js'
import { CartItemModel } from './sale/cart_item.js'
import { KlerkModel } from './shift/shift_closing_model.js'
import { INITIAL_SETTINGS } from './shop/settings.js'

type DomainGlobals = typeof domainGlobals

/**
 * The interface takes its members from the object's own type; a new entry there needs no second
 * declaration here.
 */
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
