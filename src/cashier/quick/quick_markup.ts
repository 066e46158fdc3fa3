import { formatRupiah, joinSafeHtml, type ProductRecord, type SafeHtml, safeHtml } from '../../domain/index.js'
import { attributes } from '../../markup/attributes.js'
import { type Page, pagingFooter } from '../../markup/paging.js'
import { emptyState } from '../../markup/records.js'

export function quickButtons(products: readonly ProductRecord[]): SafeHtml {
  if (products.length === 0) return safeHtml`<p>Belum ada produk di katalog.</p>`
  return joinSafeHtml(
    products.map(
      ({ id, name, priceA }) => safeHtml`<button type="button" data-quick-product-id="${id}" title="${name}">
        <span>${name}</span><span>${formatRupiah(priceA)}</span>
      </button>`,
    ),
  )
}

export function favouritePicker(page: Page<ProductRecord>, ids: readonly string[], query: string): SafeHtml {
  if (page.total === 0) {
    const hint = query ? `Tidak ada produk yang cocok dengan "${query}".` : 'Belum ada produk aktif di katalog toko.'
    return emptyState('Produk tidak ditemukan', hint, { icon: 'search' })
  }
  const more = pagingFooter(page, {
    id: 'pos-quick-fav-load-more',
    control: (rows) => ({ data: { 'quick-fav-load-more': rows } }),
    moreText: `Muat ${Math.min(page.step, page.rest)} Produk Lagi`,
    allText: `Semua (${page.total})`,
  })
  return safeHtml`${page.rows.map((product) => pickerRow(product, ids.includes(product.id)))}${more}`
}

function pickerRow({ id, name, priceA, stock, unit }: ProductRecord, checked: boolean): SafeHtml {
  return safeHtml`<label class="choice" data-tone="brand">
    <input type="checkbox"${attributes({ 'data-fav-toggle-id': id, checked })} />
    <span class="choice-text"><span>${name}</span><small>${formatRupiah(priceA)} · Stok ${stock} ${unit}</small></span>
  </label>`
}
