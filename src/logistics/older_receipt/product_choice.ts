/*
 * Lets the user pick a product for a receipt line by typing, by Enter or by scan. Enter and a
 * known scan end in selectLpbProduct, which fills the fields, keeps the label it wrote in
 * lastChoice and moves on to the quantity. The input handler later compares the search text with
 * that label to decide whether the chosen id still holds.
 */
import { findProduct, type ProductRecord, safeHtml } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, focusField, readText, renderInto, setShown, writeFields, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { suggestionRows } from './older_markup.js'
import { productByCode, productByPartOfName, suggestionsFor } from './older_rules.js'

export const SEARCH = 'legacy-lpb-product-search'
export const CHOSEN_ID = 'lpb-selected-product-id'
const SUGGESTIONS = 'lpb-product-suggestions'
const SHOWN_OF_ALL = 30

/** What stands in the search while a product is chosen, and whose id that is. */
let lastChoice = { label: '', id: '' }

/** A choice lasts as long as its text: a scan that was typed over it gives the text back, and the choice with it. */
export function handleLpbProductSearchInput(typed: string): void {
  const text = typed.trim()
  const isChoice = text !== '' && text === lastChoice.label
  // Any other text takes the id away, so an altered label can't leave the former product chosen.
  writeFields({ [CHOSEN_ID]: isChoice ? lastChoice.id : '' })
  setShown('lpb-selected-product-info', isChoice)
  if (text && !isChoice) renderLpbProductSuggestions(suggestionsFor(pos.products, text), takenByEnter(text))
  else hideSuggestions()
}

function takenByEnter(text: string): ProductRecord | null {
  // A full code goes before a part of a name. The same rule marks the highlighted suggestion, so
  // the list shows beforehand what Enter will take.
  return productByCode(pos.products, text) ?? productByPartOfName(pos.products, text) ?? null
}

export function renderLpbProductSuggestions(
  products: readonly ProductRecord[],
  highlighted: ProductRecord | null = null,
): void {
  renderInto(SUGGESTIONS, suggestionRows(products, highlighted))
  setShown(SUGGESTIONS, true)
}

export function handleLpbShowAllProducts(): void {
  renderLpbProductSuggestions(pos.products.slice(0, SHOWN_OF_ALL))
  focusField(SEARCH)
}

export function handleLpbProductSearchKeyDown(event: Event): void {
  if (!(event instanceof KeyboardEvent)) return
  // With the list already hidden, Escape passes on to the other listeners.
  if (event.key === 'Escape' && !byId(SUGGESTIONS).classList.contains('hidden')) {
    // The list goes alone: with the dialog, the draft would go too.
    event.stopImmediatePropagation()
    hideSuggestions()
  }
  if (event.key !== 'Enter') return
  // Also for an empty search, where Enter would otherwise keep its default effect.
  event.preventDefault()
  const text = readText(SEARCH).toLowerCase()
  if (!text) return
  const product = takenByEnter(text)
  if (product) selectLpbProduct(product.id)
  else toast(`Produk dengan kata kunci [${text}] tidak ditemukan!`, 'warning')
}

export function handleLpbBarcodeDetected(scanned: string): void {
  const code = scanned.trim()
  if (!code) return
  writeFields({ [SEARCH]: code })
  const product = productByCode(pos.products, code)
  if (product) selectLpbProduct(product.id)
  else {
    // The input handler is called here to drop an earlier choice and to list what resembles the
    // code.
    handleLpbProductSearchInput(code)
    toast(`Barcode ${code} belum terdaftar di produk toko.`, 'warning')
  }
}

export function selectLpbProduct(productId: string): void {
  const product = findProduct(pos.products, productId)
  if (!product) return
  const { id, barcode, name, costPrice, stock, unit } = product
  // Must equal the text written to the search, since the input handler compares the two. A product
  // without a barcode goes by its id.
  lastChoice = { id, label: `${barcode || id} - ${name}` }
  writeFields({ [CHOSEN_ID]: id, [SEARCH]: lastChoice.label, 'lpb-item-hpp': costPrice })
  hideSuggestions()
  writeText('lpb-selected-product-label', `Terpilih: ${name} (Stok Saat Ini: ${stock} ${unit || 'pcs'})`)
  setShown('lpb-selected-product-info', true)
  focusField('lpb-item-qty')
}

export function clearLpbProductSelection(): void {
  // lastChoice stays, so typing the same label again chooses the product again.
  writeFields({ [SEARCH]: '', [CHOSEN_ID]: '', 'lpb-item-hpp': 0, 'lpb-item-qty': 1 })
  hideSuggestions()
  setShown('lpb-selected-product-info', false)
}

/** Listens before the click's action, so that the button for all products can show the list again. */
export function hideSuggestionsOnClickBeside(): void {
  const onClick = ({ target }: Event) => {
    if (target instanceof Element && !target.closest(`#${SUGGESTIONS}, #${SEARCH}`)) setShown(SUGGESTIONS, false)
  }
  document.addEventListener('click', onClick, true)
}

function hideSuggestions(): void {
  setShown(SUGGESTIONS, false)
  renderInto(SUGGESTIONS, safeHtml``)
}
