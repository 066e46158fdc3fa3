/*
 * Lists the sale receipts in a dialog, narrowed by a payment method and a search text. The method
 * is held in receiptsView and the text in the input field, so a redraw from whatever cause picks
 * up both. Opening resets the two, then draws again when the sales have loaded or another till has
 * news.
 */
import { joinSafeHtml } from '../../domain/index.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import { byId, readText, renderInto, setPressed, writeFields } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { hearOtherTills } from '../../sync/pull/other_tills.js'
import { noReceipts, receiptRow } from './receipts_markup.js'
import { findReceipts, type ReceiptMethod, toReceiptMethod } from './receipts_rules.js'

export const RECEIPTS_DIALOG = 'vel-modal-receipts'

export const receiptsView: { method: ReceiptMethod } = { method: 'all' }

export function initReceiptsModal(): void {
  writeFields({ 'vel-receipts-search-input': '' })
  // The search field has to be emptied before this, because the filter ends in a redraw that reads
  // it.
  filterReceiptsByMethod('all')
  openModal(RECEIPTS_DIALOG)
  if (!pos.loaded.has('sales')) void pos.loaded.sales.then(redraw)
  void hearOtherTills().then((hasNews) => hasNews && redraw())
}

export function filterReceiptsByMethod(method = 'all'): void {
  // A text that names no kind of payment becomes 'all', and the pills are compared with this
  // cleaned value, not with the argument.
  receiptsView.method = toReceiptMethod(method)
  for (const pill of byId('vel-receipts-method-filters').querySelectorAll('button')) {
    setPressed(pill, pill.dataset.method === receiptsView.method)
  }
  redraw()
}

export function renderReceiptsList(search = ''): void {
  const { method } = receiptsView
  const rows = findReceipts(pos.transactions, method, search).map(receiptRow)
  renderInto('vel-receipts-list-container', rows.length > 0 ? joinSafeHtml(rows) : noReceipts(method, search.trim()))
}

function redraw(): void {
  renderReceiptsList(readText('vel-receipts-search-input'))
}
