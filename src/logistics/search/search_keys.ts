import { whenProductsAreIn } from '../../shell/scanner_buffer.js'
import {
  closeSearch,
  executeLogisticsSearch,
  handleLogisticsScannedBarcode,
  offeredProducts,
  selectLogisticsProduct,
} from './catalog_search.js'
import { dropdownOf, hideDropdown } from './dropdown.js'
import { matchingProducts, productWithCode } from './search_rules.js'

const SEARCH_FIELD = '[data-pos-input="logistics-search"]'
const BARCODE = /^\d{8,}$/
const STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 }

/** Every product search works by scanner and keyboard: Enter takes a code or the marked row, the arrows mark one. */
export function listenToSearches(): void {
  document.addEventListener('keydown', readKey)
  // Before the click's action, which may draw the clicked row anew.
  document.addEventListener('click', closeListsBeside, true)
}

function readKey(event: KeyboardEvent): void {
  const { target: field, key } = event
  if (!(field instanceof HTMLInputElement && field.matches(SEARCH_FIELD))) return
  const { context = '' } = field.dataset
  const step = STEPS[key]
  if (step) moveMark(context, step)
  else if (key === 'Enter') enter(field.value.trim(), context)
  else if (key.length === 1) markedRow(context)?.removeAttribute('aria-current')
  if (step || key === 'Enter') event.preventDefault()
}

function enter(text: string, context: string): void {
  const marked = markedRow(context)?.dataset.productId
  if (marked) selectLogisticsProduct(marked, context)
  else if (text) whenProductsAreIn(() => takeText(text, context))
}

function takeText(text: string, context: string): void {
  const products = offeredProducts(context)
  const [first, second] = matchingProducts(products, text)
  // An unknown barcode must not pick the product in whose longer code it happens to stand.
  if (BARCODE.test(text) || productWithCode(products, text)) {
    closeSearch(context)
    handleLogisticsScannedBarcode(text, context)
  } else if (first && !second) selectLogisticsProduct(first.id, context)
  else {
    executeLogisticsSearch(text, context)
    moveMark(context, 1)
  }
}

function moveMark(context: string, step: number): void {
  const rows = [...(dropdownOf(context)?.querySelectorAll<HTMLElement>('[data-product-id]') ?? [])]
  const marked = markedRow(context)
  const next = marked ? rows[rows.indexOf(marked) + step] : rows[0]
  if (!next) return
  marked?.removeAttribute('aria-current')
  next.ariaCurrent = 'true'
  next.scrollIntoView({ block: 'nearest' })
}

function markedRow(context: string): HTMLElement | undefined {
  return dropdownOf(context)?.querySelector<HTMLElement>('[aria-current]') ?? undefined
}

/** An open list lies over the fields below it. */
function closeListsBeside({ target }: Event): void {
  if (!(target instanceof Element) || target.closest('.product-search, [data-context]')) return
  for (const list of document.querySelectorAll('[id$="-search-dropdown"].search-results:not(.hidden)')) {
    hideDropdown(list.id.replace('-search-dropdown', ''))
  }
}
