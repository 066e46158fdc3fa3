/*
 * Draws the inventory table from the product list in memory and holds its view: sort key, status
 * and paging. Each control changes inventoryView first and then redraws, so the table follows from
 * that object and the search field. A new search or status goes back to the first page; sorting
 * and loading more don't reset the paging.
 */
import { Paging } from '../../markup/paging.js'
import { debounce } from '../../shell/debounce.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { readText, renderInto, setTone, writeFields, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { inventoryRows } from './inventory_markup.js'
import { filterInventory, nextSortKey, SORT_COLUMNS, sortInventoryList } from './inventory_rules.js'
import { showSelection } from './inventory_selection.js'

const SEARCH_PAUSE_MS = 180

export const inventoryView = { sortBy: 'name-asc', status: 'active', paging: new Paging(50) }

/** Every sale calls this, so a hidden tab is left alone: it is drawn when it is shown. */
export function renderInventoryTable(): void {
  if (!isShown('tab-inventory')) return
  const { sortBy, status, paging } = inventoryView
  const found = filterInventory(pos.products, readText('inventory-search-input'), status)
  const page = paging.pageOf(sortInventoryList(found, sortBy))
  renderInto('inventory-table-body', inventoryRows(page))
  // The new rows come with empty boxes, so the ticks have to be put back after every drawing.
  showSelection()
}

export const debounceInventorySearch = debounce(renderFirstPage, SEARCH_PAUSE_MS)

export function changeInventorySort(key: string): void {
  inventoryView.sortBy = key
  writeFields({ 'inventory-sort-select': key })
  updateInventorySortIcons()
  renderInventoryTable()
}

export function toggleInventorySort(column: string): void {
  changeInventorySort(nextSortKey(inventoryView.sortBy, column))
}

export function updateInventorySortIcons(): void {
  for (const column of SORT_COLUMNS) {
    // The object is looked up by the current sort key: with "price-desc", the price column finds
    // ▼, while name and stock find nothing and get ↕.
    const arrow = { [`${column}-asc`]: '▲', [`${column}-desc`]: '▼' }[inventoryView.sortBy]
    writeText(`sort-icon-${column}`, arrow ?? '↕')
    setTone(`sort-icon-${column}`, arrow ? 'brand' : 'plain')
  }
}

export function loadMoreInventory(count?: number): void {
  inventoryView.paging.showMore(count)
  renderInventoryTable()
}

export function changeInventoryStatusFilter(status?: string): void {
  // An absent or empty status means active products; a value such as "all" takes both kinds.
  inventoryView.status = status || 'active'
  renderFirstPage()
}

function renderFirstPage(): void {
  inventoryView.paging.reset()
  renderInventoryTable()
}
