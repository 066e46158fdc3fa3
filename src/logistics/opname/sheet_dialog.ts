/*
 * Runs the dialog in which the store's products are counted in one table. Figures typed there are
 * kept by product id in a map that outlives each drawing, so searching or loading more rows loses
 * none of them. Every drawing reads the search field, the products and that map afresh; a changed
 * figure redraws just its own row and the totals. Saving hands the whole map to `bookCounts`, and
 * the next opening starts with an empty one.
 */
import {
  type EmployeeRecord,
  findProduct,
  formatRupiah,
  formatTimeIso,
  isNamedBy,
  type ProductRecord,
  sumBy,
} from '../../domain/index.js'
import { maskedCost } from '../../markup/masked_money.js'
import { Paging } from '../../markup/paging.js'
import { debounce } from '../../shell/debounce.js'
import { registerDialogOpener } from '../../shell/dialogs/dialog_openers.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { byId, focusField, readText, renderInto, writeFields, writeText } from '../../shell/page_elements.js'
import { redrawInPlace } from '../../shell/redraw.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { onScan } from '../../shell/scans/enter_code.js'
import { pos } from '../../store/state/pos.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { signed } from '../common/stock_text.js'
import { whereMounted } from '../common/where_mounted.js'
import { sortedByName } from '../search/search_rules.js'
import { bookCounts } from './book_counts.js'
import { countedDifferences } from './count_rules.js'
import { type Entry, entryOf, figureOf } from './entry.js'
import { type SheetRow, sheetCells, sheetRows } from './sheet_markup.js'

const SHEET_DIALOG = 'modal-stock-opname'
const SEARCH = 'so-search-input'
const ROWS = 'so-table-body'
const COUNT_STORE: Guard = { action: 'STOCK_OPNAME', prompt: 'Penyesuaian Fisik Stock Opname Toko [F6]' }

/** By product id. A deleted product has a row of its own, so what sells in its place isn't meant. */
const entries = new Map<string, Entry>()
export const sheetPaging = new Paging(50)

/**
 * A scanned code is put into the search field and narrows the table at once, without the delay
 * that typing has. It doesn't count anything by itself.
 */
export function startCountSheet(): void {
  registerDialogOpener(SHEET_DIALOG, executeOpenStockOpnameModal)
  onScan(SHEET_DIALOG, (code) => {
    writeFields({ [SEARCH]: code })
    focusField(SEARCH)
    renderStockOpnameTable()
  })
}

/**
 * The entries are cleared before the table is drawn, or figures of the former session would show
 * up again. The stock is asked for without waiting, so the dialog opens with what is at hand.
 */
function executeOpenStockOpnameModal(): void {
  entries.clear()
  void freshStock()
  renderStockOpnameTable()
  openModal(SHEET_DIALOG)
}

function closeStockOpnameModal(): void {
  closeModal(SHEET_DIALOG)
}

/**
 * Another query makes another list, so the paging starts over, and only once the typing has rested
 * for 180 ms.
 */
const searchSoon = debounce(() => {
  sheetPaging.reset()
  renderStockOpnameTable()
}, 180)

function loadMoreStockOpname(count?: number): void {
  sheetPaging.showMore(count)
  renderStockOpnameTable()
}

function renderStockOpnameTable(): void {
  // Paged last: the search and the sorting have to see all products, and the page needs the full
  // number of matches for its paging row.
  renderInto(ROWS, sheetRows(sheetPaging.pageOf(sortedByName(searched(pos.products)).map(rowOf))))
  renderSummary()
}

/**
 * An empty string is stored as `null`, which differs from having no entry: the field stays empty
 * instead of showing the stock. The entry is stored before the first redraw, because `rowOf` reads
 * it from the map. The product is passed as a function, so that it is looked up when asked for and
 * not held as it was at typing.
 */
async function onSoCountChange(productId: string, typed: string | number): Promise<void> {
  const entry = entryOf(typed, () => findProduct(pos.products, productId))
  entries.set(productId, entry)
  redrawCount(productId)
  // What the entry amounts to may be different after this wait, hence the second redraw. For an
  // emptied figure there is nothing to wait for.
  await entry?.heard
  redrawCount(productId)
}

