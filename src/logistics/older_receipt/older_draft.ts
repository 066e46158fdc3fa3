/*
 * Holds the lines of the receipt being entered and keeps the table and its totals in step with
 * them. Adding reads the form fields, checks them one by one, merges the line into the draft and
 * makes the form ready for the next article. Each change to the lines has to be followed by
 * renderLpbDraftTable, since nothing watches the draft.
 */
import {
  findProduct,
  formatRupiah,
  getEffectiveUnitCost,
  type LpbLine,
  sumReceivedQty,
  sumReceivedValue,
} from '../../domain/index.js'
import { byId, focusField, readNumber, readText, renderInto, warn, writeText } from '../../shell/page_elements.js'
import { areWholePieces } from '../../shell/whole_pieces.js'
import { pos } from '../../store/state/pos.js'
import { readQty } from '../common/read_qty.js'
import { priced } from '../receipt/draft_rules.js'
import { draftRows } from './older_markup.js'
import { productByCodeOrName, withItem } from './older_rules.js'
import { CHOSEN_ID, clearLpbProductSelection, SEARCH } from './product_choice.js'

/**
 * emptyDraft puts a new object here, so read it through the import each time; a reference kept
 * from earlier would go on showing the old lines.
 */
export let activeLpbDraft: { items: LpbLine[] } = { items: [] }

export function emptyDraft(): void {
  activeLpbDraft = { items: [] }
  renderLpbDraftTable()
}

/** False when the line was refused. */
export function addLpbDraftItem(): boolean {
  // The chosen article comes first. Without one, the text in the search is tried as a code or
  // name, so a typed code can be added directly.
  const productId = readText(CHOSEN_ID) || productByCodeOrName(pos.products, readText(SEARCH))?.id
  // A blank cost becomes 0 and passes the check below, which refuses negative amounts alone;
  // getEffectiveUnitCost then settles the cost that is used.
  const [qty, cost] = [readQty('lpb-item-qty'), readNumber('lpb-item-hpp') ?? 0]
  if (!productId) return declined('Pilih atau scan produk terlebih dahulu!', SEARCH)
  if (qty <= 0) return declined('Qty terima harus lebih dari 0!', 'lpb-item-qty')
  if (cost < 0) return declined('Harga modal (HPP) tidak boleh negatif!', 'lpb-item-hpp')
  const product = findProduct(pos.products, productId)
  if (!product) return declined('Data produk tidak ditemukan!', SEARCH)
  if (!areWholePieces({ name: product.name, qty }, 'lpb-item-qty')) return false

  const { name, unit, barcode } = product
  const item = { productId, name: name || 'Produk', unit: unit || 'pcs', barcode: barcode || productId }
  activeLpbDraft.items = withItem(activeLpbDraft.items, priced(item, qty, getEffectiveUnitCost(product, cost)))
  // Clears the form after its values have gone into the draft. Moved up before the reads, it would
  // leave nothing to add.
  clearLpbProductSelection()
  renderLpbDraftTable()
  showLastLine()
  focusField(SEARCH)
  return true
}

export function removeLpbDraftItem(productId: string): void {
  activeLpbDraft.items = activeLpbDraft.items.filter((item) => item.productId !== productId)
  renderLpbDraftTable()
}

export function renderLpbDraftTable(): void {
  const { items } = activeLpbDraft
  renderInto('lpb-draft-table-body', draftRows(items))
  writeText('lpb-total-sku', items.length)
  writeText('lpb-total-qty', sumReceivedQty(items))
  writeText('lpb-total-rp', formatRupiah(sumReceivedValue(items)))
}

/**
 * Runs after the redraw, because scrollHeight must already count the new row.
 */
function showLastLine(): void {
  const list = byId('lpb-draft-table-body').closest('.table-scroll')
  list?.scrollTo({ top: list.scrollHeight })
}

/**
 * The literal return type lets addLpbDraftItem warn, point at the field and refuse in one
 * statement.
 */
function declined(text: string, field: string): false {
  warn(text, field)
  return false
}
