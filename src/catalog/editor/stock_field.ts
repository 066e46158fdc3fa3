import { refill } from '../../shell/dialogs/drafts.js'
import { byId, focusField, readNumber, readText, writeFields, writeText } from '../../shell/page_elements.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { ShelfCount } from '../../sync/stock/shelf_count.js'
import { productById } from '../product_changes.js'

/* "Stok baru" shows the stock, until somebody types what lies on the shelf. */

const FIELD = 'vel-prod-stock-edit'

/** What stands in the field, and the count that it tells of. */
let entered: { text: string; count?: ShelfCount | undefined } = { text: '' }

/** Hears of each key: a count stands for the moment when it was typed. */
export function listenToStock(): void {
  byId(FIELD).addEventListener('input', countedStock)
}

/** The form has just been filled. */
export function beginStock(): void {
  entered = { text: readText(FIELD) }
}

/** Nothing where the field is empty, or agrees with the stock. */
export function countedStock(): ShelfCount | undefined {
  const text = readText(FIELD)
  if (text !== entered.text) entered = { text, count: countOf(readNumber(FIELD)) }
  return entered.count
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
  refill(form, { 'vel-prod-stock': stock, [FIELD]: stock })
  if (count) writeFields({ [FIELD]: count.now })
  // What is typed next takes the place of the new figure, and doesn't lengthen it.
  if (readText(FIELD) !== entered.text && document.activeElement?.id === FIELD) focusField(FIELD)
  entered = { text: readText(FIELD), count }
}

function countOf(figure: number | undefined): ShelfCount | undefined {
  const id = readText('vel-prod-id')
  const product = productById(id)
  if (!product || figure === undefined || figure === product.stock) return undefined
  return new ShelfCount(figure, () => productById(id))
}
