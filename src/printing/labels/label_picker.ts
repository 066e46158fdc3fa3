/*
 * Shows the products to tick in the label dialog, searched, sorted and page by page. A drawing
 * filters the active products by the query, lets `paging` cut the rows, and puts them on the page
 * with the ticks of the shared selection. `paging` lives as long as the module, so rows loaded on
 * request stay until a new search resets it.
 */
import { compareNames, isNamedBy, type ProductRecord } from '../../domain/index.js'
import { type MoreRows, Paging } from '../../markup/paging.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { byId, optional, readText, setShown, writeText } from '../../shell/page_elements.js'
import { redrawInPlace } from '../../shell/redraw.js'
import { activeProducts } from '../../store/state/active_products.js'
import { pickerMarkup } from './label_markup.js'
import { selectedInventoryIds } from './label_selection.js'

const PANEL = 'label-product-picker-panel'

const paging = new Paging()

export function toggleLabelProductPicker(open = !isShown(PANEL)): void {
  setShown(PANEL, open)
  writeText('label-picker-btn-text', open ? 'Tutup' : 'Pilih produk')
  writeText(optional('label-picker-arrow'), open ? '▴' : '▾')
  byId('btn-toggle-label-picker').ariaExpanded = String(open)
  // A closed panel isn't drawn. The redraw at each opening catches up with what changed meanwhile.
  if (!open) return
  redrawLabelPicker()
  byId(PANEL).scrollIntoView({ block: 'nearest' })
}

export function filterLabelProductPicker(query = ''): void {
  // Comes before the drawing, so a new search starts again with the first rows.
  paging.reset()
  renderLabelProductPickerList(query)
}

export function loadMoreLabelProductPicker(count?: MoreRows): void {
  paging.showMore(count)
  redrawLabelPicker()
}

export function redrawLabelPicker(): void {
  // Reads the query from the field, so a redraw keeps the search that is typed there.
  renderLabelProductPickerList(readText('label-picker-search'))
}

export function renderLabelProductPickerList(query = ''): void {
  const page = paging.pageOf(matching(activeProducts(), query))
  redrawInPlace(byId('label-picker-product-list'), pickerMarkup(page, selectedInventoryIds, query))
}

function matching(products: readonly ProductRecord[], query: string): ProductRecord[] {
  // An empty query matches every product, because every category includes the empty string.
  const wanted = query.trim().toLowerCase()
  // `filter` returns a new array, so the sort leaves the order of the given list alone.
  return products
    .filter((product) => isNamedBy(product, wanted) || product.category.toLowerCase().includes(wanted))
    .sort((a, b) => compareNames(a.name, b.name))
}
