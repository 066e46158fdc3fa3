import { topmostOverlay } from '../../shell/dialogs/overlays.js'
import { focusField, readText, selectedTab } from '../../shell/page_elements.js'
import { onScan, refuseCode } from '../../shell/scans/enter_code.js'
import { handleLogisticsScannedBarcode } from '../search/catalog_search.js'
import { shared } from '../shared_fields.js'
import { addLpbItemFromSearch } from './draft_form.js'
import { saveVelLpb } from './receipt_dialog.js'
import { RECEIPT_DIALOG } from './receipt_history.js'

/** Scan, quantity, Enter, and so on; Ctrl+Enter saves, as it pays at the till. */
export function listenToReceiptKeys(): void {
  onScan(RECEIPT_DIALOG, takeScan)
  document.addEventListener('keydown', readEnter)
  // Before the click's action, which may open the list of all products.
  document.addEventListener('click', endLine, true)
}

let lastScanned: string | undefined

/** The next scan ends the line before it, so that single pieces need no key at all. */
function takeScan(code: string): void {
  if (!isFormShown()) return refuseCode(code)
  if (shared.selectedLpbProduct && !addLpbItemFromSearch()) return
  handleLogisticsScannedBarcode(code, 'lpb')
  lastScanned = shared.selectedLpbProduct?.id
}

/** A tap on the search ends the line too, for an article without a barcode. A bare name may still be corrected. */
function endLine({ target }: Event): void {
  const pick = shared.selectedLpbProduct
  if (!pick || !(target instanceof Element && target.closest('[data-context="lpb"]'))) return
  if (pick.id === lastScanned || readText('lpb-qty-input') !== '') addLpbItemFromSearch()
}

function readEnter({ key, ctrlKey, repeat, target }: KeyboardEvent): void {
  if (key !== 'Enter' || repeat || !(target instanceof HTMLInputElement) || !isFormShown()) return
  if (ctrlKey) void saveVelLpb()
  else if (target.id === 'lpb-cost-input' && readText('lpb-qty-input') === '') focusField('lpb-qty-input')
  else if (target.id === 'lpb-cost-input' || target.id === 'lpb-qty-input') addLpbItemFromSearch()
}

function isFormShown(): boolean {
  return topmostOverlay()?.id === RECEIPT_DIALOG && selectedTab('lpb') === 'form'
}
