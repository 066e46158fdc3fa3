/*
 * Brings product rows with differing key names to one shape. A row's description is first split
 * into its text and the tier values packed behind it, and these fill in only where the row has no
 * value under a key of its own. Price B, its minimum quantity and the wholesale flag are settled
 * before the record is built, because several other fields are derived from them.
 */
import { readDateKey } from '../base/dates.js'
import {
  amountOf,
  buildRecord,
  filledText,
  firstPresent,
  optionalAmount,
  optionalPositiveAmount,
  optionalText,
  parseJsonText,
  positiveAmountOf,
  presentText,
  readActiveFlag,
  readCloudSynced,
  readExisting,
  storeIdOf,
  textAsGiven,
  textOrNull,
  toFiniteNumber,
  toPositiveAmount,
  toTrimmedText,
} from '../base/fields.js'
import { type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import { type DiscountType, readDiscountType } from './discount.js'

export interface ProductRecord {
  id: string
  storeId: string
  barcode: string
  name: string
  description?: string
  synced?: boolean
  image?: string | null
  category: string
  costPrice: number
  /** The base price; screens read it under either name. */
  price: number
  priceA: number
  /** 0 when the tier has no price of its own. */
  priceB: number
  priceC: number
  minQtyB: number
  minQtyC: number
  stock: number
  minStock: number
  unit: string
  secondaryUnit?: string
  /** Base units in one secondary unit. */
  conversionRatio?: number
  /**
   * False marks a deleted product, which stays in the list.
   */
  isActive: boolean
  wholesalePrice?: number
  /**
   * A scan of wholesaleBarcode counts as this many pieces.
   */
  wholesaleMinQty?: number
  autoSwitchTier: boolean
  hasWholesale: boolean
  wholesaleBarcode: string
  promoDiscountType?: DiscountType
  promoDiscountValue?: number
  /**
   * Null means a promotion without an end, undefined that there is no promotion.
   */
  promoEndDate?: string | null
  hasMultiUnit?: boolean
  lusinPrice?: number
  dusPrice?: number
  /**
   * A scan of barcodeDus counts as this many pieces, or as 24 where this is missing or 0.
   */
  dusQty?: number
  barcodeDus?: string
  barcodeLusin?: string
  weight?: string
  sku?: string
  emoji?: string
  badge?: string
  isMasterCatalog?: boolean
  source?: string
  updatedAt: string
  cloudSynced?: boolean
}

/**
 * Stands between the description and the JSON of the tiers. Stored descriptions contain it, so
 * with another marker their tiers would go unread and show up as part of the text.
 */
export const TIER_MARKER = '__TIER_META__:'

/**
 * Makes up no id, unlike the product model: a row without one keeps an empty id. A product without
 * a name is called by its id or, failing that, "Produk".
 */
export function normalizeProductRecord(row: unknown, storeId?: unknown): ProductRecord {
  const record = toPlainRecord(row)
  const id = toTrimmedText(record.id)
  const { description, tiers } = splitTierDescription(textAsGiven(record.description))

  // The keys are tried in another order for priceA below, which looks at its own names first. A
  // row with only one of the two fills both, while a row with both keeps each amount.
  const price = toPositiveAmount(firstPresent(record, 'price', 'priceA', 'price_a') ?? tiers.priceA)
  // The wholesale price stands in for price B where the row has none. A tier without any price
  // ends up as 0 here and not as price A.
  const priceB = toPositiveAmount(
    firstPresent(record, 'priceB', 'price_b', 'wholesalePrice', 'wholesale_price') ?? tiers.priceB,
  )
  const minQtyB = toWholeAmount(
    firstPresent(record, 'minQtyB', 'min_qty_b', 'minB', 'wholesaleMinQty', 'wholesale_min_qty') ?? tiers.minQtyB,
  )
  // The row's flag goes first, then the one in the tiers, and only without either does a price B
  // above 0 decide. A false in the tiers therefore holds even when there is a price B.
  const hasWholesale = Boolean(
    firstPresent(record, 'hasWholesale', 'has_wholesale') ?? tiers.hasWholesale ?? priceB > 0,
  )
  // Lets the wholesale fields take over tier B, but only for a wholesale product and an amount
  // above 0. With a price B of 900 and a minimum of 0, wholesalePrice becomes 900 and
  // wholesaleMinQty stays undefined, unless the row has its own.
  const whenWholesale = (value: number) => (hasWholesale && value > 0 ? value : undefined)
  const promoValue = amountOf(record, ['promoDiscountValue', 'promo_discount_value'])
  // The type, value and end date of a promotion go together: without a value above 0 none of them
  // is kept.
  const hasPromo = promoValue > 0

  return buildRecord<ProductRecord>({
    id,
    storeId: storeIdOf(record, storeId),
    barcode: presentText(record, ['barcode']),
    name: toTrimmedText(record.name) || id || 'Produk',
    description,
    synced: readExisting(record, 'synced', Boolean),
    image: readExisting(record, 'image', textOrNull),
    category: filledText(record, ['category'], 'Umum'),
    costPrice: positiveAmountOf(record, ['costPrice', 'cost_price', 'cost', 'buyPrice']),
    price,
    priceA: toPositiveAmount(firstPresent(record, 'priceA', 'price_a', 'price') ?? tiers.priceA, price),
    priceB,
    priceC: toPositiveAmount(firstPresent(record, 'priceC', 'price_c') ?? tiers.priceC),
    minQtyB,
    minQtyC: toWholeAmount(firstPresent(record, 'minQtyC', 'min_qty_c', 'minC') ?? tiers.minQtyC),
    stock: amountOf(record, ['stock']),
    minStock: toWholeAmount(firstPresent(record, 'minStock', 'min_stock'), 5),
    unit: filledText(record, ['unit'], 'pcs'),
    secondaryUnit: optionalText(record, 'secondaryUnit', 'secondary_unit', 'packUnit'),
    conversionRatio: whenPresent(
      optionalAmount(record, 'conversionRatio', 'conversion_ratio', 'unitRatio', 'packQty'),
      (ratio) => Math.max(1, ratio),
    ),
    isActive: readActiveFlag(record),
    wholesalePrice: optionalPositiveAmount(record, 'wholesalePrice', 'wholesale_price') ?? whenWholesale(priceB),
    wholesaleMinQty: whenPresent(
      optionalPositiveAmount(record, 'wholesaleMinQty', 'wholesale_min_qty') ?? whenWholesale(minQtyB),
      Math.trunc,
    ),
    autoSwitchTier: Boolean(
      firstPresent(record, 'autoSwitchTier', 'auto_switch_tier') ?? tiers.autoSwitchTier ?? hasWholesale,
    ),
    hasWholesale,
    wholesaleBarcode: presentText(record, ['wholesaleBarcode', 'wholesale_barcode']),
    promoDiscountType: hasPromo
      ? readDiscountType(firstPresent(record, 'promoDiscountType', 'promo_discount_type'))
      : undefined,
    promoDiscountValue: hasPromo ? promoValue : undefined,
    promoEndDate: hasPromo ? (readDateKey(firstPresent(record, 'promoEndDate', 'promo_end_date')) ?? null) : undefined,
    hasMultiUnit: readExisting(record, 'hasMultiUnit', Boolean),
    lusinPrice: readExisting(record, 'lusinPrice', toFiniteNumber),
    dusPrice: readExisting(record, 'dusPrice', toFiniteNumber),
    dusQty: readExisting(record, 'dusQty', toFiniteNumber),
    barcodeDus: textAsGiven(record.barcodeDus),
    barcodeLusin: textAsGiven(record.barcodeLusin),
    weight: textAsGiven(record.weight),
    sku: textAsGiven(record.sku),
    emoji: textAsGiven(record.emoji),
    badge: textAsGiven(record.badge),
    isMasterCatalog: readExisting(record, 'isMasterCatalog', Boolean),
    source: textAsGiven(record.source),
    updatedAt: optionalText(record, 'updatedAt', 'updated_at') ?? '',
    cloudSynced: readCloudSynced(record),
  })
}

/** The primary backend has no columns for the tiers, so the sync writes them behind the description. */
export function splitTierDescription(text?: string): { description: string | undefined; tiers: PlainRecord } {
  // A description of "Manis", the marker and {"priceB":900} gives "Manis" and a priceB of 900. A
  // marker at the very start is valid too and leaves an empty description, which is why only a
  // negative position means that there is none.
  const end = text?.indexOf(TIER_MARKER) ?? -1
  if (text === undefined || end < 0) return { description: text, tiers: {} }
  return {
    description: text.slice(0, end).trim(),
    tiers: toPlainRecord(parseJsonText(text.slice(end + TIER_MARKER.length))),
  }
}

/**
 * Cuts the fraction off last, so 2.9 becomes 2 and 0.5 becomes 0.
 */
function toWholeAmount(value: unknown, fallback = 0): number {
  return Math.trunc(toPositiveAmount(value, fallback))
}

/**
 * A missing amount has to stay missing: Math.max and Math.trunc would turn undefined into NaN.
 */
function whenPresent(amount: number | undefined, adjust: (amount: number) => number): number | undefined {
  return amount === undefined ? undefined : adjust(amount)
}
