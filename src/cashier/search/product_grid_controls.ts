import { searchProducts } from '../../domain/index.js'
import { isModalDialogOpen } from '../../shell/dialogs/confirm_dialog.js'
import { addPageLayer } from '../../shell/dialogs/layers.js'
import { isShown, onOverlayOpened, topmostOverlay } from '../../shell/dialogs/overlays.js'
import { dropMark, markedRow, moveMark, moveMarkByKey } from '../../shell/marked_row.js'
import { byId } from '../../shell/page_elements.js'
import { enterCode } from '../../shell/scans/enter_code.js'
import { isCode } from '../../shell/scans/known_codes.js'
import { pos } from '../../store/state/pos.js'
import type { ProductGrid } from './product_grid.js'
import { DROPDOWN } from './product_grid_markup.js'
import { ALL_CATEGORIES, isSortKey } from './product_order.js'

const BOX = 'pos-barcode-search'

const TAP_OUTLINE_MS = 300
const LOAD_MORE_WITHIN_PX = 60

export function bindProductGrid(grid: ProductGrid): void {
  bindSearchBox(grid, byId(BOX, HTMLInputElement))
  bindList(grid, byId(DROPDOWN))
  bindWaysOut(grid)
  byId('btn-pos-show-all-products').addEventListener('click', () => grid.toggleAllProductsDropdown())
  byId('btn-pos-camera-scan').addEventListener('click', () => grid.scannerWidget.open())
}

function bindSearchBox(grid: ProductGrid, box: HTMLInputElement): void {
  box.addEventListener('input', () => {
    dropMark(byId(DROPDOWN))
    if (box.value === '') grid.hideDropdown()
    else grid.searchAfterPause(box)
  })
  box.addEventListener('keydown', (event) => {
    const { key, ctrlKey, shiftKey } = event
    // Ctrl+Enter is the key for paying.
    if (ctrlKey) return
    if (key === 'Enter' || (key === 'Tab' && !shiftKey && !mayBeLeft(grid, box.value.trim()))) enter(grid, box)
    else if (!moveMarkByKey(byId(DROPDOWN), key)) return
    event.preventDefault()
  })
}

/** Some scanners end with a Tab. Only a search that is empty, or has found something by a name, is left by it. */
function mayBeLeft(grid: ProductGrid, text: string): boolean {
  return text === '' || (!isCode(text, pos.products) && searchProducts(grid.getActiveProducts(), text).length > 0)
}

/** Sells the marked product or the typed code. A name only shows what it finds, with the first of it marked. */
function enter(grid: ProductGrid, box: HTMLInputElement): void {
  const text = box.value.trim()
  const marked = markedRow(byId(DROPDOWN))?.dataset.productId
  if (!marked && text && !isCode(text, pos.products)) {
    grid.searchAfterPause.cancel()
    grid.handleLiveSearch(text)
    if (grid.lastFilteredProducts.length > 0) return moveMark(byId(DROPDOWN), 1)
  }
  if (!marked && !text) return
  box.value = ''
  endSearch(grid)
  if (marked) grid.cashierWidget.addToCart(marked, 1)
  else enterCode(text)
}

function bindList(grid: ProductGrid, list: HTMLElement): void {
  list.addEventListener('click', (event) => {
    // Kept from the page's handlers, one of which closes the list on a click outside it.
    event.stopPropagation()
    if (event.target instanceof Element) answerClick(grid, event.target)
  })
  list.addEventListener('change', ({ target }) => {
    if (!(target instanceof HTMLSelectElement)) return
    if (target.id === 'pos-catalog-category') grid.filterAndRenderCategory(target.value || ALL_CATEGORIES)
    else if (isSortKey(target.value)) grid.sortBy(target.value)
  })
  const loadAtTheEnd = ({ target }: Event) => {
    if (!(target instanceof HTMLElement) || grid.renderLimit >= grid.lastFilteredProducts.length) return
    if (target.scrollHeight - target.scrollTop - target.clientHeight <= LOAD_MORE_WITHIN_PX) grid.loadMore()
  }
  list.addEventListener('scroll', loadAtTheEnd, { capture: true, passive: true })
}

function answerClick(grid: ProductGrid, target: Element): void {
  const control = target.closest<HTMLElement>('[data-product-id]') ?? target.closest('button')
  if (!control) return
  const { productId, loadMore, viewMode } = control.dataset
  if (productId !== undefined) addTapped(grid, control, productId)
  else if (loadMore !== undefined) grid.loadMore(loadMore === 'all' ? loadMore : Number(loadMore))
  else if (viewMode === 'list' || viewMode === 'grid') grid.viewAs(viewMode)
  else if (control.id === 'btn-pos-pull-fmcg') void grid.handlePullFmcg()
  else if (control.id === 'btn-pos-pull-cloud') void grid.handlePullCloud()
  else if (control.matches('#btn-close-pos-dropdown, #btn-pos-catalog-cart-summary')) endSearch(grid)
}

/** What is typed next is a new search, and doesn't lengthen this one. */
function endSearch(grid: ProductGrid): void {
  grid.hideDropdown()
  byId(BOX).blur()
}

/** The list stays open, so that further taps add more. */
function addTapped(grid: ProductGrid, entry: HTMLElement, productId: string): void {
  grid.cashierWidget.addToCart(productId, 1)
  entry.toggleAttribute('data-tapped', true)
  setTimeout(() => entry.toggleAttribute('data-tapped', false), TAP_OUTLINE_MS)
}

function bindWaysOut(grid: ProductGrid): void {
  document.addEventListener('click', ({ target }) => {
    if (!isShown(DROPDOWN) || !(target instanceof Element) || !target.isConnected) return
    // A question that the list has raised, such as a supervisor's approval, is answered on top of it.
    if (!target.closest('#product-grid-root > .search, .overlay, dialog')) grid.hideDropdown()
  })
  document.addEventListener('keydown', ({ key }) => {
    if (key === 'Escape' && isShown(DROPDOWN) && !topmostOverlay() && !isModalDialogOpen()) endSearch(grid)
  })
  addPageLayer({ isOpen: () => isShown(DROPDOWN), close: () => endSearch(grid) })
  // The next customer begins with an empty search.
  onOverlayOpened('modal-checkout', () => {
    byId(BOX, HTMLInputElement).value = ''
    grid.hideDropdown()
  })
}
