/*
 * Builds the markup of the quick buttons and of the favourites picker purely from its arguments.
 * The data attributes written here are the link back: listeners on the surrounding elements find
 * the tapped product, the ticked box or the wanted number of rows by them, so their names must
 * change on both sides together.
 */
import { joinSafeHtml, type ProductRecord, type SafeHtml, safeHtml } from '../../domain/index.js'
import { attributes } from '../../markup/attributes.js'
import { type Page, pagingFooter } from '../../markup/paging.js'
import { sellingPrice } from '../../markup/product_marks.js'
import { emptyState } from '../../markup/records.js'

export function quickButtons(products: readonly ProductRecord[]): SafeHtml {
  if (products.length === 0) return safeHtml`<p>Belum ada produk di katalog.</p>`
  return joinSafeHtml(products.map(quickButton))
}

export function favouritePicker(page: Page<ProductRecord>, ids: readonly string[], query: string): SafeHtml {
  if (page.total === 0) {
    const hint = query ? `Tidak ada produk yang cocok dengan "${query}".` : 'Belum ada produk aktif di katalog toko.'
    return emptyState('Produk tidak ditemukan', hint, { icon: 'search' })
  }
  const more = pagingFooter(page, {
    id: 'pos-quick-fav-load-more',
    // The click listener of the dialog reads this value back to learn how many more rows to show.
    // The label names what is really left: with 80 of 95 shown and a step of 40, it offers min(40,
    // 15) = 15.
    control: (rows) => ({ data: { 'quick-fav-load-more': rows } }),
    moreText: `Muat ${Math.min(page.step, page.rest)} Produk Lagi`,
    allText: `Semua (${page.total})`,
  })
  return safeHtml`${page.rows.map((product) => pickerRow(product, ids.includes(product.id)))}${more}`
}

/**
 * Only the id travels with the button; the product itself is looked up again when it is tapped.
 */
function quickButton(product: ProductRecord): SafeHtml {
  return safeHtml`<button type="button" data-quick-product-id="${product.id}" title="${product.name}">
    <span>${product.name}</span><span>${sellingPrice(product)}</span>
  </button>`
}

function pickerRow(product: ProductRecord, checked: boolean): SafeHtml {
  const { id, name, stock, unit } = product
  // `checked` is written as an attribute, which makes it the box's `defaultChecked`.
  // `toggleFavourite` relies on that to put a box back to its drawn state.
  return safeHtml`<label class="choice" data-tone="brand">
    <input type="checkbox"${attributes({ 'data-fav-toggle-id': id, checked })} />
    <span class="choice-text"><span>${name}</span><small>${sellingPrice(product)} · Stok ${stock} ${unit}</small></span>
  </label>`
}
