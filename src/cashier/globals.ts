/*
 * Gathers the globals of the cashier's areas into one object and adds their types to GlobalKeys.
 */
import { formatRupiahSimple } from '../domain/index.js'
import { cartGlobals } from './cart/cart_globals.js'
import { checkoutGlobals } from './checkout/checkout_globals.js'
import { kasbonGlobals } from './kasbon/kasbon_globals.js'
import { memberGlobals } from './members/member_globals.js'
import { receiptGlobals } from './receipt/receipt_globals.js'
import { scannerGlobals } from './scanner/scanner_globals.js'

type CashierGlobals = typeof cashierGlobals

declare module '../globals.js' {
  interface GlobalKeys extends CashierGlobals {}
}

/**
 * Where two parts share a name the later one wins, so the order counts.
 */
export const cashierGlobals = {
  ...cartGlobals,
  ...scannerGlobals,
  // A getter, because a plain property would keep the value from start-up.
  get posScannerIsScanning(): boolean {
    return scannerGlobals.scannerModalWidget.isScanning
  },
  ...checkoutGlobals,
  ...receiptGlobals,
  ...kasbonGlobals,
  ...memberGlobals,
  // On the till's page this name has the prefix that the engine's lacks.
  formatRupiahSimple: (value: unknown) => `Rp ${formatRupiahSimple(value)}`,
}
