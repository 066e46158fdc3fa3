import type { ProductRecord } from '../../domain/index.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, focusField, setTone, writeFields, writeText } from '../../shell/page_elements.js'
import { redrawInPlace } from '../../shell/redraw.js'
import { LONGEST_PAUSE_MS } from '../../shell/scans/key_run.js'
import { MOST_DIGITS } from '../../shell/scans/long_figures.js'
import { actingCashier } from '../../store/state/acting_cashier.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { productOnShelf } from '../common/ledger_product.js'
import { leadingNumber } from '../common/stock_text.js'
import { shared } from '../shared_fields.js'
import { cardNote, countCards, getDiffBadgeMeta } from './count_markup.js'
import { lineOf, type StockOpnameLine, withStockOf } from './count_rules.js'
import { entryOf } from './entry.js'

export const SEARCH = 'so-product-search'
const CARDS = 'so-items-list'

/**
 * The newest first. Only a changed count makes a new line, by which a save tells it from the one that it has booked.
 */
export let countedLines: readonly StockOpnameLine[] = []

/** What the last keys into a figure have made of its line, which had `held` in it before. */
let lastTyped: { from: StockOpnameLine; held: string; to: StockOpnameLine; at: number } | undefined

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

/** A count that was corrected while it was being booked stays. */
export function dropLines(dropped: readonly StockOpnameLine[]): void {
  countedLines = countedLines.filter((line) => !dropped.includes(line))
  renderVelSoItemsList()
}

export function adjustVelSoItemQty(productId: string, delta: number): void {
  // Half a bale, as a repack leaves it, is stepped to the next whole one.
  const line = recount(productId, ({ physStock = 0 }) =>
    Math.max(0, delta > 0 ? Math.floor(physStock + delta) : Math.ceil(physStock + delta)),
  )
  if (line) syncSoItemCardDom(line)
}

/** What isn't typed by hand is what stood there before a scan has run through the field. */
export function setVelSoItemQty(productId: string, typed: string, isByHand = true): void {
  const text = typed.trim()
  const former = isByHand ? undefined : putBack(productId, text)
  if (former) return syncSoItemCardDom(former)
  const line = recount(productId, () => (text === '' ? text : Math.max(0, leadingNumber(text))))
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
  card?.querySelector('input')?.setAttribute('value', String(line.physStock ?? ''))
}

function recount(
  productId: string,
  figureFor: (shown: StockOpnameLine) => string | number,
): StockOpnameLine | undefined {
  const former = countedLines.find((line) => line.productId === productId)
  if (!former) return undefined
  const at = performance.now()
  const shown = lineOfNow(former)
  const { from, held } =
    lastTyped?.to === former && at - lastTyped.at < LONGEST_PAUSE_MS
      ? lastTyped
      : { from: former, held: String(shown.physStock ?? '') }
  const entry = entryOf(figureFor(shown), () => productOf(former))
  const to = { ...former, entry, countedBy: actingCashier().name }
  lastTyped = { from, held, to, at }
  return replaceLine(to)
}

/** The line as it was before the scan, or one that follows the stock, which may have changed meanwhile. */
function putBack(productId: string, figure: string): StockOpnameLine | undefined {
  const scanned = countedLines.find((line) => line.productId === productId)
  if (!scanned) return undefined
  if (lastTyped?.to === scanned && lastTyped.held === figure) return replaceLine(lastTyped.from)
  const untouched = { ...scanned, entry: undefined }
  // Behind a slow scanner, the field gets what it held at its focus: for another product, or before a sale.
  const isCode = String(scanned.entry?.figure ?? '').length > MOST_DIGITS
  const isMeant = (line: StockOpnameLine) => String(lineOfNow(line).physStock) === figure
  const line = isCode ? untouched : [scanned, untouched].find(isMeant)
  return line && replaceLine(line)
}

function replaceLine(line: StockOpnameLine): StockOpnameLine {
  countedLines = countedLines.map((each) => (each.productId === line.productId ? line : each))
  return lineOfNow(line)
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
