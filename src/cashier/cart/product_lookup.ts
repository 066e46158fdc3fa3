import { type CartItemData, findProduct, type ProductRecord, successorOf, toPlainRecord } from '../../domain/index.js'

/** What can be put into the cart. A line that was in it before carries no stock figure. */
export type Sellable = ProductRecord | CartItemData

/** What an id or a barcode means; a line of the cart stands in for a product that has left the catalogue. */
export function findProductForCart(
  text: string,
  products: readonly ProductRecord[],
  rows: readonly CartItemData[],
): Sellable | undefined {
  const key = text.trim()
  if (!key) return undefined
  return findProduct(products, key, key) ?? rows.find((row) => [row.productId, row.id, row.barcode].includes(key))
}

/** Whose stock a line takes. While it lies in the cart, its product can get another id, or an import replace it. */
export function productOfRow(
  { productId, barcode }: CartItemData,
  products: readonly ProductRecord[],
): ProductRecord | undefined {
  const product = findProduct(products, productId, barcode)
  return product && successorOf(product, products)
}

/** Why so many more pieces can't go into the cart, if they can't. */
export function refusalToAdd(product: Sellable, qty: number, rows: readonly CartItemData[]): string | undefined {
  const stock = Number(toPlainRecord(product).stock)
  const name = product.name || 'Produk'
  if (stock <= 0) return `⚠️ Stok "${name}" kosong (Sisa: 0)!`
  const inCart = rows.find(({ productId }) => productId === productIdOf(product))?.qty ?? 0
  if (inCart + qty > stock) return `⚠️ Stok "${name}" tidak mencukupi (Sisa: ${stock}, di keranjang: ${inCart})!`
  return undefined
}

/** Why a line can't have this quantity, if it can't. */
export function refusalToChange(
  row: CartItemData,
  qty: number,
  products: readonly ProductRecord[],
): string | undefined {
  const stock = productOfRow(row, products)?.stock
  if (typeof stock !== 'number' || qty <= 0 || qty <= stock) return undefined
  return `⚠️ Stok "${row.name}" maksimal ${stock} pcs!`
}

export function productIdOf(product: Sellable): string {
  return String(product.id || toPlainRecord(product).productId)
}
