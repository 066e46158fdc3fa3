/*
 * Builds the table rows of the inventory tab and the result list of the product finder as markup,
 * without touching the page itself. Both lists take a page of products and share the product label
 * and the stock figure, so these look alike in both. Buttons and boxes carry an action name and an
 * id in their data; no handler is attached here.
 */
import { formatRupiah, marginPercent, type ProductRecord, type SafeHtml, safeHtml } from '../../domain/index.js'
import { controlAttributes } from '../../markup/attributes.js'
import { button } from '../../markup/controls.js'
import { MASK } from '../../markup/masked_money.js'
import { type Page, pagingRow } from '../../markup/paging.js'
import { productImage } from '../../markup/product_image.js'
import { sellingPrice } from '../../markup/product_marks.js'
import { emptyState } from '../../markup/records.js'
import type { ClickAction } from '../../shell/events/click_rows.js'
import { hasRight } from '../../shell/rights.js'

const ROW_ACTIONS: readonly (readonly [text: string, title: string, click: ClickAction])[] = [
  ['+ Kasir', 'Tambah ke Keranjang Kasir', 'add-to-cart'],
  ['Label', 'Cetak Label Rak & Stiker Barcode Produk Ini', 'open-single-print-modal'],
  ['Repack', 'Repacking dari Produk Ini (Bal/Dus -> Pcs)', 'open-repack-modal'],
  ['Edit', 'Edit Produk', 'open-product-modal'],
  ['Hapus', 'Hapus Produk', 'delete-product'],
]

/** The boxes are drawn empty; the selection ticks them. */
export function inventoryRows(page: Page<ProductRecord>): SafeHtml {
  const { rows, total, rest, step } = page
  // Numbers count from 1 within the rows given. The button for everything sends the total as its
  // limit, the other one the number that pagingRow passes in.
  return safeHtml`${rows.map((product, index) => inventoryRow(product, index + 1))}${pagingRow(page, 7, {
    id: 'inventory-load-more-row',
    summary: `Menampilkan ${rows.length} dari ${total} produk (${rest} produk lainnya)`,
    moreText: `⬇️ Muat ${step} Lagi`,
    allText: `Tampilkan Semua (${total})`,
    control: (more) => ({ click: 'load-more-inventory', data: { limit: more === 'all' ? total : more } }),
  })}`
}

export function quickFindRows({ rows, total, rest }: Page<ProductRecord>): SafeHtml {
  if (total === 0) return emptyState('Produk tidak ditemukan', 'Coba nama atau barcode lain.', { icon: 'search' })
  // With 100 matches and a page of 40, the note names the 60 that are left out; with nothing left
  // over it isn't drawn.
  const more = safeHtml`<p class="load-more field-note">${rest} produk lainnya. Ketik untuk mempersempit pencarian.</p>`
  return safeHtml`${rows.map(quickFindRow)}${rest > 0 ? more : ''}`
}

function inventoryRow(product: ProductRecord, number: number): SafeHtml {
  const showsCosts = hasRight('VIEW_FINANCIALS')
  const { id, name, price, costPrice } = product
  const box = { class: 'inventory-item-checkbox', label: `Pilih ${name}`, data: { id } }
  const margin = marginPercent(costPrice, price)
  // Without the right to see finances, the margin below is left out too, since price and margin
  // together give the cost away: 10,000 at +20% means a cost of about 8,000.
  const cost = showsCosts
    ? safeHtml`<td data-figure title="Harga Beli (HPP)">${formatRupiah(costPrice)}</td>`
    : safeHtml`<td data-figure title="Harga beli (HPP) disensor untuk kasir">${MASK}</td>`
  // A negative number brings its own minus sign, so only the others get a plus: -5 gives "-5%" in
  // the bad tone, and 0 gives "+0%" in the good one.
  const marginLine = safeHtml`<small data-tone="${margin < 0 ? 'bad' : 'ok'}">${margin < 0 ? '' : '+'}${margin}%</small>`
  return safeHtml`<tr>
    <td><input type="checkbox"${controlAttributes({ ...box, change: 'toggle-product-selection' })} /></td>
    <td>${number}</td>
    <td><div class="product-cell">${productLabel(product)}</div></td>
    ${cost}
    <td data-figure><strong>${formatRupiah(price)}</strong>${showsCosts ? marginLine : ''}</td>
    <td data-figure>${stockOf(product)}</td>
    <td><div class="item-actions">${ROW_ACTIONS.map(([text, title, click]) =>
      button(text, { title, click, tone: click === 'add-to-cart' ? 'plain' : 'quiet', data: { 'product-id': id } }),
    )}</div></td>
  </tr>`
}

function quickFindRow(product: ProductRecord): SafeHtml {
  const hooks = controlAttributes({ class: 'item', click: 'add-to-cart', data: { 'product-id': product.id } })
  return safeHtml`<button type="button"${hooks}>
    ${productLabel(product)}
    <span class="item-figure"><output>${sellingPrice(product)}</output><small>${stockOf(product)}</small></span>
  </button>`
}

function productLabel(product: ProductRecord): SafeHtml {
  const { name, barcode, category } = product
  return safeHtml`<span class="item-picture">${productImage(product)}</span>
    <span class="item-text"><strong>${name || '-'}</strong><small>${barcode || '-'} • ${category || 'Umum'}</small></span>`
}

function stockOf({ stock, minStock, unit }: ProductRecord): SafeHtml {
  // The test for zero has to come first, as 0 also lies below a minimum of 5. With that minimum, 0
  // or less is bad, 1 to 5 is a warning, and 6 is plain.
  const level = stock <= 0 ? 'bad' : stock <= minStock ? 'warn' : 'plain'
  return safeHtml`<span class="stock-level" data-tone="${level}">${stock} ${unit || 'Pcs'}</span>`
}