/** Only its own row, in place: the focus is on its way to the next field. */
function redrawCount(productId: string): void {
  const product = findProduct(pos.products, productId)
  if (!product) return
  const rows = [...byId(ROWS).children]
  // A row that the search or the paging has left out isn't found; then only the totals change. The
  // position in the table is handed on to keep the row's number.
  const row = rows.find((each) => each.getAttribute('data-counted') === productId)
  if (row) redrawInPlace(row, sheetCells(rowOf(product), rows.indexOf(row)))
  renderSummary()
}

/**
 * The totals cover only entered products that match the search. A surplus of 3 at a cost of 1000
 * and a shortage of 2 at 5000 give +3, -2 and a value of 3000 - 10000 = -7000. Emptied figures
 * don't count.
 */
function renderSummary(): void {
  const differences = countedDifferences(searched(enteredProducts()).map(({ id }) => entries.get(id)))
  const plus = sumBy(differences, ({ difference }) => Math.max(0, difference))
  const minus = sumBy(differences, ({ difference }) => Math.min(0, difference))
  const value = sumBy(differences, ({ difference, product }) => difference * product.costPrice)
  writeText('so-summary-plus', `${plus ? signed(plus) : '+0'} pcs`)
  writeText('so-summary-minus', `${minus ? signed(minus) : '-0'} pcs`)
  renderInto('so-summary-nominal', maskedCost(formatRupiah(value), 'STOCK_OPNAME'))
}

async function executeSaveStockAdjustment(approver?: EmployeeRecord | null): Promise<void> {
  const official = approver ?? pos.currentUser
  // All entries are booked, also those that the search hides at the moment and the totals leave
  // out. Emptied figures are passed separately, as the products that are still uncounted.
  const isBooked = await bookCounts({
    entries: [...entries.values()],
    uncounted: enteredProducts().filter(({ id }) => entries.get(id) === null),
    // Both totals keep the sign of the difference: 2 missing at a cost of 5000 and a price of 6500
    // give -10000 and -13000.
    details: ({ product, difference }) => ({
      totalCostDiff: difference * product.costPrice,
      totalSellDiff: difference * product.price,
      note: `Penyesuaian Fisik Stock Opname (${signed(difference)})`,
    }),
    options: {
      time: formatTimeIso(),
      operator: official ? `${official.role} ${official.name} (${official.nik})` : 'Pejabat Toko',
    },
    nothingToDo: 'Semua stok fisik sudah sesuai dengan stok komputer, tidak ada yang perlu disesuaikan.',
    success: ({ length }) => `Sukses! ${length} produk berhasil disesuaikan dengan stok fisik.`,
  })
  // Otherwise the dialog stays open with its entries, so nothing has to be typed again.
  if (isBooked) closeStockOpnameModal()
}

function searched(products: readonly ProductRecord[]): ProductRecord[] {
  const query = readText(SEARCH).toLowerCase()
  return products.filter((product) => isNamedBy(product, query))
}

/**
 * Includes products whose figure was emptied, as their key is in the map. An entry whose product
 * is no longer in `pos.products` drops out.
 */
function enteredProducts(): ProductRecord[] {
  return pos.products.filter(({ id }) => entries.has(id))
}

/**
 * A product without an entry shows its stock as the figure, and so no difference.
 */
function rowOf(product: ProductRecord): SheetRow {
  return { product, figure: figureOf(entries.get(product.id), product) }
}

/**
 * An emptied figure keeps its key here, with `undefined` as its value.
 */
export function enteredCounts(): Record<string, number | undefined> {
  return Object.fromEntries(enteredProducts().map((product) => [product.id, rowOf(product).figure]))
}

const inSheet = whereMounted(SHEET_DIALOG)

export const sheetGlobals = {
  openStockOpnameModal: inSheet(() => withRight(COUNT_STORE, executeOpenStockOpnameModal)),
  executeOpenStockOpnameModal: inSheet(executeOpenStockOpnameModal),
  closeStockOpnameModal: inSheet(closeStockOpnameModal),
  debounceStockOpnameSearch: inSheet(() => searchSoon()),
  loadMoreStockOpname: inSheet(loadMoreStockOpname),
  renderStockOpnameTable: inSheet(renderStockOpnameTable),
  onSoCountChange: inSheet(onSoCountChange),
  executeStockAdjustment: inSheet(() => withRight(COUNT_STORE, executeSaveStockAdjustment)),
  executeSaveStockAdjustment: inSheet(executeSaveStockAdjustment),
}
