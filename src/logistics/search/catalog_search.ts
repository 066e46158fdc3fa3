import { findProduct, findScannedProduct, type ProductRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { debounce } from '../../shell/debounce.js'
import { dropMark, markedRow } from '../../shell/marked_row.js'
import { toast } from '../../shell/notices/toast.js'
import { focusField, readText, warn, writeFields } from '../../shell/page_elements.js'
import { enterCode, whenProductsAreIn } from '../../shell/scans/enter_code.js'
import { pos } from '../../store/state/pos.js'
import {
  dropdownOf,
  hideDropdown,
  loadMoreLogisticsProducts,
  logisticsDropdownItems,
  logisticsDropdownRenderLimits,
  renderLogisticsDropdown,
  renderLogisticsDropdownItems,
} from './dropdown.js'
import { contextNamed } from './search_contexts.js'
import { matchingProducts, pickLabel, sortedByName } from './search_rules.js'

const QUIET_MS = 180
const NEW_PRODUCT_AFTER_MS = 300

const searchSoon = debounce(executeLogisticsSearch, QUIET_MS)

/** The pick that each search has had last: a scan that was typed over its text gives the text back. */
const lastPicks = new Map<string, ProductRecord>()

export function offeredProducts(context: string): ProductRecord[] {
  const { offers = () => true } = contextNamed(context)
  return pos.products.filter((product) => product.isActive && offers(product))
}

function getLogisticsCatalog(context: string): ProductRecord[] {
  return sortedByName(offeredProducts(context))
}

function handleLogisticsSearch(query: string, context: string): void {
  // At once: a save within the pause would still book what the field no longer names.
  followText(query, context)
  dropMark(dropdownOf(context))
  searchSoon(query, context)
}

/** A pick and the text that names it are one: other text drops the pick, and its own text brings it back. */
function followText(query: string, context: string): void {
  const { choice } = contextNamed(context)
  if (!choice) return
  const held = choice.held()
  if (held) lastPicks.set(context, held)
  const last = lastPicks.get(context)
  const isNamed = last !== undefined && query.trim() === pickLabel(last)
  if (isNamed !== (held !== null)) choice.hold(isNamed ? last : null)
}

/**
 * Before a form about one product is saved, or a line is added: what was typed stands for the marked row, or for the
 * only match. False when it names no product, and the user has been told so.
 */
export function settleSearch(context: string): boolean {
  const text = openText(context)
  const product = text && productMeant(text, context)
  if (product) selectLogisticsProduct(product.id, context)
  return isSearchSettled(context)
}

/** Before a form with lines is saved: text that is left in its search is refused, and never becomes a line by itself. */
export function isSearchSettled(context: string): boolean {
  const text = openText(context)
  if (text) warn(`"${text}" belum dipilih dari daftar produk.`, contextNamed(context).field ?? '')
  return text === ''
}

/** What stands in the search and names no pick. */
function openText(context: string): string {
  const { field, choice } = contextNamed(context)
  return field && !choice?.held() ? readText(field) : ''
}

/** The marked row, else the only match. */
export function productMeant(text: string, context: string): ProductRecord | undefined {
  const products = offeredProducts(context)
  const marked = markedRow(dropdownOf(context))?.dataset.productId
  const [first, second] = matchingProducts(products, text)
  return (
    products.find(({ id }) => id === marked) ??
    findScannedProduct(text, products)?.product ??
    (second ? undefined : first)
  )
}

export function executeLogisticsSearch(query: string, context: string): void {
  searchSoon.cancel()
  if (!dropdownOf(context)) return
  const text = query.trim().toLowerCase()
  if (context === 'products') callGlobal('renderVelProductsModal', text)
  if (text) renderLogisticsDropdown(matchingProducts(offeredProducts(context), text), context)
  else {
    hideDropdown(context)
    followText('', context)
  }
}

/** Puts the list away, and with it a search that is still waiting and would bring it back. */
export function closeSearch(context: string): void {
  searchSoon.cancel()
  hideDropdown(context)
}

function toggleLogisticsCatalog(context: string): void {
  const [dropdown, { field }] = [dropdownOf(context), contextNamed(context)]
  if (!dropdown || !field) return
  if (!dropdown.classList.contains('hidden') && readText(field) === '') hideDropdown(context)
  else {
    renderLogisticsDropdown(getLogisticsCatalog(context), context)
    focusField(field)
  }
}

export function selectLogisticsProduct(productKey: string, context: string, pieces = 1): void {
  const product = findProduct(offeredProducts(context), productKey, productKey)
  if (!product) return
  closeSearch(context)
  const { field = '', choice, pick } = contextNamed(context)
  if (choice) {
    choice.hold(product)
    writeFields({ [field]: pickLabel(product) })
  }
  pick?.(product, pieces)
  // Out of this search, which would take the next scan for the same place.
  if (choice) focusField(choice.next)
}

function triggerLogisticsCameraScan(context: string): void {
  const { field, scannerTitle } = contextNamed(context)
  const receive = (code: string) => {
    // Beneath the camera, no field could take the focus.
    stopVelScan()
    if (!field) return whenProductsAreIn(() => handleLogisticsScannedBarcode(code, context))
    // The dialog takes it like any scan into this search.
    focusField(field)
    enterCode(code)
  }
  void callGlobal('openPosCameraScanner', receive, scannerTitle)
}

function stopVelScan(): void {
  callGlobal('closePosCameraScanner')
}

export function handleLogisticsScannedBarcode(scanned: string, context: string): void {
  const code = scanned.trim()
  if (!code) return
  const hit = findScannedProduct(code, offeredProducts(context))
  if (context === 'product-form') fillBarcode(code, hit?.product)
  else if (hit) selectLogisticsProduct(hit.product.id, context, hit.qty)
  else if (context === 'products') offerNewProduct(code)
  else reportUnknownCode(code, context)
}

function fillBarcode(code: string, holder: ProductRecord | undefined): void {
  writeFields({ 'vel-prod-barcode': code })
  if (holder?.barcode === code) toast(`Barcode ${code} sudah terdaftar pada: ${holder.name}`, 'warning')
}

function offerNewProduct(code: string): void {
  closeSearch('products')
  writeFields({ 'products-search-input': code })
  callGlobal('renderVelProductsModal', code)
  toast(`Barcode ${code} belum terdaftar. Menyiapkan form produk baru...`, 'info', 3000)
  setTimeout(() => {
    callGlobal('switchProductModalTab', 'form')
    callGlobal('resetVelProductForm', code)
  }, NEW_PRODUCT_AFTER_MS)
}

function reportUnknownCode(code: string, context: string): void {
  const { field } = contextNamed(context)
  if (field && context !== 'item-promo') {
    writeFields({ [field]: code })
    // Selected, so that the next scan takes its place.
    focusField(field)
    // As if it had been typed: the former pick must not be booked under this code.
    handleLogisticsSearch(code, context)
  }
  const known = findScannedProduct(code, pos.products)?.product
  if (known?.isActive) toast(`${known.name} bukan kemasan besar (Bal, Dus, atau Kg).`, 'warning')
  else toast(`Barcode [${code}] terdeteksi, tetapi belum ada di katalog gudang.`, 'warning')
}

export const catalogSearchOperations = {
  getLogisticsCatalog,
  handleLogisticsSearch,
  executeLogisticsSearch,
  toggleLogisticsCatalog,
  renderLogisticsDropdown,
  loadMoreLogisticsProducts,
  selectLogisticsProduct,
  triggerLogisticsCameraScan,
  stopVelScan,
  handleLogisticsScannedBarcode,
}

/** The product search of every stock dialog as one object. */
export class LogisticsCatalogSearch {
  readonly logisticsDropdownItems = logisticsDropdownItems
  readonly logisticsDropdownRenderLimits = logisticsDropdownRenderLimits
  readonly renderLogisticsDropdownItems = renderLogisticsDropdownItems

  constructor() {
    Object.assign(this, catalogSearchOperations)
  }
}
