import type { ProductRecord } from '../../domain/index.js'
import { debounce } from '../../shell/debounce.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, focusField, setTone, writeFields, writeText } from '../../shell/page_elements.js'
import { redrawInPlace } from '../../shell/redraw.js'
import { actingCashier } from '../../store/state/acting_cashier.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { productOnShelf } from '../common/ledger_product.js'
import { leadingNumber } from '../common/stock_text.js'
import { shared } from '../shared_fields.js'
import { cardNote, countCards, getDiffBadgeMeta } from './count_markup.js'
import { lineOf, recounted, type StockOpnameLine, withStockOf } from './count_rules.js'
import { settleCounts } from './settle_counts.js'

export const SEARCH = 'so-product-search'
const CARDS = 'so-items-list'

/**
 * The newest first, each with the stock of the moment when it was counted. Only a changed count makes a new line, by
 * which a save tells it from the one that it has booked.
 */
export let countedLines: readonly StockOpnameLine[] = []

/** One question to the backend for a figure, not one for each digit. */
const settleSoon = debounce(() => void settleCounts({ lines: countedLines, productOf }), 300)

/** The list as it is shown and booked: whatever was sold since a count has left the shelf too. */
export function linesOfNow(): StockOpnameLine[] {
  return countedLines.map(lineOfNow)
}

export function addProductToDraft(product: ProductRecord, isSilent = false): void {
  if (!lineFor(product)) countedLines = [lineOf(product), ...countedLines]
  else if (!isSilent) toast(`${product.name} sudah ada di daftar SO`, 'info', 3000)
}

export function selectVelSoProduct(product?: ProductRecord | null): void {
  if (!product) return
  shared.selectedSoProduct = product
  void freshStock()
  addProductToDraft(product)
  writeFields({ [SEARCH]: '' })
  renderVelSoItemsList()
  focusField(cardOf(lineFor(product)?.productId)?.querySelector('input') ?? null)
}

/** A count that was corrected while it was being booked stays, as the figure that was typed. */
export function dropLines(dropped: readonly StockOpnameLine[]): void {
  const ids = new Set(dropped.map(({ productId }) => productId))
  countedLines = countedLines
    .filter((line) => !dropped.includes(line))
    .map((line) => (ids.has(line.productId) ? { ...line, sysStock: lineOfNow(line).sysStock, isTyped: false } : line))
  renderVelSoItemsList()
}

export function adjustVelSoItemQty(productId: string, delta: number): void {
  // Half a bale, as a repack leaves it, is stepped to the next whole one.
  const line = recount(productId, (count) => (delta > 0 ? Math.floor(count + delta) : Math.ceil(count + delta)))
  if (line) syncSoItemCardDom(line)
}

export function setVelSoItemQty(productId: string, typed: string): void {
  const line = recount(productId, () => leadingNumber(typed))
  if (line) showCount(line)
}

export async function removeVelSoItem(productId: string): Promise<void> {
  const line = countedLines.find((each) => each.productId === productId)
  if (!line) return
  const isConfirmed = await showAppConfirmDialog({
    title: 'Hapus item dari daftar SO?',
    message: `${line.name} akan dihapus dari sesi Stock Opname ini.`,
    confirmLabel: 'Ya, hapus',
    variant: 'danger',
  })
  if (!isConfirmed) return
  if (shared.selectedSoProduct?.id === productId) shared.selectedSoProduct = null
  dropLines([line])
}

export function renderVelSoItemsList(): void {
  writeText('so-items-count-label', `${countedLines.length} produk`)
  writeText('so-save-btn-label', `Simpan hasil SO (${countedLines.length} produk)`)
  redrawInPlace(byId(CARDS), countCards(linesOfNow(), actingCashier().name))
}

export function syncSoItemCardDom(line: StockOpnameLine): void {
  showCount(line)
  const field = cardOf(line.productId)?.querySelector('input')
  if (field) field.value = field.defaultValue
}

/** Shows the difference beside the field, in which somebody may be typing. */
function showCount(line: StockOpnameLine): void {
  const card = cardOf(line.productId)
  const badge = card?.querySelector<HTMLElement>('[data-so-diff-badge]') ?? null
  const { label, tone } = getDiffBadgeMeta(line.sysStock, line.physStock)
  writeText(badge, label)
  setTone(badge, tone)
  writeText(card?.querySelector('small') ?? null, cardNote(line, actingCashier().name))
  // A later drawing of the list compares with it, and leaves a figure alone that is still the same.
  card?.querySelector('input')?.setAttribute('value', String(line.physStock))
}

function recount(productId: string, countFrom: (former: number) => number): StockOpnameLine | undefined {
  const former = countedLines.find((line) => line.productId === productId)
  if (!former) return undefined
  const line = lineOfNow(former)
  const count = countFrom(line.physStock)
  // A scan gives the field its own figure back, which for an oversold product is below zero.
  const physStock = count === line.sysStock ? count : Math.max(0, count)
  const counted = { ...recounted(line, physStock), countedBy: actingCashier().name }
  countedLines = countedLines.map((each) => (each === former ? counted : each))
  settleSoon()
  return counted
}

export function productOf({ productId, barcode }: StockOpnameLine): ProductRecord | undefined {
  return productOnShelf(productId, barcode)
}

function lineOfNow(line: StockOpnameLine): StockOpnameLine {
  const product = productOf(line)
  return product ? withStockOf(product, line) : line
}

function lineFor({ id, barcode }: ProductRecord): StockOpnameLine | undefined {
  return countedLines.find((line) => line.productId === id || line.barcode === barcode)
}

/** Not by a selector: an imported id may hold a quote. */
function cardOf(productId: string | undefined): Element | undefined {
  return [...byId(CARDS).children].find((card) => card.getAttribute('data-so-item-card') === productId)
}
