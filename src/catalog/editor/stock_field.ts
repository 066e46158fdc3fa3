import { refill } from '../../shell/dialogs/drafts.js'
import { byId, focusField, readNumber, readText, writeFields, writeText } from '../../shell/page_elements.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { ShelfCount } from '../../sync/stock/shelf_count.js'
import { productById } from '../product_changes.js'

/* "Stok baru" shows the stock, until somebody types what lies on the shelf. */

export const STOCK_FIELD = 'vel-prod-stock-edit'

/** By product: what stands in the field, and the count that it tells of. */
const entered = new Map<string, { text: string; count?: ShelfCount | undefined }>()

/** Hears of each key: a count stands for the moment when it was typed. */
export function listenToStock(): void {
  byId(STOCK_FIELD).addEventListener('input', countedStock)
}

/** The form has just been filled. A count that was typed before keeps its moment. */
export function beginStock(isCounted: boolean): void {
  if (!isCounted) entered.set(readText('vel-prod-id'), { text: readText(STOCK_FIELD) })
}

/** Nothing where the field is empty, or agrees with the stock. */
export function countedStock(): ShelfCount | undefined {
  const [id, text] = [readText('vel-prod-id'), readText(STOCK_FIELD)]
  if (text !== entered.get(id)?.text) entered.set(id, { text, count: countOf(id, readNumber(STOCK_FIELD)) })
  return entered.get(id)?.count
}

/** A product's form opens, perhaps as the draft of an hour ago. */
export function openStock(form: string): void {
  if (readText('vel-prod-id') === '') return
  showStockOfNow(form)
  void freshStock()
}

/** Goods are sold and received behind an open form. */
export function showStockOfNow(form: string): void {
  const product = productById(readText('vel-prod-id'))
  if (!product) return
  const { stock, unit } = product
  const count = countedStock()
  writeText('vel-prod-current-stock-badge', `${stock} ${unit || 'Pcs'}`)
  refill(form, { 'vel-prod-stock': stock, [STOCK_FIELD]: stock })
  if (count) writeFields({ [STOCK_FIELD]: count.now })
  // What is typed next takes the place of the new figure, and doesn't lengthen it.
  const text = readText(STOCK_FIELD)
  if (text !== entered.get(product.id)?.text && document.activeElement?.id === STOCK_FIELD) focusField(STOCK_FIELD)
  entered.set(product.id, { text, count })
}

function countOf(id: string, figure: number | undefined): ShelfCount | undefined {
  const product = productById(id)
  if (!product || figure === undefined || figure === product.stock) return undefined
  return new ShelfCount(figure, () => productById(id))
}
