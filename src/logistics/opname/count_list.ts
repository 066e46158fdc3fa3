import { findProduct, type ProductRecord } from '../../domain/index.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, focusField, renderInto, setTone, writeFields, writeText } from '../../shell/page_elements.js'
import { activeProducts } from '../../store/state/active_products.js'
import { leadingNumber } from '../common/stock_text.js'
import { shared } from '../shared_fields.js'
import { countCards, getDiffBadgeMeta } from './count_markup.js'
import { lineOf, type StockOpnameLine } from './count_rules.js'

export const SEARCH = 'so-product-search'
const CARDS = 'so-items-list'

/** The newest first. A changed count makes a new line, by which a save tells it from the one that it has booked. */
export let soDraftItems: readonly StockOpnameLine[] = []

export function addProductToDraft(product: ProductRecord, isSilent = false): void {
  if (!lineFor(product)) soDraftItems = [lineOf(product), ...soDraftItems]
  else if (!isSilent) toast(`${product.name} sudah ada di daftar SO`, 'info', 3000)
}

export function selectVelSoProduct(product?: ProductRecord | null): void {
  if (!product) return
  shared.selectedSoProduct = product
  addProductToDraft(product)
  writeFields({ [SEARCH]: '' })
  renderVelSoItemsList()
  focusField(cardOf(lineFor(product)?.productId)?.querySelector('input') ?? null)
}

/** Brings each line up to date. A count that agreed with the stock goes on agreeing, whatever has been sold since. */
export function refreshLines(): void {
  const active = activeProducts()
  soDraftItems = soDraftItems.map((line) => {
    const product = findProduct(active, line.productId, line.barcode)
    if (!product) return line
    return line.physStock === line.sysStock ? lineOf(product) : { ...lineOf(product), physStock: line.physStock }
  })
}

export function dropLines(dropped: readonly StockOpnameLine[]): void {
  soDraftItems = soDraftItems.filter((line) => !dropped.includes(line))
  renderVelSoItemsList()
}

export function adjustVelSoItemQty(productId: string, delta: number): void {
  // Half a bale, as a repack leaves it, is stepped to the next whole one.
  const line = recount(productId, (count) => (delta > 0 ? Math.floor(count + delta) : Math.ceil(count + delta)))
  if (line) syncSoItemCardDom(line)
}

export function setVelSoItemQty(productId: string, typed: string): void {
  const line = recount(productId, () => leadingNumber(typed))
  if (line) showDifference(line)
}

export async function removeVelSoItem(productId: string): Promise<void> {
  const line = soDraftItems.find((each) => each.productId === productId)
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
  writeText('so-items-count-label', `${soDraftItems.length} produk`)
  writeText('so-save-btn-label', `Simpan hasil SO (${soDraftItems.length} produk)`)
  renderInto(CARDS, countCards(soDraftItems))
}

export function syncSoItemCardDom(line: StockOpnameLine): void {
  showDifference(line)
  const field = cardOf(line.productId)?.querySelector('input')
  if (field) field.value = String(line.physStock)
}

function showDifference({ productId, sysStock, physStock }: StockOpnameLine): void {
  const badge = cardOf(productId)?.querySelector<HTMLElement>('[data-so-diff-badge]') ?? null
  const { label, tone } = getDiffBadgeMeta(sysStock, physStock)
  writeText(badge, label)
  setTone(badge, tone)
}

function recount(productId: string, countFrom: (former: number) => number): StockOpnameLine | undefined {
  soDraftItems = soDraftItems.map((line) => {
    if (line.productId !== productId) return line
    const count = countFrom(line.physStock)
    // A scan gives the field its own figure back, which for an oversold product is below zero.
    return { ...line, physStock: count === line.sysStock ? count : Math.max(0, count) }
  })
  return soDraftItems.find((line) => line.productId === productId)
}

function lineFor({ id, barcode }: ProductRecord): StockOpnameLine | undefined {
  return soDraftItems.find((line) => line.productId === id || line.barcode === barcode)
}

/** Not by a selector: an imported id may hold a quote. */
function cardOf(productId: string | undefined): Element | undefined {
  return [...byId(CARDS).children].find((card) => card.getAttribute('data-so-item-card') === productId)
}
