/*
 * Prices a cart line from three tiers, two minimum quantities and a promotion on price A. The
 * constructor turns loose data into a complete line, and fromJSON takes the same way. Each price
 * getter goes through #pricing, which asks for the promotion anew, so no amount is kept that could
 * grow stale. updateQty and setTier change the line: the first lets the quantity choose through
 * #followQuantity, the second fixes a tier. The tier is a name for display while the quantity
 * chooses, and the price may then come from another tier.
 */
import {
  amountOf,
  buildRecord,
  normalizePriceTier,
  optionalAmount,
  optionalText,
  type PriceTier,
  toFiniteNumber,
} from '../base/fields.js'
import { generateRandomToken } from '../base/ids.js'
import { toPlainRecord } from '../base/plain_record.js'
import { findPricingTier } from '../goods/price_tiers.js'
import { resolveProductPromo } from '../goods/product_promo.js'

/** A stored cart line. The prices are there for readers only: a rebuilt line works its prices out anew. */
export type CartItemData = Omit<CartItemModel, 'appliedTier' | 'promoSavings' | 'updateQty' | 'setTier' | 'toJSON'>

/**
 * Both defaults also replace a minimum of zero, not just a missing one.
 */
const DEFAULT_MIN_QTY_B = 10
const DEFAULT_MIN_QTY_C = 50

/** A line of the cart. It chooses its tier by quantity until the cashier chooses one by hand. */
export class CartItemModel {
  readonly id: string
  readonly productId: string
  readonly barcode: string
  readonly name: string
  readonly unit: string
  readonly priceA: number
  readonly priceB: number
  readonly priceC: number
  readonly minQtyB: number
  readonly minQtyC: number
  readonly autoSwitchTier: boolean
  /**
   * While this is true, a change of quantity leaves the tier alone.
   */
  manualTier: boolean
  tier: PriceTier
  readonly promoDiscountType: string | undefined
  readonly promoDiscountValue: number | undefined
  readonly promoEndDate: string | null
  qty: number

  /** Whether the quantity chooses the tier, with the prices that apply at the moment. */
  #isAutomatic = false

  constructor(data: unknown = {}) {
    const record = toPlainRecord(data)
    // Lines of the same product without an id of their own share the product's id; a random one is
    // made only where both are missing.
    this.id = String(record.id || record.productId || `item-${generateRandomToken(9).toLowerCase()}`)
    this.productId = String(record.productId || record.id || '')
    this.barcode = String(record.barcode || '')
    this.name = String(record.name || 'Produk Tanpa Nama')
    this.unit = String(record.unit || 'pcs')
    // The order matters for a stored line, which carries both: its price may be the promoted 9000
    // while priceA is still 10,000.
    this.priceA = amountOf(record, ['priceA', 'price', 'basePrice'])
    // An unpriced tier takes over price A. #followQuantity relies on this when it compares a
    // tier's price with priceA.
    this.priceB = priceOr(this.priceA, record.priceB)
    this.priceC = priceOr(this.priceA, record.priceC)
    this.minQtyB = toFiniteNumber(record.minQtyB) || DEFAULT_MIN_QTY_B
    this.minQtyC = toFiniteNumber(record.minQtyC) || DEFAULT_MIN_QTY_C
    this.autoSwitchTier = Boolean(record.autoSwitchTier)
    this.manualTier = Boolean(record.manualTier)
    this.tier = normalizePriceTier(record.tier) ?? 'A'
    this.promoDiscountType = optionalText(record, 'promoDiscountType')
    this.promoDiscountValue = optionalAmount(record, 'promoDiscountValue')
    this.promoEndDate = optionalText(record, 'promoEndDate') ?? null
    this.qty = toQuantity(record.qty)
    // Has to come last, since it reads the quantity, the minimums, the prices and the promotion.
    // It replaces a stored tier unless that was chosen by hand or automatic tiers are off.
    this.#followQuantity()
  }

  static fromJSON(data: unknown): CartItemModel {
    return new CartItemModel(data)
  }

  static calculateTierPrice(tier: PriceTier, priceA = 0, priceB = 0, priceC = 0): number {
    return { A: priceA, B: priceB, C: priceC }[tier] || priceA || 0
  }

