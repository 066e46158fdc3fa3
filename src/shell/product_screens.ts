import { refreshScreens } from '../globals.js'

/** Redraws every screen that shows a product's name, price or stock. */
export function refreshProductScreens(): void {
  refreshScreens(
    'renderInventoryTable',
    'renderTouchGrid',
    'renderPosCart',
    'renderVelProductsModal',
    'updateVelSoDifference',
  )
}
