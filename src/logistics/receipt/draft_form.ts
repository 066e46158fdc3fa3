/*
 * Turns the product picked in the search into a line of the delivery draft and shows that draft
 * with its totals. The draft and the pick live in shared; a change puts a new array there, and the
 * table is then drawn again from it.
 */
import { toast } from '../../shell/notices/toast.js'
import { byId, focusField, readNumber, refuse, renderInto, writeFields, writeText } from '../../shell/page_elements.js'
import { areWholePieces } from '../../shell/whole_pieces.js'
import { clearPieces } from '../common/carton_pieces.js'
import { readQty } from '../common/read_qty.js'
import { plainRupiah } from '../common/stock_text.js'
import { closeSearch, settleSearch } from '../search/catalog_search.js'
import { shared } from '../shared_fields.js'
import { draftLineOf, draftTotals, isSameProduct, withLine } from './draft_rules.js'
import { draftList } from './receipt_markup.js'

export const SEARCH = 'lpb-product-search'
const LINES = 'lpb-draft-container'

export function renderVelLpbDraftTable(): void {
  const draft = shared.velLpbDraft
  const { qty, value } = draftTotals(draft)
  renderInto(LINES, draftList(draft))
  writeText('lpb-summary-sku-info', `${draft.length} SKU, ${qty} qty`)
  writeText('lpb-summary-total-val', plainRupiah(value))
}

/** False when the line was refused. */
export function addLpbItemFromSearch(): boolean {
  // Text still standing in the search is settled before the pick is read, so a line is not added
  // under words that match no choice.
  if (!settleSearch('lpb')) return false
  const product = shared.selectedLpbProduct
  if (!product) {
    toast('Harap pilih produk terlebih dahulu melalui scan atau pencarian!', 'warning')
    focusField(SEARCH)
    return false
  }
  const cost = readNumber('lpb-cost-input') ?? 0
  if (cost < 0) {
    refuse('HPP / Harga Beli tidak boleh bernilai negatif!', 'lpb-cost-input')
    return false
  }
  const qty = readQty('lpb-qty-input')
  if (!areWholePieces({ name: product.name, qty }, 'lpb-qty-input')) return false
  // A quantity below one is raised to one: -3 enters a single piece.
  const line = draftLineOf(product, Math.max(1, qty), cost)
  shared.velLpbDraft = withLine(shared.velLpbDraft, line)
  clearPendingLine()
  renderVelLpbDraftTable()
  // A joined line keeps its old place in the draft, so the changed line need not be the last and
  // is looked up. This follows the drawing because the mark is set on the drawn element, whose
  // position must equal the draft index.
  markLine(shared.velLpbDraft.findIndex((each) => isSameProduct(each, line)))
  focusField(SEARCH)
  toast(`+${line.qty} ${line.unit} "${line.name}" ditambahkan ke draft faktur`, 'info', 3000)
  return true
}

export function removeVelLpbItem(index: number): void {
  shared.velLpbDraft = shared.velLpbDraft.filter((_, position) => position !== index)
  renderVelLpbDraftTable()
}

export function clearPendingLine(): void {
  shared.selectedLpbProduct = null
  closeSearch('lpb')
  writeFields({ [SEARCH]: '', 'lpb-cost-input': '' })
  clearPieces('lpb-qty-input', '')
}

/** Only a list that scrolls by itself moves: on a phone the search has to stay in sight. */
function markLine(index: number): void {
  const list = byId(LINES)
  const line = list.children[index]
  line?.setAttribute('aria-current', 'true')
  if (list.scrollHeight > list.clientHeight) line?.scrollIntoView({ block: 'nearest' })
}
