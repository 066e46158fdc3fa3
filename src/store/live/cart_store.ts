/*
 * Keeps the lines, discount and parked cart of the current sale and works out the totals. Changes
 * to lines or discount end in `notify`, which trims the record of restored pieces, saves the cart
 * and then tells subscribers. Saving also hands the lines to `pos`, from which settings, member
 * and products are read in turn. A store touches neither storage nor `pos.cart` until
 * `startPersisting`, which first restores what a former page left. Code that sets `pendingCart`
 * directly has to cause a save afterwards.
 */
import {
  type CartItemData,
  CartItemModel,
  calculateDiscountAndTax,
  type DiscountTaxResult,
  findProduct,
  normalizeDiscountTaxSettings,
  type ProductRecord,
  toPlainRecord,
  toPositiveAmount,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import type { PendingCart } from '../disk/session_records.js'
import {
  isCartItemData,
  readActiveCart,
  readPendingCart,
  restorePendingCart,
  writeActiveCart,
} from './cart_persistence.js'
import { onMockTierChange, recalculateCartRow, updateMockCartSummary, updateMockItemQty } from './demo_cart_rows.js'
import { ObservableStore } from './observable.js'

export interface CartTotals extends DiscountTaxResult {
  /** Item promotions already lie inside it. */
  subtotal: number
  /**
   * Pieces over all lines, whereas `totalItems` counts the lines: 2 coffees and 1 sugar are 3 and
   * 2.
   */
  totalQty: number
  totalItems: number
  /** For display only. */
  itemPromoDiscount: number
  finalTotal: number
}

export interface CartState {
  items: CartItemModel[]
  selectedIndex: number
  totals: CartTotals
  discountType: string
  discountValue: number
}

/** The cart of the sale in progress, and the one that is parked. */
export class PosStore extends ObservableStore<CartState> {
  static readonly recalculateCartRow = recalculateCartRow
  static readonly updateMockCartSummary = updateMockCartSummary
  static readonly onMockTierChange = onMockTierChange
  static readonly updateMockItemQty = updateMockItemQty

  readonly ItemModel: typeof CartItemModel
  items: CartItemModel[] = []
  selectedIndex = 0
  discountType: 'fixed' | 'percent' = 'fixed'
  discountValue = 0
  pendingCart: PendingCart | null = null
  /**
   * While false, `saveCartState` and `restoreCartState` do nothing, so a store can be used without
   * overwriting the device's cart.
   */
  persistCart = false
  /** What is left in the cart of the pieces that the start has found, and when those were stored. */
  restored: { pieces: ReadonlyMap<string, number>; storedAt: number } | undefined
  /** The payment is open, and the customer has been told the total. */
  isBeingPaid = false

  constructor(ItemModel?: typeof CartItemModel | null, persistCart = false) {
    super('PosStore')
    // Set before the restore, which builds its lines with this class.
    this.ItemModel = ItemModel ?? CartItemModel
    if (persistCart) this.startPersisting()
  }

  get cart(): CartItemModel[] {
    return this.items
  }

  /** From here on a reload brings the cart back. */
  startPersisting(): void {
    this.persistCart = true
    this.restoreCartState()
  }

  getState(): CartState {
    // The list is a copy, but the lines in it are the store's own, so changing one bypasses saving
    // and notifying.
    return {
      items: [...this.items],
      selectedIndex: this.selectedIndex,
      totals: this.getTotals(),
      discountType: this.discountType,
      discountValue: this.discountValue,
    }
  }

  isCartItemData(value: unknown): boolean {
    return isCartItemData(value)
  }

  /**
   * Anything but a list gives no lines, without a message. Unusable lines are dropped with one
   * message for all of them, and the rest of the cart is kept.
   */
  restoreItems(list: unknown): CartItemModel[] {
    if (!Array.isArray(list)) return []
    const lines = list.filter(isCartItemData)
    if (lines.length < list.length) {
      console.error('[PosStore] Sebagian item keranjang tersimpan tidak valid dan tidak dapat dipulihkan.')
    }
    return lines.map((line) => new this.ItemModel(line))
  }

  /**
   * Sets the fields without notifying, so reading the cart doesn't write it back with a new time.
   */
  restoreCartState(): void {
    if (!this.persistCart) return
    const { cart, activeDiscount, pendingCart, updatedAt } = readActiveCart()
    this.items = this.restoreItems(cart)
    const pieces = new Map(this.items.map(({ productId, qty }) => [productId, qty]))
    // Without a numeric time the lines are still restored, but they aren't tracked as found at the
    // start.
    this.restored = pieces.size > 0 && typeof updatedAt === 'number' ? { pieces, storedAt: updatedAt } : undefined
    const { type, value } = toPlainRecord(activeDiscount)
    this.#assignDiscount(type, value)
    const parked = readPendingCart(pendingCart)
    // The parked lines pass the same check as the active ones; if none is usable, nothing is
    // parked.
    this.pendingCart = restorePendingCart(parked, this.restoreItems(parked.cart))
  }

  saveCartState(): void {
    if (!this.persistCart) return
    const pos = lookup('pos')
    // Handed over on every save, because clearing, replacing or repricing makes a new list and
    // `pos` would otherwise keep the old one.
    if (pos) pos.cart = this.items
    // Without `pos` the member is left out instead of set to null, so the stored one isn't wiped.
    writeActiveCart({
      cart: this.items,
      pendingCart: this.pendingCart,
      activeDiscount: { type: this.discountType, value: this.discountValue },
      ...(pos && { activeMember: pos.activeMember }),
    })
  }

  /**
   * A product has at most one line from here: a second scan raises its quantity. A missing product
   * changes nothing and notifies nobody.
   */
  addItem(product: ProductRecord | CartItemData | null | undefined, qty = 1): CartItemModel[] {
    if (!product) return this.items
    const record = toPlainRecord(product)
    const productId = String(record.id || record.productId || '')
    const line = this.items.find((item) => item.productId === productId)
    if (line) line.updateQty(line.qty + qty)
    else this.items.push(new this.ItemModel({ ...record, productId, manualTier: false, qty }))
    // Selects the last line even if an earlier one grew.
    this.selectedIndex = this.items.length - 1
    this.notify()
    return this.items
  }

  updateItemQty(index: number, qty: unknown): CartItemModel | undefined {
    return this.#change(index, (line) => line.updateQty(qty))
  }

  /**
   * By default the tier counts as set by hand, which makes it survive `takePricesOf`.
   */
  setItemTier(index: number, tier: unknown, manual = true): CartItemModel | undefined {
    return this.#change(index, (line) => line.setTier(tier, manual))
  }

  removeItem(index: number): CartItemModel[] {
    if (!this.items[index]) return this.items
    this.items.splice(index, 1)
    // Keeps the selection on an existing line, or at 0 when the cart is empty.
    this.selectedIndex = Math.max(0, Math.min(this.selectedIndex, this.items.length - 1))
    this.notify()
    return this.items
  }

  clearCart(): void {
    this.replaceItems([])
  }

  /** Leaves only what was added after the start. */
  dropRestored(): void {
    // With 2 pieces found at the start and 5 in the line now, 3 remain. A product that wasn't
    // found then loses nothing, and a line with nothing left is dropped.
    const left = this.items.map((line) => ({ line, qty: line.qty - (this.restored?.pieces.get(line.productId) ?? 0) }))
    const added = left.filter(({ qty }) => qty > 0)
    // Must come before `toJSON` below, which takes the reduced quantities over into the new lines.
    for (const { line, qty } of added) line.updateQty(qty)
    this.replaceItems(added.map(({ line }) => line.toJSON()))
  }

  /** Begins a sale with these lines, each with its tier, in one change and without a manual discount. */
  replaceItems(lines: readonly CartItemData[]): void {
    this.items = lines.map((line) => new this.ItemModel(line))
    this.selectedIndex = Math.max(0, this.items.length - 1)
    // The type may stay, since a value of 0 takes nothing off either way.
    this.discountValue = 0
    // The new lines belong to this sale, so `dropRestored` must not subtract the old pieces from
    // them.
    this.restored = undefined
    this.notify()
  }

  /** A line keeps the price at which it was scanned, until somebody corrects that here for whoever stands there. */
  takePricesOf(changed: readonly ProductRecord[]): void {
    // Once the customer knows the total, new prices must not change it.
    if (this.isBeingPaid) return
    this.#followProducts(changed, ({ id, productId, qty, manualTier, tier }, product) => {
      // Built from the product, so all its current fields apply, while identity and quantity come
      // from the line. A tier set by hand stays; any other starts again at 'A'.
      return { ...product, id, productId, qty, manualTier, tier: manualTier ? tier : 'A' }
    })
  }

  /** A promotion comes off the price at which the line was scanned. */
  takePromotionsOf(changed: readonly ProductRecord[]): void {
    this.#followProducts(changed, (line, { promoDiscountType, promoDiscountValue, promoEndDate }) => {
      // The other way round: built from the line, so the scanned price stays. A promotion field
      // missing from the product overwrites the line's with undefined, so an old one doesn't
      // linger.
      return { ...line.toJSON(), promoDiscountType, promoDiscountValue, promoEndDate }
    })
  }

  setDiscount(type: unknown, value: unknown): void {
    this.#assignDiscount(type, value)
    this.notify()
  }

  /**
   * Computed anew on each call, because settings and member in `pos` can change without the cart
   * noticing. Line subtotals already contain their promotions, so the discount and tax are worked
   * out from what remains after those.
   */
  getTotals(): CartTotals {
    let subtotal = 0
    let totalQty = 0
    let itemPromoDiscount = 0
    for (const line of this.items) {
      subtotal += line.subtotal
      totalQty += line.qty
      itemPromoDiscount += line.promoSavings
    }
    const pos = lookup('pos')
    const amounts = calculateDiscountAndTax(subtotal, normalizeDiscountTaxSettings(pos?.settings), {
      manualDiscountType: this.discountType,
      manualDiscountValue: this.discountValue,
      hasMember: Boolean(pos?.activeMember?.id),
    })
    return {
      subtotal,
      totalQty,
      totalItems: this.items.length,
      itemPromoDiscount,
      ...amounts,
      finalTotal: amounts.grandTotal,
    }
  }

  /** Subscribers hear of a change when a reload would bring it back. */
  protected override notify(): void {
    // Trimming comes first so that subscribers see the right restored pieces, and saving before
    // they are told, so a reload in between loses nothing.
    this.#trimRestored()
    this.saveCartState()
    super.notify()
  }

  /** A piece that was taken out and scanned again is a new one. */
  #trimRestored(): void {
    if (!this.restored) return
    const { pieces, storedAt } = this.restored
    // The count can fall but not rise. If 5 were found and the line is cut to 2, it becomes 2, and
    // scanning up to 4 leaves it at 2.
    const left = this.items
      .map(({ productId, qty }) => [productId, Math.min(qty, pieces.get(productId) ?? 0)] as const)
      .filter(([, qty]) => qty > 0)
    // The time stays that of the start, however often the pieces are trimmed.
    this.restored = left.length > 0 ? { pieces: new Map(left), storedAt } : undefined
  }

  #followProducts(
    changed: readonly ProductRecord[],
    follow: (line: CartItemModel, product: ProductRecord) => unknown,
  ): void {
    // Lines are matched against the full list, and `follow` gets the record from there.
    // `pos.products` must therefore hold the new values before this runs; without `pos` the
    // changed records serve.
    const products = lookup('pos')?.products ?? changed
    this.items = this.items.map((line) => {
      const product = findProduct(products, line.productId, line.barcode)
      // A line whose product is unknown or unchanged keeps its object; the others become new ones,
      // so a reference to the old line goes stale.
      return product && changed.some(({ id }) => id === product.id) ? new this.ItemModel(follow(line, product)) : line
    })
    this.notify()
  }

  /**
   * An index without a line gives undefined, with nothing saved and nobody told.
   */
  #change(index: number, change: (line: CartItemModel) => void): CartItemModel | undefined {
    const line = this.items[index]
    if (!line) return undefined
    change(line)
    this.notify()
    return line
  }

  /**
   * Doesn't notify, so that the restore can use it too. Input may be raw stored data: anything but
   * the exact word 'percent' means a fixed amount, and a negative value becomes 0.
   */
  #assignDiscount(type: unknown, value: unknown): void {
    this.discountType = type === 'percent' ? 'percent' : 'fixed'
    this.discountValue = toPositiveAmount(value)
  }
}

/** The start-up lets it persist, when a device that changed hands has been wiped. */
export const posStore = new PosStore()
