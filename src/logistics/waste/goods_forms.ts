/*
 * Runs the product, quantity and preview fields that the write-off and the supplier return have in
 * common. The picked product of each form is held in `shared`, and the previews are worked out
 * from it and from the quantity field. Helpers build element ids from the form's prefix, so one
 * function serves both forms. Before saving, a form fetches its product anew and has the quantity
 * checked here; the saving itself happens elsewhere.
 */
import { getEffectiveUnitCost, type ProductRecord, plainQuantity, safeHtml } from '../../domain/index.js'
import { maskedCost } from '../../markup/masked_money.js'
import { refuse, renderInto, warn, writeFields, writeText } from '../../shell/page_elements.js'
import { areWholePieces } from '../../shell/whole_pieces.js'
import { clearPieces, takePieces } from '../common/carton_pieces.js'
import { productOnShelf } from '../common/ledger_product.js'
import { confirmNegativeStockAdjustment } from '../common/negative_stock.js'
import { areQuantitiesMeant } from '../common/odd_quantity.js'
import { readQty } from '../common/read_qty.js'
import { plainRupiah } from '../common/stock_text.js'
import { pickLabel } from '../search/search_rules.js'
import { shared } from '../shared_fields.js'
import { type Outgoing, unitOf } from './waste_rules.js'

/** The write-off and the supplier return have the same fields under these two names. */
type Form = 'waste' | 'sup-return'

/**
 * Without a product the earlier pick stays. To empty the pick, `holdDamaged` is called with null.
 */
export function selectVelWasteProduct(product?: ProductRecord | null): void {
  if (!product) return
  writeFields({ 'waste-product-search': pickLabel(product) })
  holdDamaged(product)
}

export function selectVelSupReturnProduct(product?: ProductRecord | null): void {
  if (!product) return
  writeFields({ 'sup-return-product-search': pickLabel(product) })
  holdSentBack(product)
}

/**
 * The product has to be in `shared` before the preview is worked out, because `updateVelWasteCalc`
 * reads it from there.
 */
export function holdDamaged(product: ProductRecord | null): void {
  shared.selectedWasteProduct = product
  showProduct('waste', product)
  updateVelWasteCalc()
}

export function holdSentBack(product: ProductRecord | null): void {
  shared.selectedSupReturnProduct = product
  showProduct('sup-return', product)
  updateVelSupReturnCalc()
}

export function takeGoods(form: Form, pieces: number): void {
  takePieces(`${form}-qty-input`, pieces, 1)
  if (form === 'waste') updateVelWasteCalc()
  else updateVelSupReturnCalc()
}

export function updateVelWasteCalc(): void {
  const product = shared.selectedWasteProduct
  // The preview counts at least one piece, so a quantity of 0 is shown as 1. That holds for the
  // preview alone: saving reads the field again and refuses less than 1.
  const [qty, unit] = [Math.max(1, readQty('waste-qty-input')), unitOf(product)]
  // The remainder isn't held at zero: 4 out of a stock of 1 leaves -3.
  const rest = product ? ` (Sisa: ${plainQuantity(product.stock - qty)} ${unit})` : ''
  writeText('waste-sim-stock', `-${qty} ${unit}${rest}`)
  // The effective unit cost can differ from `costPrice`: the browser test has a product with
  // `costPrice` 0 that still counts 5.000 a piece, so 3 pieces lose 15.000.
  const loss = maskedCost(plainRupiah(getEffectiveUnitCost(product) * qty), 'STOCK_WASTE')
  renderInto('waste-sim-loss', safeHtml`-${loss} (Beban Kerugian Toko)`)
}

export function updateVelSupReturnCalc(): void {
  const [qty, unit] = [Math.max(1, readQty('sup-return-qty-input')), unitOf(shared.selectedSupReturnProduct)]
  writeText('sup-return-sim-stock', `-${qty} ${unit} (Menunggu Penggantian Supplier)`)
}

/** The picked product as the list has it. Without an answer, the user has been told why. */
export function listedProduct(pick: ProductRecord | null, noPick: string): ProductRecord | undefined {
  // The held product may have changed or been deleted since it was picked, so the current one is
  // fetched by id and barcode.
  const product = pick && productOnShelf(pick.id, pick.barcode)
  if (!pick) warn(noPick)
  else if (!product) refuse('Produk tidak ditemukan di database!')
  return product ?? undefined
}

/** Asks where more goes out than there is. The field is the one of the quantity. */
export function mayTakeOut({ product: { name, stock, unit }, qty }: Outgoing, fieldId: string): boolean {
  // Both checks of the quantity itself come first; if either says no, the question about negative
  // stock is never put.
  if (!areWholePieces({ name, qty }, fieldId) || !areQuantitiesMeant([{ name, qty }])) return false
  return confirmNegativeStockAdjustment([{ productName: name, resultingStock: plainQuantity(stock - qty), unit }])
}

/**
 * Leaves the held product alone, so the caller also has to hold null to empty the form completely.
 */
export function clearForm(form: Form): void {
  writeFields({ [`${form}-product-search`]: '', [`${form}-notes-input`]: '' })
  clearPieces(`${form}-qty-input`, 1)
}

function showProduct(form: Form, product: ProductRecord | null): void {
  writeText(`${form}-product-name`, product?.name ?? 'Pilih produk...')
  writeText(`${form}-current-stock`, `Stok: ${product?.stock ?? 0} ${unitOf(product)}`)
  // Without a product the cost is shown as 0, next to the placeholder name and a stock of 0.
  const cost = maskedCost(plainRupiah(product ? getEffectiveUnitCost(product) : 0), 'STOCK_WASTE')
  renderInto(`${form}-current-cost`, safeHtml`HPP: ${cost}`)
}
