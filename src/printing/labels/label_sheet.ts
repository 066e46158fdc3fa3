/*
 * Builds the markup of the printed labels, as a whole sheet or one at a time. `labelSheet` repeats
 * each product's label and joins them to suit the paper, while `labelMarkup` reads the record into
 * a few texts with defaults and passes them to the shelf tag or the sticker. The store name and
 * the options come in as arguments, and nothing is written to the page from here.
 */
import {
  formatRupiahSimple,
  generateCode128SafeHtml,
  joinSafeHtml,
  type SafeHtml,
  safeHtml,
} from '../../domain/index.js'
import { Fields } from '../fields.js'
import { labelCodeOf, labelDate } from '../layouts/product_label.js'

/* Labels for the system's print dialog. `styles/labels.css` lays them out on each paper. */

/** A shelf label has the price, a sticker for the pack has none. */
export type LabelMode = 'shelf' | 'sticker'

/**
 * One list for the type and for the check at run time: `LabelFormat` is derived from it and
 * `onLabelFormatChange` searches it. `as const` is needed for that, or the type would be plain
 * string.
 */
export const LABEL_FORMATS = ['thermal-58', 'thermal-80', 'sticker-50x30', 'a4-grid'] as const

export type LabelFormat = (typeof LABEL_FORMATS)[number]

export interface SheetOptions {
  mode: LabelMode
  format: LabelFormat
  copies: number
  storeName: string
}

const TEAR_LINE = safeHtml`<div class="label-tear-line">✂ POTONG DI SINI</div>`

/** All copies of one product stand together. */
export function labelSheet(products: readonly object[], { mode, format, copies, storeName }: SheetOptions): SafeHtml {
  // Products A and B at two copies give A, A, B, B. The markup is made once per product and the
  // same value fills all its places. `copies` has to be a whole number of 0 or more, because the
  // array constructor throws on anything else.
  const items = products.flatMap((product) =>
    Array<SafeHtml>(copies).fill(
      safeHtml`<div class="print-label-item">${labelMarkup(product, mode, storeName)}</div>`,
    ),
  )
  if (format === 'a4-grid') return safeHtml`<div class="labels-grid-container">${items}</div>`
  // Joining puts the tear line between labels and not after the last one; stickers follow each
  // other without it.
  return joinSafeHtml(items, format === 'sticker-50x30' ? '' : TEAR_LINE)
}

export function labelMarkup(record: object, mode: LabelMode, storeName: string): SafeHtml {
  const product = new Fields(record)
  const label = {
    store: storeName.toUpperCase(),
    day: labelDate().slice(0, 5),
    name: product.text('name') || 'Produk Snack',
    code: labelCodeOf(product),
  }
  return mode === 'shelf' ? shelfTag(label, product) : sticker(label)
}

type Label = Record<'store' | 'day' | 'name' | 'code', string>

function shelfTag({ store, day, name, code }: Label, product: Fields): SafeHtml {
  const price = formatRupiahSimple(product.amount('price'))
  const unit = product.text('unit') || 'Bks'
  const wholesale = wholesaleBanner(product, unit)
  // The bars give up height to the banner, 32 instead of 40, which is why the banner is worked out
  // first.
  const bars = generateCode128SafeHtml(code, { className: 'shelf-barcode-svg', height: wholesale ? 32 : 40 })
  return safeHtml`<div class="thermal-shelf-tag">
    <div class="shelf-tag-header"><span class="shelf-tag-store">${store}</span><span class="shelf-tag-date">${day}</span></div>
    <div class="shelf-tag-title" title="${name}">${name}</div>
    <div class="shelf-tag-body">
      <div class="shelf-barcode-container">
        <div class="shelf-barcode-svg-wrap">${bars}</div>
        <div class="shelf-barcode-text">${code}</div>
      </div>
      <div class="shelf-price-container">
        <div class="shelf-price-header"><span class="shelf-price-label">HARGA</span><span class="shelf-price-currency">Rp</span></div>
        <div class="shelf-tag-price-huge ${priceLengthClass(price)}">${price}</div>
        <div class="shelf-price-unit">/${unit}</div>
      </div>
    </div>
    ${wholesale}
  </div>`
}

/**
 * Gets the texts without the record, so there is no price here that could reach the sticker.
 */
function sticker({ store, day, name, code }: Label): SafeHtml {
  return safeHtml`<div class="thermal-snack-sticker">
    <div class="snack-sticker-header"><span class="snack-sticker-store">${store}</span></div>
    <div class="snack-sticker-name" title="${name}">${name}</div>
    <div class="snack-sticker-barcode-wrap">
      ${generateCode128SafeHtml(code, { className: 'snack-sticker-barcode-svg', height: 32 })}
      <div class="snack-sticker-barcode-text">${code}</div>
    </div>
    <div class="snack-sticker-footer">
      <span class="snack-sticker-date">Tgl: ${day}</span><span class="snack-sticker-badge">KUALITAS TERJAMIN</span>
    </div>
  </div>`
}

function wholesaleBanner(product: Fields, unit: string): SafeHtml | undefined {
  const [price, minimum] = [product.amount('wholesalePrice'), Math.trunc(product.amount('wholesaleMinQty'))]
  // The banner needs a minimum of at least 1 and a price above 0 but below the normal one. At a
  // normal price of 3,500, a wholesale price of 3,200 from 5 pieces shows, and one of 3,500
  // doesn't. A minimum of 0.5 is cut to 0 and shows nothing.
  if (minimum <= 0 || price <= 0 || price >= product.amount('price')) return undefined
  return safeHtml`<div class="shelf-wholesale-banner">
    <span class="wholesale-qty">Grosir ≥${minimum} ${unit}:</span><span class="wholesale-price">@Rp ${formatRupiahSimple(price)}</span>
  </div>`
}

function priceLengthClass({ length }: string): string {
  // The length includes the separators: '3.500' has 5 characters and is normal, '12.500' and
  // '125.000' have 6 and 7 and are mid, '1.250.000' has 9 and is long.
  if (length > 7) return 'price-len-long'
  return length > 5 ? 'price-len-mid' : 'price-len-norm'
}
