/*
 * Decides which products the search list shows and draws them again whenever they change. A
 * search, a category or a finished download stores a source function, opens the list and lets
 * refresh read that source. The products and label drawn last are kept, so that sorting, another
 * view or more rows need no new search. Store changes come in through the subscriptions made in
 * mount, and clicks and keys through the bound controls.
 */
import { formatRupiah, type ProductRecord, type SafeHtml, searchProducts } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { type MoreRows, Paging } from '../../markup/paging.js'
import { debounce } from '../../shell/debounce.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { waitsForBackOffice } from '../../shell/frame/back_office.js'
import { keepMark } from '../../shell/marked_row.js'
import { byId, optional, setShown, writeText } from '../../shell/page_elements.js'
import { redrawInPlace } from '../../shell/redraw.js'
import { inventoryStore } from '../../store/live/inventory_store.js'
import { type PosCashierModalWidget, posCashierModalWidget } from '../cart/cart_controller.js'
import { type ScannerModalWidget, scannerModalWidget } from '../scanner/scanner_widget.js'
import { bindProductGrid } from './product_grid_controls.js'
import { DROPDOWN, productGridMarkup } from './product_grid_markup.js'
import {
  type CartSummary,
  cartCountText,
  gridCard,
  listItem,
  productList,
  type ViewMode,
} from './product_list_markup.js'
import { ALL_CATEGORIES, productsOfCategory, type SortKey, sortProducts } from './product_order.js'

const WHOLE_CATALOG = 'Seluruh Katalog Toko'
const SEARCH_PAUSE_MS = 180

/** Asked again when products have changed, so that an open list never shows an old price or stock. */
type Source = () => { label: string; products: readonly ProductRecord[] }

/** Finds products for the cart: by the search box with its results below it, or in the sheet of the whole catalogue. */
export class ProductGrid {
  static #instance: ProductGrid | undefined

  readonly inventoryStore: typeof inventoryStore
  readonly cashierWidget: PosCashierModalWidget
  readonly scannerWidget: ScannerModalWidget
  viewMode: ViewMode = 'list'
  selectedCategory = ALL_CATEGORIES
  sortKey: SortKey = 'az'
  isFullCatalogMode = false
  isMounted = false
  /**
   * What was drawn last, in its drawn order and before the cut to a page. The controls also read
   * its length to learn whether a search has found anything.
   */
  lastFilteredProducts: readonly ProductRecord[] = []
  lastQueryLabel = ''

  readonly searchAfterPause = debounce((box: HTMLInputElement) => this.handleLiveSearch(box.value), SEARCH_PAUSE_MS)
  readonly renderListItem = listItem
  readonly renderGridCard = gridCard

  readonly #paging = new Paging()
  #source: Source | undefined
  /**
   * False keeps the order in which the source delivers, as for search results. True makes each
   * refresh sort by sortKey again.
   */
  #isSortedByKey = false

  constructor(inventory = inventoryStore, cashierWidget = posCashierModalWidget, scannerWidget = scannerModalWidget) {
    this.inventoryStore = inventory
    this.cashierWidget = cashierWidget
    this.scannerWidget = scannerWidget
  }

  static getInstance(): ProductGrid {
    ProductGrid.#instance ??= new ProductGrid()
    return ProductGrid.#instance
  }

  get renderLimit(): number {
    return this.#paging.limit
  }

  renderSafeHtml(): SafeHtml {
    return productGridMarkup
  }

  render(): string {
    return productGridMarkup.html
  }

  mount(): void {
    // A second mount would bind the page's listeners twice, and one tap would then add two pieces.
    if (this.isMounted) return
    this.isMounted = true
    bindProductGrid(this)
    this.inventoryStore.subscribe(() => this.refresh())
    this.cashierWidget.posStore.subscribe(() => this.updateCatalogCartSummaryBar())
  }

  destroy(): void {
    this.isMounted = false
    this.searchAfterPause.cancel()
  }

  getActiveProducts(): ProductRecord[] {
    return this.inventoryStore.getActiveProducts()
  }

