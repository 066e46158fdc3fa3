import {
  type EmployeeRecord,
  findProduct,
  formatTimeIso,
  isNamedBy,
  type ProductRecord,
  sumBy,
} from '../../domain/index.js'
import { maskedMoney } from '../../markup/masked_money.js'
import { Paging } from '../../markup/paging.js'
import { debounce } from '../../shell/debounce.js'
import { registerDialogOpener } from '../../shell/dialogs/dialog_openers.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, focusField, readText, renderInto, writeFields, writeText } from '../../shell/page_elements.js'
import { redrawInPlace } from '../../shell/redraw.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { onScan } from '../../shell/scans/enter_code.js'
import { pos } from '../../store/state/pos.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { leadingNumber, signed } from '../common/stock_text.js'
import { whereMounted } from '../common/where_mounted.js'
import { sortedByName } from '../search/search_rules.js'
import { bookCounts } from './book_counts.js'
import { type Count, countedDifferences, lineOf, recounted, type StockOpnameLine, withStockOf } from './count_rules.js'
import { settleCounts } from './settle_counts.js'
import { sheetCells, sheetRows } from './sheet_markup.js'

const SHEET_DIALOG = 'modal-stock-opname'
const SEARCH = 'so-search-input'
const ROWS = 'so-table-body'
const COUNT_STORE: Guard = { action: 'STOCK_OPNAME', prompt: 'Penyesuaian Fisik Stock Opname Toko [F6]' }

/** What was counted, by product id. */
const countedLines = new Map<string, StockOpnameLine>()
export const sheetPaging = new Paging(50)

export function startCountSheet(): void {
  registerDialogOpener(SHEET_DIALOG, executeOpenStockOpnameModal)
  onScan(SHEET_DIALOG, (code) => {
    writeFields({ [SEARCH]: code })
    focusField(SEARCH)
    renderStockOpnameTable()
  })
}

function executeOpenStockOpnameModal(): void {
  countedLines.clear()
  void freshStock()
  renderStockOpnameTable()
  openModal(SHEET_DIALOG)
}

function closeStockOpnameModal(): void {
  closeModal(SHEET_DIALOG)
}

const searchSoon = debounce(() => {
  sheetPaging.reset()
  renderStockOpnameTable()
}, 180)

function loadMoreStockOpname(count?: number): void {
  sheetPaging.showMore(count)
  renderStockOpnameTable()
}

function renderStockOpnameTable(): void {
  renderInto(ROWS, sheetRows(sheetPaging.pageOf(sortedByName(searched(pos.products)).map(countOf))))
  renderSummary()
}

async function onSoCountChange(productId: string, typed: string | number): Promise<void> {
  const product = findProduct(pos.products, productId)
  if (!product) return
  const line = recounted(lineOf(product), leadingNumber(typed))
  countedLines.set(productId, line)
  redrawCount(productId)
  await settleCounts({ lines: [line], productOf })
  redrawCount(productId)
}

/** Only its own row, in place: the focus is on its way to the next field. */
function redrawCount(productId: string): void {
  const product = findProduct(pos.products, productId)
  if (!product) return
  const rows = [...byId(ROWS).children]
  const row = rows.find((each) => each.getAttribute('data-counted') === productId)
  if (row) redrawInPlace(row, sheetCells(countOf(product), rows.indexOf(row)))
  renderSummary()
}

function renderSummary(): void {
  const differences = countedDifferences(searched(countedProducts()).map(countOf))
  const plus = sumBy(differences, ({ difference }) => Math.max(0, difference))
  const minus = sumBy(differences, ({ difference }) => Math.min(0, difference))
  const value = sumBy(differences, ({ difference, product }) => difference * product.costPrice)
  writeText('so-summary-plus', `${plus ? signed(plus) : '+0'} pcs`)
  writeText('so-summary-minus', `${minus ? signed(minus) : '-0'} pcs`)
  renderInto('so-summary-nominal', maskedMoney(value))
}

async function executeSaveStockAdjustment(approver?: EmployeeRecord | null): Promise<void> {
  const official = approver ?? pos.currentUser
  const booked = await bookCounts({
    counted: { lines: [...countedLines.values()], productOf },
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
  })
  if (!booked) return
  closeStockOpnameModal()
  toast(`Sukses! ${booked.length} produk berhasil disesuaikan dengan stok fisik.`)
}

function searched(products: readonly ProductRecord[]): ProductRecord[] {
  const query = readText(SEARCH).toLowerCase()
  return products.filter((product) => isNamedBy(product, query))
}

function countedProducts(): ProductRecord[] {
  return pos.products.filter(({ id }) => countedLines.has(id))
}

/** A deleted product has a row of its own, so what sells in its place isn't meant. */
function productOf({ productId }: StockOpnameLine): ProductRecord | undefined {
  return findProduct(pos.products, productId)
}

function countOf(product: ProductRecord): Count {
  const line = countedLines.get(product.id) ?? lineOf(product)
  return { product, count: withStockOf(product, line).physStock }
}

export function enteredCounts(): Record<string, number> {
  return Object.fromEntries(countedProducts().map((product) => [product.id, countOf(product).count]))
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
