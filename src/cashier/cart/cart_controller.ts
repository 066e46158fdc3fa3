/*
 * Runs the till's cart: a request is checked first, then written to the cart store, and the screen
 * is redrawn from that store. Adding goes through the shift gate and a stock check, which can both
 * refuse before the store is touched. Voiding hands a question and a callback to `authorizeVoid`,
 * and the callback compares the cart with what was asked about before it removes anything.
 * Parking, recalling, paying and printing are passed on to their own modules. One shared instance
 * is made when the module loads.
 */
import { type CartItemModel, findScannedProduct } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { printerService } from '../../printing/printer_service.js'
import { refuseAloud } from '../../shell/notices/refuse_aloud.js'
import { type ToastType, toast } from '../../shell/notices/toast.js'
import { passesShiftGate } from '../../staff/session/shift_gate.js'
import { KlerkRepository } from '../../store/closing/klerk_repository.js'
import { type CartTotals, type PosStore, posStore } from '../../store/live/cart_store.js'
import { inventoryStore } from '../../store/live/inventory_store.js'
import { productRepository } from '../../store/repositories/product_repository.js'
import { transactionRepository } from '../../store/repositories/transaction_repository.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { checkoutModalWidget } from '../checkout/checkout_widget.js'
import { closeCheckoutModal, openCheckoutModal, openCheckoutOrShift } from '../checkout/pay.js'
import { commitSale, payment } from '../checkout/sale_commit.js'
import { detachMemberFromCart } from '../members/cart_member.js'
import { drawQuickProducts } from '../quick/quick_products.js'
import { printReceipt } from '../receipt/receipt_dialog.js'
import { buildWhatsAppReceiptText } from '../receipt/whatsapp_receipt.js'
import { scannerModalWidget } from '../scanner/scanner_widget.js'
import { isRefusalUnread } from './cart_row_controls.js'
import { drawCart, drawParkedState, revealRow } from './cart_view.js'
import { parkCart, recallCart } from './parked_cart.js'
import { findProductForCart, productIdOf, refusalToAdd, refusalToChange, type Sellable } from './product_lookup.js'
import { authorizeVoid } from './void_confirmation.js'

/** Turns scans, taps and keys into changes of the cart, and guards them. The cart store holds all state. */
export class PosCashierModalWidget {
  static instance: PosCashierModalWidget | undefined

  /**
   * The cart comes from the constructor, while the catalogue, checkout, scanner and printer beside
   * it are the shared instances. `klerkRepository` is made anew for each controller.
   */
  readonly posStore: PosStore
  readonly inventoryStore = inventoryStore
  readonly checkoutWidget = checkoutModalWidget
  readonly scannerWidget = scannerModalWidget
  readonly printerService = printerService
  readonly klerkRepository = new KlerkRepository()
  readonly transactionRepository = transactionRepository
  readonly productRepository = productRepository

  /**
   * Functions of other modules, held as fields so that callers reach them through the controller.
   * Some methods here use them that way too: both void requests call `authorizeVoid`, and
   * `quickTenderAction` calls `openCheckoutModal`.
   */
  readonly authorizeVoid = authorizeVoid
  readonly handleMainPayClick = openCheckoutOrShift
  readonly openCheckoutModal = openCheckoutModal
  readonly closeCheckoutModal = closeCheckoutModal
  readonly processPayment = commitSale
  readonly printReceipt = printReceipt
  readonly buildWhatsAppReceiptText = buildWhatsAppReceiptText
  readonly renderTouchGrid = drawQuickProducts

  constructor(cart: PosStore = posStore) {
    this.posStore = cart
  }

  static getInstance(): PosCashierModalWidget {
    PosCashierModalWidget.instance ??= new PosCashierModalWidget()
    return PosCashierModalWidget.instance
  }

  /**
   * Read from `payment` at each access, so the answer follows a running payment without a copy to
   * keep in step.
   */
  get isPaymentProcessing(): boolean {
    return payment.isRunning
  }

  /** Takes a product, or its id or barcode. */
  addToCart(wanted: Sellable | string | null | undefined, qty = 1): void {
    // An empty request ends before the shift gate is asked, so it neither sounds a warning nor
    // opens the shift dialog.
    if (!wanted || !passesShiftGate()) return
    // A text is looked up among the catalogue and the lines already in the cart. A product object
    // skips that lookup and goes straight to the stock check.
    const product =
      typeof wanted === 'string'
        ? findProductForCart(wanted, this.inventoryStore.getProducts(), this.posStore.items)
        : wanted
    if (product) this.#addIfInStock(product, qty)
    else toast('⚠️ Produk tidak ditemukan di katalog toko!', 'warning')
  }

  /**
   * Blank input is dropped silently. An unknown code is reported before the shift gate is asked,
   * so that message comes even while no shift is open.
   */
  processScannedBarcode(scanned: string): void {
    const code = String(scanned ?? '').trim()
    if (!code) return
    const hit = findScannedProduct(code, this.inventoryStore.getProducts())
    if (!hit) {
      refuseAloud(`⚠️ Barcode ${code} tidak terdaftar di database produk!`)
      // Not awaited, so the refusal is heard at once. The scan is not tried again when the fetch
      // ends; the code has to be scanned once more.
      void freshStock()
      return
    }
    // A quantity that was refused as this scan ended its typing is the greater news.
    if (passesShiftGate() && this.#addIfInStock(hit.product, hit.qty) && !isRefusalUnread()) {
      // The product is in the cart by now, as the add runs earlier in the condition. An unread
      // refusal holds back this message alone, not the sale line.
      toast(`🔍 ${hit.product.name} (${hit.qty} pcs) ditambahkan ke keranjang`)
    }
  }

