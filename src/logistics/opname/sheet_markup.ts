/*
 * Draws the rows of the counting table from one page of products and their figures. The cells are
 * made apart from their `tr`, because sheet_dialog.ts redraws a single row by replacing its
 * contents alone. Difference, value and status come from `calculateItemDifference`, and the status
 * picks the wording and the colours.
 */
import { formatRupiah, type ProductRecord, type SafeHtml, safeHtml } from '../../domain/index.js'
import { controlAttributes } from '../../markup/attributes.js'
import { button } from '../../markup/controls.js'
import { maskedCost } from '../../markup/masked_money.js'
import { type Page, pagingRow } from '../../markup/paging.js'
import { badge, type Tone } from '../../markup/records.js'
import { signed } from '../common/stock_text.js'
import { calculateItemDifference, type ItemDifference } from './count_rules.js'

/**
 * Has to match the number of cells that `sheetCells` returns.
 */
const COLUMNS = 7

/**
 * Keyed by status, so a new status won't compile until it has a look. An even count has a coloured
 * badge but a plain value.
 */
const LOOKS: Readonly<Record<ItemDifference['status'], { word: string; tone: Tone; valueTone: Tone }>> = {
  SURPLUS: { word: 'Plus', tone: 'info', valueTone: 'info' },
  DEFICIT: { word: 'Minus/Hilang', tone: 'bad', valueTone: 'bad' },
  KLOP: { word: 'Pas', tone: 'ok', valueTone: 'plain' },
}

export interface SheetRow {
  product: ProductRecord
  /** Nothing where it was emptied. */
  figure: number | undefined
}

export function sheetRows(page: Page<SheetRow>): SafeHtml {
  const { rows, total, rest, step } = page
  const more = pagingRow(page, COLUMNS, {
    id: 'so-load-more-row',
    // Showing all is asked for as a limit equal to the total.
    control: (asked) => ({ click: 'load-more-stock-opname', data: { limit: asked === 'all' ? total : asked } }),
    summary: `Menampilkan ${rows.length} dari ${total} produk (${rest} produk lainnya)`,
    moreText: `⬇️ Muat ${step} Lagi`,
    allText: `Tampilkan Semua (${total})`,
  })
  // `redrawCount` finds the row by this id.
  const drawn = rows.map((row, index) => safeHtml`<tr data-counted="${row.product.id}">${sheetCells(row, index)}</tr>`)
  return safeHtml`${drawn}${more}`
}

/**
 * An emptied figure is reckoned as the stock, so its value is 0 while the badge says it is
 * uncounted. With a stock of 12 at 2000, a figure of 9 gives -3 and -6000.
 */
export function sheetCells({ product, figure }: SheetRow, index: number): SafeHtml {
  const { id, barcode, name, stock, costPrice } = product
  const { difference, nominalDifference, status } = calculateItemDifference(stock, figure ?? stock, costPrice)
  const { word, tone, valueTone } = LOOKS[status]
  const data = { 'product-id': id }
  const state =
    figure === undefined
      ? badge('Belum dihitung', { tone: 'warn' })
      : badge(`${signed(difference)} (${word})`, { tone })
  // Carries the finished next figure, not a step: 2.5 leads to 3, an emptied field to 1. It is
  // right only for the figure drawn with it, so both are redrawn together.
  const step = button('+1', {
    title: 'Tambah 1 Hitungan Fisik Rak',
    click: 'so-count-step',
    data: { ...data, count: Math.floor((figure ?? 0) + 1) },
  })
  const field = controlAttributes({ label: `Hitungan fisik ${name}`, change: 'so-count-change', data })
  return safeHtml`<td>${index + 1}</td>
    <td>${barcode}</td>
    <td><div class="counted-name"><span>${name}</span>${step}</div></td>
    <td data-figure>${stock}</td>
    <td><input type="number" min="0" inputmode="numeric" value="${figure ?? ''}"${field} /></td>
    <td>${state}</td>
    <td data-figure><span data-tone="${valueTone}">${maskedCost(formatRupiah(nominalDifference), 'STOCK_OPNAME')}</span></td>`
}
