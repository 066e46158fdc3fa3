/*
 * Builds the product options and the promotion list of the item promotion form as safe HTML, from
 * records the caller has already filtered.
 */
import {
  formatRupiah,
  joinSafeHtml,
  type ProductRecord,
  resolveProductPromo,
  type SafeHtml,
  safeHtml,
} from '../../domain/index.js'
import { button, selectChoice } from '../../markup/controls.js'
import { badge, item } from '../../markup/records.js'

const MOST_CHOICES = 80

export function productChoices(matches: readonly ProductRecord[], chosenId: string): SafeHtml {
  // Of 200 matches 80 become options, and a chosen product behind them is not among these. A
  // priceA of 0 or none gives way to price.
  const choices = matches.slice(0, MOST_CHOICES).map(({ id, name, priceA, price }) => ({
    value: id,
    text: `${name} — ${formatRupiah(priceA || price)}`,
    selected: id === chosenId,
  }))
  // Counts all matches, also those cut off above. Its empty value is what saving takes for no
  // pick.
  const heading = { value: '', text: `-- Pilih Produk (${matches.length} ditemukan) --` }
  return joinSafeHtml([heading, ...choices].map(selectChoice))
}

export function promoList(promoted: readonly ProductRecord[]): SafeHtml {
  if (promoted.length > 0) return joinSafeHtml(promoted.map(promoItem))
  return safeHtml`<small class="field-note">Belum ada produk yang diberi promo khusus.</small>`
}

function promoItem(product: ProductRecord): SafeHtml {
  const { badgeText, originalPriceA, discountedPriceA, endDate } = resolveProductPromo(product)
  const prices = safeHtml`<s>${formatRupiah(originalPriceA)}</s> <b>${formatRupiah(discountedPriceA)}</b>`
  return item({
    title: safeHtml`${product.name} ${badge(badgeText, { tone: 'ok' })}`,
    lines: [safeHtml`${prices}${endDate ? ` · s/d ${endDate}` : ''}`],
    actions: button('Matikan', { click: 'remove-vel-item-promo', data: { 'product-id': product.id } }),
  })
}
