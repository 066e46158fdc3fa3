import { cartCockpit } from './cart/cart_cockpit.js'
import { posScreen } from './cart/pos_screen.js'
import { startSale } from './sale_start.js'
import { scannerModalWidget } from './scanner/scanner_widget.js'
import { productGrid } from './search/product_grid.js'

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startCashier(): void {
  productGrid.mount()
  cartCockpit.mount()
  scannerModalWidget.mount()
  posScreen.mount()
  startSale()
}