  /**
   * Blank text closes the list instead of finding everything. The source keeps the text but asks
   * for the active products at each refresh, so a changed price appears without typing again.
   */
  handleLiveSearch(text: string): void {
    if (text.trim() === '') {
      this.hideDropdown()
      return
    }
    this.applyContainerMode(byId(DROPDOWN), false)
    this.#isSortedByKey = false
    this.#show(() => ({
      label: `Hasil pencarian: "${text}"`,
      products: searchProducts(this.getActiveProducts(), text),
    }))
  }

  toggleAllProductsDropdown(): void {
    if (isShown(DROPDOWN)) {
      this.hideDropdown()
      return
    }
    // A search still waiting out its pause would otherwise replace the catalogue a moment after it
    // opened.
    this.searchAfterPause.cancel()
    this.applyContainerMode(byId(DROPDOWN), true)
    byId('pos-barcode-search').blur()
    this.filterAndRenderCategory(ALL_CATEGORIES)
  }

  filterAndRenderCategory(category: string): void {
    this.selectedCategory = category
    this.#isSortedByKey = true
    this.#show(() => ({
      label: category === ALL_CATEGORIES ? WHOLE_CATALOG : `Kategori: ${category}`,
      products: productsOfCategory(this.getActiveProducts(), category),
    }))
  }

  /**
   * Sorts what is already listed, search results included, and keeps the number of rows shown. The
   * flag makes a later refresh hold to the chosen order.
   */
  sortBy(key: SortKey): void {
    this.sortKey = key
    this.#isSortedByKey = true
    this.renderDropdownContent(this.sortProducts(this.lastFilteredProducts))
    scrollToTop()
  }

  viewAs(mode: ViewMode): void {
    this.viewMode = mode
    this.renderDropdownContent()
  }

  loadMore(more?: MoreRows): void {
    // "all" raises the limit to the present length; any other value, or none, leaves the step to
    // the paging.
    if (more === 'all') this.#paging.limit = this.lastFilteredProducts.length
    else this.#paging.showMore(more)
    this.renderDropdownContent()
  }

  /** Redraws an open list after products have changed. */
  refresh(): void {
    // A closed list is left alone, as the next opening reads its source anyway. The page limit
    // isn't reset here, so a sync doesn't shorten a list that the cashier has extended.
    if (!this.#source || !isShown(DROPDOWN)) return
    const { label, products } = this.#source()
    this.renderDropdownContent(this.#isSortedByKey ? this.sortProducts(products) : products, label)
  }

  sortProducts(products: readonly ProductRecord[]): ProductRecord[] {
    return sortProducts(products, this.sortKey)
  }

  applyContainerMode(container: HTMLElement, isFull: boolean): void {
    this.isFullCatalogMode = isFull
    container.dataset.form = isFull ? 'sheet' : 'dropdown'
  }

  /**
   * Called without arguments, it draws the same products again under the changed view or limit.
   * Whatever is passed in becomes the new basis for such calls.
   */
  renderDropdownContent(products = this.lastFilteredProducts, label = this.lastQueryLabel): void {
    this.lastFilteredProducts = products
    this.lastQueryLabel = label
    // hasProducts separates a search without a match from a shop without products, which is
    // offered the downloads instead. The active products are looked up only if the list itself is
    // empty.
    const list = productList({
      label,
      page: this.#paging.pageOf(products),
      viewMode: this.viewMode,
      categories: this.inventoryStore.getCategories(),
      category: this.selectedCategory,
      sortKey: this.sortKey,
      hasProducts: products.length > 0 || this.getActiveProducts().length > 0,
      cart: this.getCartSummary(),
    })
    // The mark is carried across the redraw, so that Enter still adds the product that was marked,
    // even if it has moved.
    keepMark(byId(DROPDOWN), () => redrawInPlace(byId(DROPDOWN), list))
  }

  getCartSummary(): CartSummary {
    const { totalItems, totalQty, grandTotal } = this.cashierWidget.getCartTotals()
    return { itemCount: totalItems, pcs: totalQty, total: grandTotal }
  }

  /**
   * Writes two texts instead of redrawing the list at every change of the cart. Both are optional,
   * because closing the list takes them out of the page.
   */
  updateCatalogCartSummaryBar(): void {
    const summary = this.getCartSummary()
    writeText(optional('pos-catalog-cart-count'), cartCountText(summary))
    writeText(optional('pos-catalog-cart-total'), formatRupiah(summary.total))
  }

  hideDropdown(): void {
    // Otherwise a search that is still waiting would open the list again after it was closed.
    this.searchAfterPause.cancel()
    setShown(DROPDOWN, false)
    // Thousands of entries may be drawn, and every later change of the page would have to look past them.
    byId(DROPDOWN).replaceChildren()
  }

  async handlePullFmcg(): Promise<void> {
    const pullButton = optional('btn-pos-pull-fmcg')
    // The method hands itself over to be called again and stops here while the back office is
    // awaited. The next call looks up the button anew, since the list may have been redrawn or
    // closed by then.
    if (!pullButton || waitsForBackOffice(() => this.handlePullFmcg())) return
    writeText(pullButton, 'Memuat FMCG...')
    try {
      await callGlobal('importCloudFmcgCatalogDirectly', pullButton)
      this.#showPulled(() => this.getActiveProducts())
    } catch (error) {
      console.error('[ProductGrid] Gagal tarik FMCG:', error)
    }
  }

  async handlePullCloud(): Promise<void> {
    writeText(optional('btn-pos-pull-cloud'), 'Menarik Cloud...')
    try {
      await callGlobal('syncToSupabase', false, true, { forcePull: true })
      this.#showPulled(() => this.inventoryStore.getProducts())
    } catch (error) {
      console.error('[ProductGrid] Gagal tarik cloud:', error)
    }
  }

  /** A list that was closed during the wait stays closed. */
  #showPulled(read: () => ProductRecord[]): void {
    if (!isShown(DROPDOWN)) return
    // Pulled products appear in the order of the store until a sort key or category is chosen.
    this.#isSortedByKey = false
    this.#show(() => {
      // Counted inside the source, so that the number in the heading follows later changes too.
      const products = read()
      return { label: `${WHOLE_CATALOG} (${products.length} Produk)`, products }
    })
  }

  /**
   * The list is shown before refresh is called, since refresh does nothing while it is hidden.
   * Each new source starts at the first page and at the top, unlike a mere redraw.
   */
  #show(source: Source): void {
    this.#source = source
    this.#paging.reset()
    scrollToTop()
    setShown(DROPDOWN, true)
    this.refresh()
  }
}

function scrollToTop(): void {
  // Before the first drawing, and after each closing, there may be no scroll area, and then
  // nothing happens.
  optional('pos-live-scroll-container')?.scrollTo(0, 0)
}

export const productGrid = ProductGrid.getInstance()
