import { cartGlobals } from './cart/cart_globals.js'

<<<<<<< Updated upstream

import { scannerGlobals } from './scanner/scanner_globals.js'

=======

import { saleGlobals } from './sale_globals.js'

>>>>>>> Stashed changes

type CashierGlobals = typeof cashierGlobals

declare module '../globals.js' {
  interface GlobalKeys extends CashierGlobals {}
}

export const cashierGlobals = {
  ...cartGlobals,
<<<<<<< Updated upstream
  ...scannerGlobals,
  get posScannerIsScanning(): boolean {
    return scannerGlobals.scannerModalWidget.isScanning
  },
=======
  ...saleGlobals,
>>>>>>> Stashed changes
}
