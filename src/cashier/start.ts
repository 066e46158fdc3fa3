import { cartCockpit } from './cart/cart_cockpit.js'

<<<<<<< Updated upstream

import { scannerModalWidget } from './scanner/scanner_widget.js'
import { productGrid } from './search/product_grid.js'

=======

import { startSale } from './sale_start.js'

>>>>>>> Stashed changes

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startCashier(): void {
  productGrid.mount()
  cartCockpit.mount()
<<<<<<< Updated upstream
  scannerModalWidget.mount()
=======
  startSale()
>>>>>>> Stashed changes
}
