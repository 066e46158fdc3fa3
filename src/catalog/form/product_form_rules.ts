import type { ProductRecord } from '../../domain/index.js'
import type { ProductFields } from '../../store/stock/product_fields.js'

/** The form's one wholesale price; 0 and '' stand for an empty field. */
export interface Wholesale {
  isOn: boolean
  minQty: number
  price: number
  barcode: string
}

const DOZEN = 12
/** Older versions priced a carton without saying what a piece of it costs. */
const ASSUMED_CARTON_SHARE = 0.9

export const NO_WHOLESALE: Wholesale = { isOn: false, minQty: 0, price: 0, barcode: '' }

/** From the wholesale fields, else tier B, else the dozen and carton prices of older versions. */
export function wholesaleOf(product: ProductRecord): Wholesale {
  const { hasMultiUnit, lusinPrice, dusPrice, priceB } = product
  const isOn =
    product.hasWholesale || (product.autoSwitchTier && priceB > 0) || Boolean(hasMultiUnit && (lusinPrice || dusPrice))
  const packPrice = Math.round(lusinPrice ? lusinPrice / DOZEN : product.price * ASSUMED_CARTON_SHARE)
  return {
    isOn,
    minQty: product.wholesaleMinQty || (isOn && product.minQtyB) || (hasMultiUnit ? DOZEN : 0),
    price: product.wholesalePrice || (isOn && priceB) || (hasMultiUnit ? packPrice : 0),
    barcode: product.wholesaleBarcode || product.barcodeDus || product.barcodeLusin || '',
  }
}

/** With the switch off, a tier B that the cashier only picks by hand is none of this form's business. */
export function tierFieldsOf({ isOn, minQty, price }: Wholesale, existing?: ProductRecord): ProductFields {
  const switches = { autoSwitchTier: isOn, hasWholesale: isOn }
  if (isOn) return { ...switches, priceB: price, minQtyB: minQty }
  const keepsB = existing && !existing.hasWholesale && !existing.autoSwitchTier && existing.priceB > 0
  return { ...switches, wholesaleBarcode: '', ...(!keepsB && { priceB: 0, minQtyB: 0 }) }
}
