import { formatRupiahSimple } from '../domain/index.js'
import { cartGlobals } from './cart/cart_globals.js'
import { saleGlobals } from './sale_globals.js'
import { scannerGlobals } from './scanner/scanner_globals.js'

type CashierGlobals = typeof cashierGlobals

declare module '../globals.js' {
  interface GlobalKeys extends CashierGlobals {}
}

export const cashierGlobals = {
  ...cartGlobals,
  ...scannerGlobals,
  get posScannerIsScanning(): boolean {
    return scannerGlobals.scannerModalWidget.isScanning
  },
  ...saleGlobals,
  // On the till's page this name has the prefix that the engine's lacks.
  formatRupiahSimple: (value: unknown) => `Rp ${formatRupiahSimple(value)}`,
}
