import { refreshScreens } from '../../globals.js'
import { refreshProductScreens } from '../../shell/product_screens.js'

/** Redraws what shows the stock and its documents; the reports tab may lie open behind the dialog. */
export function refreshStockScreens(): void {
  refreshProductScreens()
  refreshScreens('renderReports')
}