  /**
   * A refusal leaves both the store and the drawn lines as they were, so a field that shows the
   * refused number must be reset by its caller, as `takeQuantity` does.
   */
  updateCartQtyByIndex(index: number, qty: number): void {
    const row = this.posStore.items[index]
    if (!row) return
    const refusal = refusalToChange(row, qty, this.inventoryStore.getProducts())
    if (refusal) {
      refuseAloud(refusal)
      return
    }
    this.posStore.updateItemQty(index, qty)
    this.renderCartUI()
  }

  onCartTierChange(index: number, tier: string): void {
    this.posStore.setItemTier(index, tier)
    this.renderCartUI()
  }

  voidSelectedItem(): void {
    this.removeCartItem(this.posStore.selectedIndex)
  }

  /**
   * The callback keeps the row itself and not its index, because lines can move before the
   * authorization is given. An index without a row, as in an empty cart, asks nothing.
   */
  removeCartItem(index: number): void {
    const row = this.posStore.items[index]
    if (!row) return
    const question = `Hapus "${row.name}" (${row.qty} ${row.unit}) dari keranjang?`
    this.authorizeVoid('VOID_ITEM', question, () => this.removeCartItemAfterAuthorization(row))
  }

  /** The cart may have changed while a supervisor was fetched, so the line is looked for again. */
  removeCartItemAfterAuthorization(row: CartItemModel): void {
    // Found by object identity. If the row stood at index 2 and the line at 0 has gone since, this
    // gives 1 and the right line is removed; a row that has left the cart gives -1.
    const index = this.posStore.items.indexOf(row)
    if (index < 0) {
      toast('Item sudah tidak ada di keranjang; tidak ada perubahan yang dilakukan.', 'warning')
      return
    }
    this.posStore.removeItem(index)
    this.renderCartUI()
    toast('Item berhasil dihapus dari keranjang', 'info')
  }

  requestVoidCart(): void {
    // A new array holding the same row objects: lines added or removed later don't show in it, yet
    // its rows can still be compared by identity.
    const snapshot = [...this.posStore.items]
    if (snapshot.length === 0) return
    const question = `Batalkan seluruh keranjang (${snapshot.length} jenis barang, ${this.getCartTotals().totalQty} pcs)?`
    this.authorizeVoid('VOID_CART', question, () => this.clearCartAfterAuthorization(snapshot))
  }

  clearCartAfterAuthorization(snapshot: readonly CartItemModel[]): void {
    const { items } = this.posStore
    // The same rows must stand in the same order. With three lines asked about and a fourth
    // scanned meanwhile, 4 against 3 already fails and the cart stays.
    const isUnchanged = items.length === snapshot.length && items.every((row, index) => row === snapshot[index])
    if (isUnchanged) this.clearCart()
    else toast('Keranjang berubah selama otorisasi. Periksa kembali sebelum melakukan Void.', 'warning')
  }

  /** Empties the cart without asking for a right. The member leaves with the sale that is given up. */
  clearCart(): void {
    this.posStore.clearCart()
    detachMemberFromCart()
    this.renderCartUI()
  }

  /**
   * With a sale set aside this tries to bring it back, otherwise to park the present one. Either
   * can still be refused, for instance a recall while the cart has lines.
   */
  togglePendingCart(): void {
    if (this.posStore.pendingCart) this.unpendingCart()
    else this.pendingCurrentCart()
  }

  pendingCurrentCart(): void {
    parkCart(this.posStore)
  }

  unpendingCart(): void {
    recallCart(this.posStore)
  }

  updatePendingUI(): void {
    drawParkedState(this.posStore.pendingCart !== null)
  }

  quickTenderAction(amount: 'exact' | number): void {
    this.openCheckoutModal()
    this.checkoutWidget.setQuickCash(amount)
  }

  renderCartUI(): void {
    drawCart(this.posStore)
  }

  renderPosCart(): void {
    this.renderCartUI()
  }

  getCartTotals(): CartTotals {
    return this.posStore.getTotals()
  }

  calculateKlerkTotals(): ReturnType<KlerkRepository['getReconciliationState']> {
    return this.klerkRepository.getReconciliationState()
  }

  _showToast(message: string, kind: ToastType = 'info'): void {
    toast(message, kind)
  }

  /**
   * True means that the line is in the store and drawn; false means that the refusal has already
   * been shown and sounded, so callers need no message of their own.
   */
  #addIfInStock(product: Sellable, qty: number): boolean {
    const refusal = refusalToAdd(product, qty, this.posStore.items)
    if (refusal) {
      refuseAloud(refusal)
      void freshStock()
      return false
    }
    const rows = this.posStore.addItem(product, qty)
    this.renderCartUI()
    // Must follow the drawing, since `revealRow` measures the row's element on the page. The row
    // is found by product id because a product added again need not be the last line. Were none
    // found, the -1 matches no element and nothing scrolls.
    revealRow(rows.findIndex(({ productId }) => productId === productIdOf(product)))
    callGlobal('playBeepSfx')
    return true
  }
}

/**
 * Creates the instance on import, so a later `getInstance` returns this same object, bound to the
 * shared `posStore`.
 */
export const posCashierModalWidget = PosCashierModalWidget.getInstance()
