/*
 * Turns a product list and a summary of the cart into the markup of the catalog below the search
 * box. The caller hands over everything in one object, and nothing is kept between calls:
 * productList puts the header, the filters, the entries and the cart line together from it. The
 * page decides how many entries appear and whether a footer offers more, while the view mode picks
 * between the two ways of drawing an entry.
 */
import { formatRupiah, type ProductRecord, type SafeHtml, safeHtml } from '../../domain/index.js'
import { button, group, selectField } from '../../markup/controls.js'
import { type Page, pagingFooter } from '../../markup/paging.js'
import { productImage } from '../../markup/product_image.js'
import { sellingPrice, stockMark, stockTone } from '../../markup/product_marks.js'
import { badge, emptyState, item } from '../../markup/records.js'
import { ALL_CATEGORIES, SORT_TEXTS, type SortKey } from './product_order.js'

export type ViewMode = 'list' | 'grid'

export interface CartSummary {
  itemCount: number
  pcs: number
  total: number
}

export interface ProductList {
  label: string
  page: Page<ProductRecord>
  viewMode: ViewMode
  categories: readonly string[]
  category: string
  sortKey: SortKey
  /** Tells a search without matches from a shop without products. */
  hasProducts: boolean
  cart: CartSummary
}

export function productList(list: ProductList): SafeHtml {
  const { viewMode, cart } = list
  return safeHtml`${header(list)}${filters(list)}
    <div id="pos-live-scroll-container" data-view="${viewMode}">${entries(list)}</div>
    <button type="button" id="btn-pos-catalog-cart-summary">
      <span id="pos-catalog-cart-count">${cartCountText(cart)}</span>
      <output id="pos-catalog-cart-total">${formatRupiah(cart.total)}</output>
    </button>`
}

/**
 * Exported apart from productList, so the count can be worded the same way without building the
 * list anew. Two items of three pieces each read "Keranjang: 2 item, 6 pcs".
 */
export function cartCountText({ itemCount, pcs }: CartSummary): string {
  return `Keranjang: ${itemCount} item, ${pcs} pcs`
}

/** The whole entry takes the tap; its button is there for the eye and the keyboard. */
export function listItem(product: ProductRecord): SafeHtml {
  const { id, name, stock, unit } = product
  // Stock can fall below zero, so anything up to zero counts as sold out. The entry is only marked
  // as such; it is not disabled here.
  const isSoldOut = stock <= 0
  return item({
    data: { 'product-id': id, 'sold-out': isSoldOut },
    picture: productImage(product),
    title: name,
    lines: [safeHtml`PLU ${product.barcode || id} · ${stockMark(stock, unit)}`],
    figure: sellingPrice(product),
    actions: button(isSoldOut ? 'Habis' : '+ Tambah', { label: `Tambah ${name} ke keranjang` }),
  })
}

/**
 * The card is itself a button, so it holds no second one as listItem does. It carries the same two
 * data attributes, product id and sold-out, so a tap can be read alike in both views.
 */
export function gridCard(product: ProductRecord): SafeHtml {
  const { id, name, stock, unit } = product
  return safeHtml`<button type="button" class="product-card" data-product-id="${id}" data-sold-out="${stock <= 0}">
    <span class="product-card-picture">${productImage(product)}</span>
    <strong>${name}</strong>
    <small>PLU ${product.barcode || id}</small>
    <span class="product-card-figures">
      <b>${sellingPrice(product)}</b>${badge(stock <= 0 ? 'Habis' : `${stock} ${unit}`, { tone: stockTone(stock) })}
    </span>
  </button>`
}

function header({ label, page, viewMode }: ProductList): SafeHtml {
  // With 40 rows shown of 100 this reads "40 dari 100"; once nothing is left to load, the total
  // alone is enough.
  const count = page.rest > 0 ? `${page.rows.length} dari ${page.total}` : page.total
  const view = (mode: ViewMode, text: string) =>
    button(text, { pressed: mode === viewMode, title: `Tampilan ${text}`, data: { 'view-mode': mode } })
  return safeHtml`<header>
    <div><h2>${label}</h2><p role="status">${count} Produk</p></div>
    ${view('list', 'List')}${view('grid', 'Grid')}
    ${button('Selesai', { id: 'btn-close-pos-dropdown', tone: 'quiet' })}
  </header>`
}

function filters({ categories, category, sortKey }: ProductList): SafeHtml {
  // Takes the chosen value first and gives back a maker of options, so that each select compares
  // against its own choice.
  const choice = (chosen: string) => (value: string, text: string) => ({ value, text, selected: value === chosen })
  const [categoryChoice, sortChoice] = [choice(category), choice(sortKey)]
  return safeHtml`<div class="product-filters">
    ${selectField({
      id: 'pos-catalog-category',
      label: 'Kategori',
      attributes: { 'aria-label': 'Filter kategori produk' },
      choices: [
        categoryChoice(ALL_CATEGORIES, 'Semua Kategori'),
        ...categories.map((name) => categoryChoice(name, name)),
      ],
    })}
    ${selectField({
      id: 'pos-catalog-sort',
      label: 'Urutkan',
      attributes: { 'aria-label': 'Urutkan produk' },
      choices: Object.entries(SORT_TEXTS).map(([key, text]) => sortChoice(key, text)),
    })}
  </div>`
}

/**
 * An empty page has two causes, and only a shop without any products is offered the buttons that
 * fetch a catalog.
 */
function entries({ page, viewMode, hasProducts }: ProductList): SafeHtml {
  if (page.total === 0) {
    return hasProducts ? emptyState('Tidak ada produk yang cocok dengan pencarian', '', { icon: 'search' }) : emptyShop
  }
  const more = pagingFooter(page, {
    id: 'pos-catalog-load-more',
    // The number of rows that the footer hands over goes into the button's data, where whoever
    // handles the click can read it.
    control: (rows) => ({ data: { 'load-more': rows } }),
    summary: `Menampilkan ${page.rows.length} dari ${page.total} produk (${page.rest} produk lainnya)`,
  })
  // Both drawing functions take only the product, so the index that map also passes does no harm.
  // A second parameter on either would receive it.
  return safeHtml`${page.rows.map(viewMode === 'grid' ? gridCard : listItem)}${more}`
}

/**
 * Built once, after the functions above are defined. That works because entries reads it only when
 * called, which must not happen while this module is still loading.
 */
const emptyShop = emptyState(
  'Katalog Toko Masih Kosong',
  'Belum ada produk yang tersimpan di toko ini. Anda dapat menarik 1.060+ produk FMCG duzud Indonesia (bisa dihapus 1 klik kapan saja) atau sinkronisasi dari cloud.',
  {
    action: group(
      button('Tarik 1.060+ FMCG', { id: 'btn-pos-pull-fmcg', tone: 'primary' }),
      button('Tarik Cloud', { id: 'btn-pos-pull-cloud' }),
    ),
  },
)
