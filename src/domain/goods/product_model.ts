/*
 * Turns loose input, with keys in camel case or snake case, into a product whose tiers, units and
 * flags all have a value, and answers questions on price, stock and packs from it. The constructor
 * does all the reading, and its order counts, as some fields fall back on others that were set
 * before. The methods then work on those fields and change none of them. The way back to snake
 * case keys leaves out the secondary unit and the conversion ratio, so a row does not hold the
 * whole model.
 */
import {
  amountOf,
  firstPresent,
  positiveAmountOf,
  presentText,
  readActiveFlag,
  toFiniteNumber,
  toTrimmedText,
} from '../base/fields.js'
import { generateMillisecondId } from '../base/ids.js'
import { toPlainRecord } from '../base/plain_record.js'
import { resolveCurrentStoreId } from '../base/store_identity.js'
import { findPricingTier } from './price_tiers.js'
import type { ProductRecord } from './product_record.js'

/**
 * The packs times the conversion ratio, plus the remainder, make up the whole quantity in base
 * units.
 */
export interface UnitBreakdown {
  packs: number
  remainder: number
  formatted: string
}

/** A product with every tier and unit filled in. Never save a model over a record: the model lacks some fields. */
export class ProductModel {
  id: string
  storeId: string
  barcode: string
  name: string
  category: string
  costPrice: number
  price: number
  priceA: number
  priceB: number
  priceC: number
  minQtyB: number
  minQtyC: number
  stock: number
  minStock: number
  unit: string
  secondaryUnit: string
  conversionRatio: number
  isActive: boolean
  autoSwitchTier: boolean
  hasWholesale: boolean
  wholesaleBarcode: string
  updatedAt: string

  constructor(input: unknown = {}) {
    const record = toPlainRecord(input)
    this.id = presentText(record, ['id']) || generateProductId()
    this.storeId = String(firstPresent(record, 'storeId', 'store_id') ?? resolveCurrentStoreId())
    this.barcode = presentText(record, ['barcode'])
    this.name = presentText(record, ['name'], 'Produk Baru')
    this.category = presentText(record, ['category'], 'Umum')
    this.costPrice = positiveAmountOf(record, ['costPrice', 'cost_price', 'cost', 'buyPrice'])
    this.price = positiveAmountOf(record, ['price', 'priceA', 'price_a'])
    // Both names hold one amount. It has to be set before prices B and C, which fall back on it
    // when the input has none for them.
    this.priceA = this.price
    this.priceB = positiveAmountOf(record, ['priceB', 'price_b'], this.priceA)
    this.priceC = positiveAmountOf(record, ['priceC', 'price_c'], this.priceA)
    // A tier starts at one piece or more, whatever the input says. Without an amount, B starts at
    // 10 and C at 50.
    this.minQtyB = Math.max(1, amountOf(record, ['minQtyB', 'min_qty_b', 'minB'], 10))
    this.minQtyC = Math.max(1, amountOf(record, ['minQtyC', 'min_qty_c', 'minC'], 50))
    this.stock = amountOf(record, ['stock'])
    this.minStock = positiveAmountOf(record, ['minStock', 'min_stock'], 5)
    this.unit = presentText(record, ['unit'], 'pcs')
    this.secondaryUnit = presentText(record, ['secondaryUnit', 'secondary_unit', 'packUnit'], 'dus')
    // Falls back on minQtyB, which must therefore be read first. The ratio is kept at 1 or more
    // because the unit methods divide by it.
    this.conversionRatio = Math.max(
      1,
      amountOf(record, ['conversionRatio', 'conversion_ratio', 'unitRatio', 'packQty'], this.minQtyB),
    )
    this.isActive = readActiveFlag(record)
    this.autoSwitchTier = Boolean(firstPresent(record, 'autoSwitchTier', 'auto_switch_tier'))
    this.hasWholesale = Boolean(
      firstPresent(record, 'hasWholesale', 'has_wholesale') ?? (this.priceB > 0 || this.priceC > 0),
    )
    this.wholesaleBarcode = presentText(record, ['wholesaleBarcode', 'wholesale_barcode'])
    this.updatedAt = presentText(record, ['updatedAt', 'updated_at'], new Date().toISOString())
  }

