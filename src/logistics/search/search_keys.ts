import { markedRow, moveMark, moveMarkByKey } from '../../shell/marked_row.js'
import { focusField } from '../../shell/page_elements.js'
import { whenProductsAreIn } from '../../shell/scans/enter_code.js'
import { isCode } from '../../shell/scans/known_codes.js'
import {
  closeSearch,
  executeLogisticsSearch,
  handleLogisticsScannedBarcode,
  offeredProducts,
  productMeant,
  selectLogisticsProduct,
} from './catalog_search.js'
import { dropdownOf, hideDropdown } from './dropdown.js'
import { contextNamed } from './search_contexts.js'
import { matchingProducts } from './search_rules.js'

export const SEARCH_FIELD = '[data-pos-input="logistics-search"]'

/** Every product search works by scanner and keyboard: Enter takes a code or the marked row, the arrows mark one. */
export function listenToSearches(): void {
  document.addEventListener('keydown', readKey)
  // Before the click's action, which may draw the clicked row anew.
  document.addEventListener('click', closeListsBeside, true)
}

function readKey(event: KeyboardEvent): void {
  const { target: field, key, shiftKey, ctrlKey } = event
  // Ctrl+Enter saves the dialog, and picks nothing.
  if (ctrlKey || !(field instanceof HTMLInputElement && field.matches(SEARCH_FIELD))) return
  const { context = '' } = field.dataset
  const isArrow = moveMarkByKey(dropdownOf(context), key)
  if (key === 'Enter') enter(field.value.trim(), context)
  else if (key === 'Tab' && !shiftKey && leave(field.value.trim(), context)) event.preventDefault()
  else if (key === 'Escape' && isOpen(context)) {
    // The list goes alone, and the dialog with its lines stays.
    event.stopPropagation()
    closeSearch(context)
    // What is typed next is a new search.
    field.select()
  }
  if (isArrow || key === 'Enter') event.preventDefault()
}

function enter(text: string, context: string): void {
  const { choice } = contextNamed(context)
  const marked = markedRow(dropdownOf(context))?.dataset.productId
  if (marked) selectLogisticsProduct(marked, context)
  else if (choice?.held()) focusField(choice.next)
  else if (text) whenProductsAreIn(() => takeText(text, context))
}

/** On the way to the next field, a code is taken as by Enter, and a name turns into a pick. False where it names no product. */
function leave(text: string, context: string): boolean {
  if (isCode(text, offeredProducts(context))) {
    enter(text, context)
    return true
  }
  const { choice } = contextNamed(context)
  if (!choice || text === '') return false
  if (choice.held()) focusField(choice.next)
  const product = choice.held() ? undefined : productMeant(text, context)
  if (product) selectLogisticsProduct(product.id, context)
  return choice.held() !== null
}

function takeText(text: string, context: string): void {
  const products = offeredProducts(context)
  const [first, second] = matchingProducts(products, text)
  if (isCode(text, products)) {
    closeSearch(context)
    handleLogisticsScannedBarcode(text, context)
  } else if (first && !second) selectLogisticsProduct(first.id, context)
  else {
    executeLogisticsSearch(text, context)
    moveMark(dropdownOf(context), 1)
  }
}

function isOpen(context: string): boolean {
  return dropdownOf(context)?.classList.contains('hidden') === false
}

/** An open list lies over the fields below it. */
function closeListsBeside({ target }: Event): void {
  if (!(target instanceof Element) || target.closest('.product-search, [data-context]')) return
  for (const list of document.querySelectorAll('[id$="-search-dropdown"].search-results:not(.hidden)')) {
    hideDropdown(list.id.replace('-search-dropdown', ''))
  }
}
