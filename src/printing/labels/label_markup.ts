/*
 * Builds the markup for the label dialog: the preview cards and the rows of the product picker.
 * Both take what they show as arguments and leave the page alone, so the callers decide when to
 * draw and where. When there is nothing to show, each returns a message instead.
 */
import {
  formatRupiah,
  generateCode128SafeHtml,
  type ProductRecord,
  type SafeHtml,
  safeHtml,
} from '../../domain/index.js'
import { attributes, controlAttributes } from '../../markup/attributes.js'
import { type Page, pagingFooter } from '../../markup/paging.js'
import { stockMark } from '../../markup/product_marks.js'
import { emptyState } from '../../markup/records.js'
import { Fields } from '../fields.js'
import { labelCodeOf } from '../layouts/product_label.js'
import type { LabelFormat, LabelMode } from './label_sheet.js'

const PREVIEWED = 4

export function previewMarkup(products: readonly ProductRecord[], mode: LabelMode, format: LabelFormat): SafeHtml {
  if (products.length === 0) {
    return emptyState('Belum ada produk dipilih.', 'Buka daftar produk lalu centang produk yang akan dicetak.', {
      icon: 'barcode',
    })
  }
  // Six products leave 2 for the line under the cards. With four or fewer this is 0 or less and
  // the line is dropped. It counts products, not copies.
  const rest = products.length - PREVIEWED
  return safeHtml`<div class="label-preview" data-format="${format}">
    ${products.slice(0, PREVIEWED).map((product) => previewCard(product, mode))}
    ${rest > 0 ? safeHtml`<p>+ ${rest} produk lainnya ikut tercetak</p>` : ''}
  </div>`
}

export function pickerMarkup(page: Page<ProductRecord>, selected: ReadonlySet<string>, query: string): SafeHtml {
  if (page.total === 0) return emptyState(`Tidak ada produk yang cocok dengan "${query}".`, '', { icon: 'search' })
  const footer = pagingFooter(page, {
    // The number of further rows travels in the button's `data-load-more`, for example 'all' for
    // the whole rest.
    control: (more) => ({ click: 'load-more-label-picker', data: { 'load-more': more } }),
  })
  return safeHtml`${page.rows.map((product) => pickerRow(product, selected.has(product.id)))}${footer}`
}

function previewCard(product: ProductRecord, mode: LabelMode): SafeHtml {
  // The printed sheet takes its code from the same function, so the preview shows the code that
  // will be printed.
  const code = labelCodeOf(new Fields(product))
  return safeHtml`<figure>
    <strong>${product.name}</strong>
    ${mode === 'shelf' ? safeHtml`<output>${formatRupiah(product.price)}</output>` : ''}
    ${generateCode128SafeHtml(code, { height: 30 })}
    <small>${code}</small>
  </figure>`
}

function pickerRow({ id, name, barcode, stock }: ProductRecord, checked: boolean): SafeHtml {
  // The row keeps no state of its own: `checked` comes from the selection at each drawing, and a
  // change is reported with the product's id.
  const hooks = controlAttributes({ change: 'toggle-product-selection', data: { 'product-id': id } })
  return safeHtml`<label class="choice" data-tone="brand">
    <input type="checkbox"${attributes({ checked })}${hooks} />
    <span class="item-text"><strong>${name}</strong><small>PLU ${barcode || '-'} · ${stockMark(stock)}</small></span>
  </label>`
}
