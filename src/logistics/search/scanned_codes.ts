import { callGlobal } from '../../globals.js'
import { readText, selectedTab } from '../../shell/page_elements.js'
import { onScan, refuseCode } from '../../shell/scans/enter_code.js'
import { shared } from '../shared_fields.js'
import { handleLogisticsScannedBarcode } from './catalog_search.js'
import { SEARCH_FIELD } from './search_keys.js'

/** The search that takes a scan in each dialog; none where no scan is meant, as on a tab that only shows a history. */
const CONTEXTS: Readonly<Record<string, () => string | undefined>> = {
  'vel-modal-products': () => {
    if (selectedTab('products') !== 'form') return 'products'
    // Whoever gives a product on the shelf another barcode scans it into the field.
    return readText('vel-prod-id') !== '' && readText('vel-prod-barcode') !== '' ? undefined : 'product-form'
  },
  'vel-modal-so': () => (selectedTab('so') === 'form' ? 'so' : undefined),
  'vel-modal-waste': () => ({ pemusnahan: 'waste', retur: 'sup-return' })[shared.activeVelWasteTab],
  'vel-modal-repack': () => {
    if (selectedTab('repack') !== 'form') return undefined
    // The bale is scanned first, then the pack.
    return shared.selectedRepackOrigin ? 'repack-target' : 'repack-origin'
  },
  'vel-modal-discount-tax': () => (selectedTab('discount-tax') === 'item-promo' ? 'item-promo' : undefined),
  'modal-print-label': () => {
    callGlobal('toggleLabelProductPicker', true)
    return 'label'
  },
}

/** Of two searches in one dialog, whoever has tapped one scans into that. */
function focusedContext(): string | undefined {
  const field = document.activeElement
  return field instanceof HTMLInputElement && field.matches(SEARCH_FIELD) ? field.dataset.context : undefined
}

export function takeScansInDialogs(): void {
  for (const [dialogId, contextOf] of Object.entries(CONTEXTS)) {
    onScan(dialogId, (code) => {
      const context = focusedContext() ?? contextOf()
      if (context) handleLogisticsScannedBarcode(code, context)
      else refuseCode(code)
    })
  }
}