  /**
   * C is tested first, so it wins where its minimum is not above that of B. With the defaults, 9
   * gives A, 10 gives B and 50 gives C.
   */
  static determineAutoTier(quantity: unknown, minQtyB = DEFAULT_MIN_QTY_B, minQtyC = DEFAULT_MIN_QTY_C): PriceTier {
    const qty = toQuantity(quantity)
    if (qty >= minQtyC) return 'C'
    return qty >= minQtyB ? 'B' : 'A'
  }

  get appliedPrice(): number {
    return this.#pricing.price
  }

  get appliedTier(): PriceTier {
    return this.tier
  }

  get price(): number {
    return this.appliedPrice
  }

  get subtotal(): number {
    return this.appliedPrice * this.qty
  }

  get promoSavings(): number {
    return this.#pricing.saving * this.qty
  }

  /**
   * The new quantity must be set before the tier is chosen from it. A tier chosen by hand stays,
   * and only the subtotal changes.
   */
  updateQty(quantity: unknown): number {
    this.qty = toQuantity(quantity)
    this.#followQuantity()
    return this.subtotal
  }

  setTier(tier: unknown, manual = true): number {
    const chosen = normalizePriceTier(tier)
    // An unknown tier changes nothing; the caller gets the current price.
    if (chosen) {
      this.tier = chosen
      // Off even when manual is false, so the given tier sets the price until the next updateQty.
      this.#isAutomatic = false
      this.manualTier = manual
    }
    return this.appliedPrice
  }

  /**
   * The amounts are those of the moment of the call. #isAutomatic is not stored; a rebuilt line
   * derives it from autoSwitchTier and manualTier.
   */
  toJSON(): CartItemData {
    return buildRecord<CartItemData>({
      id: this.id,
      productId: this.productId,
      barcode: this.barcode,
      name: this.name,
      unit: this.unit,
      priceA: this.priceA,
      priceB: this.priceB,
      priceC: this.priceC,
      minQtyB: this.minQtyB,
      minQtyC: this.minQtyC,
      tier: this.tier,
      manualTier: this.manualTier,
      autoSwitchTier: this.autoSwitchTier,
      qty: this.qty,
      appliedPrice: this.appliedPrice,
      price: this.price,
      subtotal: this.subtotal,
      promoDiscountType: this.promoDiscountType,
      promoDiscountValue: this.promoDiscountValue,
      promoEndDate: this.promoEndDate,
    })
  }

  /** What a piece costs today, which may change at midnight. Only price A can be promoted. */
  get #pricing(): { tier: PriceTier; price: number; saving: number } {
    const { discountedPriceA, savingsPerUnit } = resolveProductPromo(this)
    const { priceA, priceB, priceC, minQtyB, minQtyC } = this
    // The tiers compete with what A costs now. At ten pieces a promoted 9000 beats a price B of
    // 9500; once the promotion is over, 10,000 loses to it.
    const applied = { priceA: discountedPriceA, priceB, priceC, minQtyB, minQtyC }
    const tier = this.#isAutomatic ? findPricingTier(this.qty, applied) : this.tier
    if (tier === 'A') return { tier, price: discountedPriceA, saving: savingsPerUnit }
    // Takes the full price A, so an unpriced tier chosen by hand gets no promotion.
    return { tier, price: CartItemModel.calculateTierPrice(tier, priceA, priceB, priceC), saving: 0 }
  }

  /** Names the tier that the quantity reaches, also one that nobody priced, but none that would be dearer. */
  #followQuantity(): void {
    if (!this.autoSwitchTier || this.manualTier) return
    // Must be set before #pricing is read below, which would otherwise just return the present
    // tier.
    this.#isAutomatic = true
    const reached = CartItemModel.determineAutoTier(this.qty, this.minQtyB, this.minQtyC)
    const price = CartItemModel.calculateTierPrice(reached, this.priceA, this.priceB, this.priceC)
    // A tier that costs the same as A keeps its name, as with an unpriced C at fifty pieces.
    // Otherwise the name is that of the tier that sets the price: with A promoted to 12,000 and B
    // at 14,000, ten pieces stay A.
    this.tier = price === this.priceA ? reached : this.#pricing.tier
  }
}

function priceOr(priceA: number, value: unknown): number {
  const price = toFiniteNumber(value)
  return price > 0 ? price : priceA
}

/** Whole pieces, at least one; a text counts by its leading digits. */
function toQuantity(value: unknown): number {
  return Math.max(1, Number.parseInt(String(value), 10) || 1)
}
