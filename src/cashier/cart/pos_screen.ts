/*
 * Draws a plain table of the cart with its totals, and offers a few actions on the same cart
 * store. After `mount`, a notice from the store leads to `render`, which reads lines and totals
 * afresh; the actions therefore change the store and draw nothing themselves. Products come from
 * the repository by barcode or search, and checkout is opened with the current grand total. The
 * shared screen at the end is created unmounted.
 */
import { type CartItemModel, formatRupiah, type SafeHtml, safeHtml } from '../../domain/index.js'
import { badge } from '../../markup/records.js'
import { toast } from '../../shell/notices/toast.js'
import { optional, renderInto, writeText } from '../../shell/page_elements.js'
import { passesShiftGate } from '../../staff/session/shift_gate.js'
import { type PosStore, posStore } from '../../store/live/cart_store.js'
import { type ProductRepository, productRepository } from '../../store/repositories/product_repository.js'
import { type TransactionRepository, transactionRepository } from '../../store/repositories/transaction_repository.js'
import { type CheckoutModalWidget, checkoutModalWidget } from '../checkout/checkout_widget.js'

/**
 * Default element ids. The constructor lets an embedder replace them one by one, and the others
 * keep these values.
 */
const ELEMENTS = {
  tableBodyId: 'cart-table-body',
  subtotalLabelId: 'cart-subtotal-display',
  grandTotalLabelId: 'cart-grand-total-display',
}

interface ScreenOptions extends Partial<typeof ELEMENTS> {
  /** The screen follows the cart only from `mount` on. */
  mountsLater?: boolean
}

/** The older, plain cart table, for an embedder's page that has its elements. The till's own page has none of them. */
export class PosScreen {
  readonly posStore: PosStore
  readonly productRepo: ProductRepository
  readonly transactionRepo: TransactionRepository
  readonly checkoutWidget: CheckoutModalWidget
  readonly config: typeof ELEMENTS

  constructor(
    cart = posStore,
    productRepo = productRepository,
    transactionRepo = transactionRepository,
    checkoutWidget = checkoutModalWidget,
    { mountsLater, ...elements }: ScreenOptions = {},
  ) {
    this.posStore = cart
    this.productRepo = productRepo
    this.transactionRepo = transactionRepo
    this.checkoutWidget = checkoutWidget
    this.config = { ...ELEMENTS, ...elements }
    if (!mountsLater) this.mount()
  }

  /**
   * Call it once for a screen: each call subscribes another function, and the means to end a
   * subscription is not kept. A screen built without `mountsLater` has already done this in its
   * constructor.
   */
  mount(): void {
    this.posStore.subscribe(() => this.render())
  }

  /** Takes the product with this barcode, else the first that the search finds. */
  async searchAndAddToCart(query: string, qty = 1): Promise<boolean> {
    // A blank query ends before the shift gate, so it does not lead to the shift dialog.
    if (!query?.trim() || !passesShiftGate()) return false
    // The search runs only when no product has the barcode. If it finds nothing either, its first
    // element is undefined and the warning below is logged.
    const product =
      (await this.productRepo.getProductByBarcode(query)) ?? (await this.productRepo.searchProducts(query))[0]
    if (!product) console.warn(`[PosScreen] Produk tidak ditemukan untuk query: "${query}"`)
    else if (product.stock <= 0) toast(`⚠️ Stok "${product.name}" habis (0 pcs)!`, 'error')
    else {
      const { id, name, barcode, unit, priceA, priceB, priceC, minQtyB, minQtyC } = product
      // The line is built with the store's own `ItemModel` from the fields picked above, so the
      // product's stock figure does not travel into the cart.
      this.posStore.addItem(
        new this.posStore.ItemModel({ id, name, barcode, unit, priceA, priceB, priceC, minQtyB, minQtyC }),
        qty,
      )
      return true
    }
    // Reached when nothing was found or the stock is used up; true is returned only after the line
    // was added.
    return false
  }

  /**
   * False tells the caller that the cart is empty and no dialog was opened. The total is read at
   * this moment and handed over as a number.
   */
  openCheckout(): boolean {
    if (this.posStore.items.length === 0) {
      console.warn('[PosScreen] Keranjang belanja masih kosong.')
      return false
    }
    this.checkoutWidget.open(this.posStore.getTotals().grandTotal)
    return true
  }

  clearCart(): void {
    this.posStore.clearCart()
  }

  /**
   * The amount is in money, not a percentage: the store gets it as a 'fixed' discount.
   */
  setDiscount(amount: number): void {
    this.posStore.setDiscount('fixed', amount)
  }

  /**
   * The whole table body is written at each call, without the reuse of unchanged rows that the
   * till's own cart has. A page without the body element skips that part.
   */
  render(): void {
    const { items } = this.posStore
    const { subtotal, grandTotal } = this.posStore.getTotals()
    writeText(optional(this.config.subtotalLabelId), formatRupiah(subtotal))
    writeText(optional(this.config.grandTotalLabelId), formatRupiah(grandTotal))
    const body = optional(this.config.tableBodyId)
    if (body) renderInto(body, items.length > 0 ? safeHtml`${items.map(tableRow)}` : noRows)
  }
}

/**
 * The 5 matches the five cells of `tableRow`; a column added there needs a wider span here.
 */
const noRows = safeHtml`<tr><td colspan="5">Keranjang belanja kosong</td></tr>`

function tableRow({ productId, name, barcode, tier, price, qty, subtotal }: CartItemModel): SafeHtml {
  return safeHtml`<tr data-product-id="${productId}">
    <td><strong>${name}</strong> <small>${barcode || '-'}</small></td>
    <td>${badge(`Tier ${tier}`)}</td>
    <td data-figure>${formatRupiah(price)}</td>
    <td data-figure>${qty}</td>
    <td data-figure>${formatRupiah(subtotal)}</td>
  </tr>`
}

/**
 * `mountsLater` keeps a mere import from subscribing to the cart. A page that wants this table has
 * to call `mount` itself.
 */
export const posScreen = new PosScreen(posStore, productRepository, transactionRepository, checkoutModalWidget, {
  mountsLater: true,
})
