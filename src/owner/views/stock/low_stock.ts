/*
 * Lists the products that are running out, the lowest stock first, each with a link to order more
 * from the supplier. Which products count as low is decided by isLowOnStock; here they are only
 * sorted, paged and drawn.
 */
import { type ProductRecord, type SafeHtml, safeHtml } from '../../../domain/index.js'
import { type MoreRows, Paging } from '../../../markup/paging.js'
import { badge } from '../../../markup/records.js'
import { writeText } from '../../../shell/page_elements.js'
import { formatRupiah } from '../../data/formats.js'
import { isLowOnStock, listedProducts } from '../../figures/stock_cover.js'
import { cardRow, cardRows, moreRow } from '../../ui/card_table.js'
import { renderRows } from '../../ui/render_rows.js'
import { codeAndCategory, orderLink, stockText } from './restock.js'

const ALL_IS_WELL = 'Seluruh stok aman! Tidak ada produk dengan sisa stok kritis.'

/** Never set back: a reload after each sale would fold the list under the owner's thumb. */
const paging = new Paging()

export function renderLowStockTable(): void {
  const products = listedProducts().filter(isLowOnStock)
  // The sort changes its array, which is the fresh one from filter and not the shared product
  // list. The total on the badge covers all low products, not just this page.
  const page = paging.pageOf(products.sort((a, b) => a.stock - b.stock))
  writeText('low-stock-badge-count', `${page.total} Produk Kritis`)
  renderRows(
    'low-stock-tbody',
    safeHtml`${cardRows(page.rows, lowStockRow, ALL_IS_WELL)}${moreRow(page, 'load-more-low-stock', { noun: 'produk kritis' })}`,
  )
}

export function loadMoreLowStockTable(more?: MoreRows): void {
  // The wider page shows only once the table is drawn again.
  paging.showMore(more)
  renderLowStockTable()
}

/**
 * Stock of zero or less is drawn as sold out. The copy with stock 0 keeps a negative count, such
 * as -2, from being printed.
 */
function lowStockRow(product: ProductRecord): SafeHtml {
  return cardRow({
    title: product.name,
    lines: [codeAndCategory(product)],
    figure:
      product.stock > 0
        ? badge(stockText(product), { tone: 'warn' })
        : badge(`Habis (${stockText({ ...product, stock: 0 })})`, { tone: 'bad' }),
    details: [`HPP ${formatRupiah(product.costPrice)} · Jual ${formatRupiah(product.price)}`],
    action: orderLink(
      product,
      'Halo Supplier, saya ingin memesan restok produk:',
      'Mohon konfirmasi ketersediaan pasokan. Terima kasih!',
    ),
  })
}