  static fromDatabaseRow(row: unknown): ProductModel {
    return new ProductModel(row)
  }

  /**
   * The weights 1 and 3 alternate from the left and the check digit is added in with weight 1, so
   * a valid code sums to a multiple of ten. 8991000000003 gives 8 + 27 + 9 + 3 + 3 = 50 and
   * passes; with a last digit of 0 it gives 47 and fails.
   */
  static isValidEan13(code: unknown): boolean {
    const text = toTrimmedText(code)
    if (!/^\d{13}$/.test(text)) return false
    const sum = [...text].reduce((total, digit, index) => total + Number(digit) * (index % 2 === 0 ? 1 : 3), 0)
    return sum % 10 === 0
  }

  isEan13Barcode(code: unknown = this.barcode): boolean {
    return ProductModel.isValidEan13(code)
  }

  /**
   * Without autoSwitchTier the quantity has no say and price A holds. Otherwise the letter of the
   * tier picks the price, and a quantity of 0 or less is priced like a single piece.
   */
  calculateTierPrice(quantity: number): number {
    if (!this.autoSwitchTier) return this.priceA
    const tier = findPricingTier(Math.max(1, toFiniteNumber(quantity)), this)
    return { A: this.priceA, B: this.priceB, C: this.priceC }[tier]
  }

  /**
   * Stock that equals the minimum is low already. An inactive product is never reported, however
   * little is left.
   */
  isLowStock(): boolean {
    return this.isActive && this.stock <= this.minStock
  }

  /** Packs to base units, or base units to packs. */
  convertQuantity(quantity: number, toPacks = false): number {
    const amount = toFiniteNumber(quantity)
    return toPacks ? amount / this.conversionRatio : amount * this.conversionRatio
  }

  /**
   * Fractions are cut off and a negative quantity counts as 0. With a ratio of 12, 30 pieces read
   * "2 dus 6 pcs" and 24 read "2 dus". A quantity of 0 reads "0 pcs", so the text is never empty.
   */
  getUnitBreakdown(quantity: number): UnitBreakdown {
    const pieces = Math.max(0, Math.floor(toFiniteNumber(quantity)))
    const packs = Math.floor(pieces / this.conversionRatio)
    const remainder = pieces % this.conversionRatio
    const parts = [
      packs > 0 && `${packs} ${this.secondaryUnit}`,
      (remainder > 0 || packs === 0) && `${remainder} ${this.unit}`,
    ]
    return { packs, remainder, formatted: parts.filter(Boolean).join(' ') }
  }

  formatUnitConversion(): string {
    if (this.conversionRatio <= 1) return `1 ${this.unit}`
    return `1 ${this.secondaryUnit} = ${this.conversionRatio} ${this.unit}`
  }

  /**
   * JSON.stringify calls this by itself. The result is a plain copy of the fields, without the
   * methods.
   */
  toJSON(): ProductRecord {
    // The keys come in the order in which the fields are declared.
    return { ...this }
  }

  /**
   * The row is stamped with the moment of the call and not with the model's own updatedAt, so two
   * calls may differ. An empty wholesale barcode is written as null.
   */
  toDatabaseRow() {
    return {
      id: this.id,
      store_id: this.storeId,
      barcode: this.barcode,
      name: this.name,
      category: this.category,
      cost_price: this.costPrice,
      price: this.priceA,
      stock: this.stock,
      min_stock: this.minStock,
      unit: this.unit,
      is_active: this.isActive,
      price_b: this.priceB,
      min_qty_b: this.minQtyB,
      price_c: this.priceC,
      min_qty_c: this.minQtyC,
      auto_switch_tier: this.autoSwitchTier,
      has_wholesale: this.hasWholesale,
      wholesale_barcode: this.wholesaleBarcode || null,
      updated_at: new Date().toISOString(),
    }
  }
}

function generateProductId(): string {
  // On a shop's own network the page comes over plain http, where there is no randomUUID.
  return globalThis.crypto?.randomUUID?.() ?? generateMillisecondId('PROD')
}
