/*
 * Turns one page of products into the cards of the editor's list, or into a notice with an add
 * button when nothing was found. Prices and minimums come from the shared rules, so a card shows
 * the fallback figures and not the bare fields. The buttons carry only an action name and the
 * product's id, and the handling happens elsewhere.
 */
import { formatRupiah, type ProductRecord, type SafeHtml, safeHtml } from '../../domain/index.js'
import { button, iconButton } from '../../markup/controls.js'
import { maskedCost } from '../../markup/masked_money.js'
import { type Page, pagingFooter } from '../../markup/paging.js'
import { productImage } from '../../markup/product_image.js'
import { badge, emptyState } from '../../markup/records.js'
import { minimumOfB, shownPrices } from './editor_rules.js'

export function productCards(page: Page<ProductRecord>): SafeHtml {
  if (page.total === 0) {
    return emptyState(
      'Belum ada produk ditemukan',
      'Gunakan tab Tambah produk untuk memasukkan produk dan harga bertingkat baru.',
      { action: button('+ Tambah Produk Baru', { tone: 'primary', click: 'new-vel-product-form' }) },
    )
  }
  // Both footer buttons send the same action and differ in the increment: out of 95 products, the
  // one for all sends 95, which covers the rest however many are shown already.
  return safeHtml`${page.rows.map(productCard)}${pagingFooter(page, {
    id: 'vel-products-load-more',
    moreText: `Muat ${page.step} Produk Lagi`,
    allText: `Tampilkan Semua (${page.total})`,
    control: (more) => ({ click: 'load-more-vel-products', data: { increment: more === 'all' ? page.total : more } }),
  })}`
}

function productCard(product: ProductRecord): SafeHtml {
  const { name, barcode, stock, unit, category, autoSwitchTier } = product
  const data = { 'product-id': product.id }
  const prices = shownPrices(product)
  // A stock of zero or less takes the 'bad' tone.
  const stockText = safeHtml`<span data-tone="${stock > 0 ? 'plain' : 'bad'}">stok ${stock} ${unit || 'Bks'}</span>`
  // An empty barcode prints as a dash, while an empty category drops out together with its
  // separator. The cost is passed through maskedCost, since this list can be open to people who
  // may not see it.
  return safeHtml`<article class="item master-card">
    <span class="item-picture">${productImage(product)}</span>
    <div class="item-text">
      <strong>${name}</strong><small>${barcode || '-'} · ${stockText}${category && ` · ${category}`}</small>
    </div>
    <div class="item-actions">
      ${iconButton('tag', 'Cetak label produk', { title: 'Cetak Label Harga & Barcode', click: 'open-single-print-modal', data })}
      ${iconButton('edit', 'Ubah produk', { title: 'Edit Master & Harga', click: 'edit-vel-product', data })}
      ${iconButton('delete', 'Hapus produk', { title: 'Hapus Produk', click: 'delete-vel-product', data })}
    </div>
    <dl>
      ${tierBox('A satuan', prices.a, 0)}
      ${tierBox('B grosir', prices.b, minimumOfB(product))}
      ${tierBox('C pabrik', prices.c, product.minQtyC)}
    </dl>
    <footer>
      <small>HPP ${maskedCost(formatRupiah(product.costPrice), 'MANAGE_PRODUCTS')}</small>
      ${autoSwitchTier ? badge('Auto tier: ON', { tone: 'ok' }) : badge('Auto tier: OFF')}
    </footer>
  </article>`
}

function tierBox(caption: string, price: number, minimum: number): SafeHtml {
  // A minimum of 12 gives "B grosir (≥12)"; at 0 the caption stands alone, as it does for tier A.
  return safeHtml`<div><dt>${caption}${minimum > 0 ? ` (≥${minimum})` : ''}</dt><dd>${formatRupiah(price)}</dd></div>`
}
