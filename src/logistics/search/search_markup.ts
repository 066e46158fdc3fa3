/*
 * Builds the inside of the search list, either the rows with their footer or the note that nothing
 * was found. Rows and footer buttons carry the context in their data, so that a click can be led
 * back to the search it came from.
 */
import { type ProductRecord, type SafeHtml, safeHtml, toFiniteNumber } from '../../domain/index.js'
import { type Page, pagingFooter } from '../../markup/paging.js'
import { stockMark } from '../../markup/product_marks.js'
import { item } from '../../markup/records.js'
import { plainRupiah } from '../common/stock_text.js'

/** An article that is there, but in single packs, would seem to be lost. */
const LIMITS: Readonly<Record<string, string>> = { 'repack-origin': 'Produk asal harus bersatuan Bal, Dus, atau Kg.' }

export function nothingFound(context: string): SafeHtml {
  // Contexts without a limit of their own get an empty small print.
  return safeHtml`<p class="empty">Produk tidak ditemukan di database <small>${LIMITS[context] ?? ''}</small></p>`
}

export function dropdownRows(page: Page<ProductRecord>, context: string): SafeHtml {
  const footer = pagingFooter(page, {
    // The increment given here is the one that the load-more action gets back, a number or 'all'.
    control: (increment) => ({ click: 'load-more-logistics-products', data: { context, increment } }),
    summary: `Menampilkan ${page.rows.length} dari ${page.total} produk`,
    moreText: `Muat ${page.step} Produk Lagi`,
    allText: `Tampilkan Semua (${page.total})`,
  })
  return safeHtml`${page.rows.map((product) => row(product, context))}${footer}`
}

function row(product: ProductRecord, context: string): SafeHtml {
  return item({
    click: 'select-logistics-product',
    role: 'option',
    data: { 'product-id': product.id, context },
    title: product.name,
    lines: [
      safeHtml`${product.barcode || product.sku || '-'} · ${stockMark(toFiniteNumber(product.stock), product.unit || 'Bks')}`,
    ],
    figure: plainRupiah(product.price),
    figureNote: product.priceB ? `B: ${plainRupiah(product.priceB)}` : '',
  })
}
