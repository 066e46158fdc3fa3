import { formatRupiah, type ProductRecord, resolveProductPromo, type SafeHtml, safeHtml } from '../domain/index.js'
import type { Tone } from './records.js'

const LOW_STOCK = 5

/** What one piece costs in the cart today. A promotion's price follows the usual one, which is struck out. */
export function sellingPrice(product: ProductRecord): SafeHtml {
  const { active, discountedPriceA } = resolveProductPromo(product)
  const usual = formatRupiah(product.priceA)
  if (!active) return safeHtml`${usual}`
  return safeHtml`<s class="former-price unbroken">${usual}</s> <span class="unbroken">${formatRupiah(discountedPriceA)}</span>`
}

export function stockMark(stock: number, unit = ''): SafeHtml {
  return safeHtml`<span data-tone="${stockTone(stock)}">${stock <= 0 ? 'Habis' : `Stok ${stock} ${unit}`.trim()}</span>`
}

export function stockTone(stock: number): Tone {
  if (stock <= 0) return 'bad'
  return stock < LOW_STOCK ? 'warn' : 'ok'
}
