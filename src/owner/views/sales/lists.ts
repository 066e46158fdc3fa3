import { renderLiveTransactionsTable } from './receipts.js'
import { renderReturnsTable } from './returns.js'
import { renderKlerkTable } from './shift_closings.js'

/** The lists of the Transaksi tab, which share one search. */
export function renderSalesLists(): void {
  renderLiveTransactionsTable()
  renderReturnsTable()
  renderKlerkTable()
}
