/*
 * Draws the product list of the editor dialog and moves the dialog between its list and its form.
 * A redraw takes the active products, filters them by the query and cuts the result to what the
 * shared paging object lets through. Switching to the list also ends the form's draft and empties
 * the form, so whoever wants to keep the draft has to put it aside first. Deleting and restoring
 * ask for the right before the product is touched, with the actual work passed on as a callback.
 */
import { groupThousands, searchProducts } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { Paging } from '../../markup/paging.js'
import { endDraft, putDraftAside } from '../../shell/dialogs/drafts.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import {
  focusOnOpening,
  readText,
  renderInto,
  selectTab,
  setShown,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { activeProducts } from '../../store/state/active_products.js'
import { cachedCatalogNameMap, isMasterCatalogProduct, loadFmcgCatalogNameMap } from '../master/master_catalog.js'
import { confirmAndDelete, productById, reactivateProduct, withProductRight } from '../product_changes.js'
import { emptyForm, PRODUCT_FORM } from './editor_form.js'
import { productCards } from './editor_markup.js'
import { showStockOfNow } from './stock_field.js'

declare global {
  /** True on a page that only demonstrates the app; it hides the strip of the built-in catalog. */
  var __VELMORAN_DEMO_MODE__: boolean | undefined
}

export const EDITOR_DIALOG = 'vel-modal-products'

export const productPaging = new Paging(40)

/**
 * Any name but 'list' counts as the form, where only the focus moves and no field is written here.
 */
export function switchProductModalTab(tab: string): void {
  selectTab('products', tab === 'list' ? 'list' : 'form')
  if (tab !== 'list') return focusOnOpening('vel-prod-name')
  endDraft(PRODUCT_FORM)
  emptyForm()
  renderVelProductsModal()
}

/** The dialog was closed, and may be opened for another product. */
export function leaveEditor(): void {
  // Has to come before the switch, because showing the list ends this form's draft.
  putDraftAside(PRODUCT_FORM)
  switchProductModalTab('list')
  writeFields({ 'products-search-input': '' })
  callGlobal('executeLogisticsSearch', '', 'products')
}

/** Every save and pull calls this; a closed dialog is drawn when it opens. */
export function renderVelProductsModal(query = '', keepLimit = false): void {
  // Stands before the check for a closed dialog, so a call made while it is closed still sets the
  // limit back.
  if (!keepLimit) productPaging.reset()
  if (!isShown(EDITOR_DIALOG)) return
  showStockOfNow(PRODUCT_FORM)
  const active = activeProducts()
  const found = searchProducts(active, query, 'category')
  // With 3 matches among 120 active products this reads "3 dari 120 Produk"; a blank query gives
  // "120 Produk Aktif".
  const count = query.trim() ? `${found.length} dari ${active.length} Produk` : `${active.length} Produk Aktif`
  writeText('vel-products-total-count', count)
  renderInto('vel-products-list-container', productCards(productPaging.pageOf(found)))
  renderCatalogStrip()
  // The strip is drawn without the names first and once more when they have arrived; the list does
  // not wait for them.
  if (active.length > 0 && !cachedCatalogNameMap()) void loadFmcgCatalogNameMap().then(renderCatalogStrip)
}

export function loadMoreVelProducts(increment?: number): void {
  productPaging.showMore(increment)
  // Without the true, the redraw would reset the limit that was just raised.
  renderVelProductsModal(readText('products-search-input'), true)
}

export function deleteVelProduct(id: string): Promise<void> {
  const prompt = 'Otorisasi Menghapus Produk dari Master Barang'
  const refusal = 'Akses ditolak: menghapus produk memerlukan izin kelola produk.'
  return withProductRight({ prompt, refusal }, () => executeDeleteVelProduct(id))
}

export async function executeDeleteVelProduct(id: string): Promise<void> {
  const product = productById(id)
  if (product && (await confirmAndDelete(product, product.barcode))) {
    toast(`Produk "${product.name}" berhasil dihapus dari katalog.`, 'info')
  }
}

export function restoreVelProduct(id: string): Promise<void> {
  const prompt = 'Otorisasi Pemulihan Produk (Khusus Pejabat Toko)'
  const refusal = 'Akses ditolak: pemulihan produk memerlukan izin kelola produk.'
  return withProductRight({ prompt, refusal }, () => reactivateProduct(id))
}

function renderCatalogStrip(): void {
  const names = cachedCatalogNameMap()
  // Counts over all active products, so a search in the list does not change the strip.
  const count = activeProducts().filter((product) => isMasterCatalogProduct(product, names)).length
  writeText('vel-cloud-fmcg-count', `${groupThousands(count)} produk Cloud`)
  setShown('vel-cloud-fmcg-strip', count > 0 && !globalThis.__VELMORAN_DEMO_MODE__)
}
