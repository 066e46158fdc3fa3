/*
 * Keeps the ticked products in one shared set of ids, which the label printing uses too, and
 * brings the page in line with it. The set is the truth and the boxes only mirror it: a change
 * goes into the set first, and showSelection then redraws the boxes, the box in the head and the
 * batch bar. Ids stay in the set when a search hides their rows.
 */
import type { ProductRecord } from '../../domain/index.js'
import { renderLabelPreview } from '../../printing/labels/label_dialog.js'
import { redrawLabelPicker } from '../../printing/labels/label_picker.js'
import { selectedInventoryIds } from '../../printing/labels/label_selection.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { byId, readText, setShown, writeText } from '../../shell/page_elements.js'
import { activeProducts } from '../../store/state/active_products.js'
import { pos } from '../../store/state/pos.js'
import { filterInventory } from './inventory_rules.js'

export function toggleProductSelection(id: string, isTicked: boolean): void {
  select(id, isTicked)
  showSelection()
  // The picker sorts the whole catalogue, and a closed dialog is drawn when it opens.
  if (!isShown('modal-print-label')) return
  renderLabelPreview()
  redrawLabelPicker()
}

export function toggleSelectAllInventory(isTicked: boolean): void {
  // Only matches of the current search are added or removed; earlier ticks outside it stay as they
  // are.
  for (const { id } of selectableProducts()) select(id, isTicked)
  showSelection()
}

export function clearInventorySelection(): void {
  selectedInventoryIds.clear()
  showSelection()
}

/** The chosen products that are still active, in the order in which they were chosen. */
export function getSelectedInventoryIdList(): string[] {
  const active = new Set(activeProducts().map(({ id }) => id))
  // A Set keeps the order of insertion, so filtering it keeps the order of choice.
  return [...selectedInventoryIds].filter((id) => active.has(id))
}

export function showSelection(): void {
  for (const box of document.querySelectorAll<HTMLInputElement>('.inventory-item-checkbox')) {
    box.checked = selectedInventoryIds.has(box.dataset.id ?? '')
  }
  updateInventorySelectAllCheckbox()
  updateInventoryBatchBar()
}

export function updateInventorySelectAllCheckbox(): void {
  const selectable = selectableProducts()
  const chosen = selectable.filter(({ id }) => selectedInventoryIds.has(id)).length
  const box = byId('inventory-select-all', HTMLInputElement)
  // The first condition keeps the box clear when the search finds nothing, where 0 of 0 would
  // count as all. With 3 of 8 chosen the box is indeterminate.
  box.checked = chosen > 0 && chosen === selectable.length
  box.indeterminate = chosen > 0 && !box.checked
}

export function updateInventoryBatchBar(): void {
  // This counts chosen products outside the search too, so the bar can show while the box in the
  // head is clear.
  const count = getSelectedInventoryIdList().length
  writeText('inventory-batch-count', `${count} produk dipilih`)
  setShown('inventory-batch-bar', count > 0)
}

/** Every active match of the search, also below the drawn rows. */
function selectableProducts(): ProductRecord[] {
  return filterInventory(pos.products, readText('inventory-search-input'), 'active')
}

function select(id: string, isTicked: boolean): void {
  if (isTicked) selectedInventoryIds.add(String(id))
  else selectedInventoryIds.delete(String(id))
}
