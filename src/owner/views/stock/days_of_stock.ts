/*
 * Shows how many days each product's stock will last at the pace it sold in the chosen period, and
 * suggests what to do about it. Each draw works the figures out anew, narrows them by search and
 * then by status, sorts them and cuts a page. The search, status and order are read from the
 * page's controls, so a change there needs only another draw.
 */
import { compareNames, type SafeHtml, safeHtml } from '../../../domain/index.js'
import { type MoreRows, Paging } from '../../../markup/paging.js'
import { badge } from '../../../markup/records.js'
import { readText, writeText } from '../../../shell/page_elements.js'
import { periodName } from '../../data/filters.js'
import { formatQuantity } from '../../data/formats.js'
import { calculateProductDSI, type ProductDsiRow } from '../../figures/stock_cover.js'
import { cardRow, cardRows, facts, moreRow, toned } from '../../ui/card_table.js'
import { renderRows } from '../../ui/render_rows.js'
import { matching, readSearch } from '../../ui/search.js'
import { codeAndCategory, orderLink, stockText } from './restock.js'

const NO_MATCH = 'Tidak ada data produk yang sesuai dengan filter.'

/** Two endless covers are alike, which subtracting them would not say. */
const byCover = (a: ProductDsiRow, b: ProductDsiRow) => (a.dsiDays === b.dsiDays ? 0 : a.dsiDays - b.dsiDays)

/**
 * The keys are the values of the sort control, by which renderDSITable picks its comparison.
 */
const ORDERS: Readonly<Record<string, (a: ProductDsiRow, b: ProductDsiRow) => number>> = {
  // Products that last equally long, such as several at zero days, are put in order of the smaller
  // stock.
  dsi_asc: (a, b) => byCover(a, b) || a.stock - b.stock,
  // The arguments are swapped to turn the order round, which puts endless covers first.
  dsi_desc: (a, b) => byCover(b, a),
  sales_desc: (a, b) => b.totalSold - a.totalSold,
  stock_asc: (a, b) => a.stock - b.stock,
  stock_desc: (a, b) => b.stock - a.stock,
  name_asc: (a, b) => compareNames(a.name, b.name),
}

const paging = new Paging()

export function renderDSITable(): void {
  const search = readSearch('dsi-search-input')
  const status = readText('dsi-status-filter')
  const order = readText('dsi-sort-select')
  // Order counts as a change too: sorted anew, the list starts again from its first page.
  paging.resetWhenChanged(search, status, order)

  const found = matching(calculateProductDSI(), search, ({ name, barcode, category }) => [name, barcode, category])
  const rows = found.filter(({ statusKey }) => status === 'all' || statusKey === status)
  // Sorting works in place, but on the array that filter has just made. It has to come before the
  // paging, or only the rows on show would be in order.
  const page = paging.pageOf(rows.sort(ORDERS[order]))
  writeText('dsi-period', periodName())
  writeText('dsi-badge-count', `${page.total} Produk Dianalisis`)
  renderRows('dsi-tbody', safeHtml`${cardRows(page.rows, coverRow, NO_MATCH)}${moreRow(page, 'load-more-dsi')}`)
}

export function loadMoreDSITable(more?: MoreRows): void {
  paging.showMore(more)
  renderDSITable()
}

function coverRow(row: ProductDsiRow): SafeHtml {
  // A stock of up to 3 is shown as bad and up to 7 as a warning, so 8 is plain. This goes by
  // pieces and is apart from the status, which colours the days.
  const { stock, dailyRate, badgeClass } = row
  return cardRow({
    title: row.name,
    lines: [codeAndCategory(row)],
    figure: badge(row.statusLabel, { tone: badgeClass }),
    details: [
      facts(
        safeHtml`Stok: ${toned(stockText(row), stock <= 3 ? 'bad' : stock <= 7 ? 'warn' : 'plain')}`,
        `Laju/hr: ${dailyRate > 0 ? dailyRate.toFixed(1) : '-'}`,
      ),
      facts(safeHtml`DSI: ${toned(daysText(row), badgeClass)}`, `Terjual: ${formatQuantity(row.totalSold, row.unit)}`),
    ],
    action: advice(row),
  })
}

function daysText({ statusKey, stock, dsiDays }: ProductDsiRow): string {
  // Asked first, because an unsold product has no pace to reckon by and toFixed would print an
  // endless cover as "Infinity".
  if (statusKey === 'unsold') return '∞ (Belum Laku)'
  return stock > 0 ? `${dsiDays.toFixed(1)} Hari` : '0 Hari'
}

function advice(row: ProductDsiRow): SafeHtml {
  // Comes before the test on days, which would otherwise call a long cover merely sufficient.
  if (row.statusKey === 'overstock') return badge('Beri Diskon', { tone: 'info' })
  // Exactly 7 days still gets the order link; an endless cover passes as enough. Below this line
  // the days are a finite number that fits into the message.
  if (row.dsiDays > 7) return safeHtml`<small>Stok Cukup</small>`
  return orderLink(
    row,
    'Halo Supplier, saya ingin pesan restok mendesak untuk produk:',
    `- Laju Penjualan: ${row.dailyRate.toFixed(1)} ${row.unit || 'pcs'}/hari`,
    `- Estimasi Stok Habis: ${row.dsiDays.toFixed(1)} hari`,
    'Mohon konfirmasi kesiapan barang. Terima kasih!',
  )
}
