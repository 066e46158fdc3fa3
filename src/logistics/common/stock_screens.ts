import { refreshScreens } from '../../globals.js'

export function refreshStockScreens(): void {
  refreshScreens('renderInventoryTable', 'renderTouchGrid', 'renderPosCart', 'renderVelProductsModal')
}
