/*
 * Runs the product finder dialog: it searches the active products and draws the first page of
 * matches. Opening, and whatever calls renderQuickFindProducts, go through the same drawing step,
 * which reads the query from its field each time.
 */
import { searchProducts } from '../../domain/index.js'
import { Paging } from '../../markup/paging.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { pressRowsByKey } from '../../shell/marked_row.js'
import { byId, readText, renderInto, writeFields } from '../../shell/page_elements.js'
import { activeProducts } from '../../store/state/active_products.js'
import { quickFindRows } from './inventory_markup.js'

const DIALOG = 'modal-find-product'
const QUERY = 'find-product-query'
const LIST = 'find-product-list'

const firstMatches = new Paging(40)

export function listenToFinder(): void {
  pressRowsByKey(byId(DIALOG), byId(LIST))
}

export function openFindProductModal(): void {
  // The field is emptied before the list is drawn, because the drawing reads it; otherwise the
  // last query would still filter the list.
  writeFields({ [QUERY]: '' })
  renderQuickFindProducts()
  openModal(DIALOG)
  // The on-screen keyboard would cover the list; the first key that is typed focuses the field.
  byId(QUERY).blur()
}

export function closeFindProductModal(): void {
  closeModal(DIALOG)
}

export function renderQuickFindProducts(): void {
  const found = searchProducts(activeProducts(), readText(QUERY), 'category')
  renderInto(LIST, quickFindRows(firstMatches.pageOf(found)))
}
