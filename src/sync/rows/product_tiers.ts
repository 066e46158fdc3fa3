import {
  firstPresent,
  type PlainRecord,
  splitTierDescription,
  TIER_MARKER,
  toFiniteNumber,
  toPlainRecord,
  toPositiveAmount,
  toTrimmedText,
} from '../../domain/index.js'

/* The primary has no columns for tier prices, so they travel as JSON behind the description. */

export interface TierFields {
  description: string
  priceA: number
  priceB: number
  minQtyB: number
  priceC: number
  minQtyC: number
  autoSwitchTier: boolean
  hasWholesale: boolean
  wholesalePrice: number
  wholesaleMinQty: number
  wholesaleBarcode: string
  barcodeDus?: string
  dusQty?: number
}

export function stripTierMetaFromDescription(description: unknown = ''): string {
  return splitTierDescription(toTrimmedText(description)).description ?? ''
}

export function tierMetadataOf(product: object) {
  const fields = toPlainRecord(product)
  const amount = (...keys: string[]) => toFiniteNumber(firstPresent(fields, ...keys))
  return {
    priceB: amount('priceB', 'wholesalePrice'),
    minQtyB: amount('minQtyB', 'wholesaleMinQty'),
    priceC: amount('priceC'),
    minQtyC: amount('minQtyC'),
    priceA: amount('priceA', 'price'),
    unit: fields.unit ?? 'pcs',
    autoSwitchTier: Boolean(fields.autoSwitchTier),
    hasWholesale: Boolean(fields.hasWholesale),
    wholesaleBarcode: toTrimmedText(fields.wholesaleBarcode),
    ...cartonOf(fields),
  }
}

export function encodeProductTierDescription(product: object): string {
  const description = stripTierMetaFromDescription(toPlainRecord(product).description)
  return `${description} ${TIER_MARKER}${JSON.stringify(tierMetadataOf(product))}`.trim()
}

/** For a backend with columns of its own for the tiers, under either of their names. */
export function buildCloudProductTierFields(product: object): Record<string, number | null> {
  const { priceA, priceB, minQtyB, priceC, minQtyC } = tierMetadataOf(product)
  const columns = {
    ...{ price_b: priceB, min_qty_b: minQtyB, price_c: priceC, min_qty_c: minQtyC },
    ...{ tier_b_price: priceB, tier_b_min_qty: minQtyB, tier_c_price: priceC, tier_c_min_qty: minQtyC },
    price_a: priceA,
  }
  return Object.fromEntries(Object.entries(columns).map(([column, value]) => [column, value > 0 ? value : null]))
}

/** Reads a row of either dialect, or a product. A column of 0 yields to the metadata; a false flag doesn't. */
export function decodeProductTierFromCloud(given: unknown): TierFields {
  const row = toPlainRecord(given)
  const text = typeof row.description === 'string' ? row.description : ''
  const meta = tierMetadataIn(row)
  const amount = (field: string, column: string, older?: unknown) =>
    toPositiveAmount(existing(row, column, field) ?? (column in row || field in row ? 0 : older)) ||
    toPositiveAmount(meta[field])
  const flag = (field: string, column: string) => {
    const holder = [row, meta].find((each) => field in each || column in each)
    return holder && Boolean(existing(holder, column, field))
  }

  const priceB = amount('priceB', 'price_b', row.wholesale_price || row.wholesalePrice)
  const minQtyB = Math.trunc(amount('minQtyB', 'min_qty_b', row.wholesale_min_qty || row.wholesaleMinQty))
  const autoSwitchTier = flag('autoSwitchTier', 'auto_switch_tier') ?? Boolean(row.has_wholesale || row.hasWholesale)
  const hasWholesale = flag('hasWholesale', 'has_wholesale') ?? (autoSwitchTier && priceB > 0)
  return {
    description: stripTierMetaFromDescription(text),
    priceA: toFiniteNumber(existing({ priceA: meta.priceA, ...row }, 'price_a', 'price', 'priceA')),
    priceB,
    minQtyB,
    priceC: amount('priceC', 'price_c'),
    minQtyC: Math.trunc(amount('minQtyC', 'min_qty_c')),
    autoSwitchTier,
    hasWholesale,
    wholesalePrice: hasWholesale ? priceB : 0,
    wholesaleMinQty: hasWholesale ? minQtyB : 0,
    wholesaleBarcode: toTrimmedText(row.wholesale_barcode || row.wholesaleBarcode || meta.wholesaleBarcode),
    ...cartonOf({ ...meta, ...row }),
  }
}

/** What stands behind the description, or in a column of its own. */
export function tierMetadataIn({ description, tier_prices, tierPrices }: PlainRecord): PlainRecord {
  const isBehindText = typeof description === 'string' && description.includes(TIER_MARKER)
  return isBehindText ? splitTierDescription(description).tiers : toPlainRecord(tier_prices ?? tierPrices)
}

/** Empty, it takes a carton back; a product that never had one says nothing of it. */
function cartonOf(fields: PlainRecord): Pick<TierFields, 'barcodeDus' | 'dusQty'> {
  if (fields.barcodeDus === undefined) return {}
  return { barcodeDus: toTrimmedText(fields.barcodeDus), dusQty: toFiniteNumber(fields.dusQty) }
}

/** The value of the first key that the record has, also when that value is null. */
function existing(record: PlainRecord, ...keys: string[]): unknown {
  return record[keys.find((key) => key in record) ?? '']
}
