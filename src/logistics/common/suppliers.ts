/*
 * Fills the suggestion lists for supplier names with the names found on stored documents.
 */
import { compareNames, joinSafeHtml } from '../../domain/index.js'
import { selectChoice } from '../../markup/controls.js'
import { renderInto } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'

/** Suggests every supplier that has delivered or taken back goods. */
export function refreshVelSupplierDatalist(): void {
  const documents = [...pos.lpbRecords, ...pos.supplierReturns]
  suggestSuppliers('lpb-supplier-suggestions', documents)
  suggestSuppliers('sup-return-suppliers-datalist', documents)
}

/**
 * Names are trimmed before the set drops repeats, so "CV Maju " and "CV Maju" become one
 * suggestion; blank names are left out, but different capitals remain separate entries.
 */
export function suggestSuppliers(datalistId: string, documents: readonly { supplierName: string }[]): void {
  const names = new Set(documents.map(({ supplierName }) => supplierName.trim()).filter(Boolean))
  renderInto(datalistId, joinSafeHtml([...names].sort(compareNames).map(selectChoice)))
}
