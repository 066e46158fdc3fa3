/*
 * Holds the product editor's rules that need neither page nor store: which minimum and prices
 * apply, when a carton is refused, and how a stock correction is put into a request.
 */
import type { ProductRecord } from '../../domain/index.js'
import type { StockMutationRequest } from '../../store/stock/move_stock.js'

export function minimumOfB({ minQtyB, hasWholesale, wholesaleMinQty = 0 }: ProductRecord): number {
  // A minQtyB of 0 counts as unset: with hasWholesale and a wholesaleMinQty of 12 the result is
  // 12, without hasWholesale it is 0.
  return minQtyB || (hasWholesale ? wholesaleMinQty : 0)
}

/** What each tier costs: one without a price of its own follows A. */
export function shownPrices(product: ProductRecord): { a: number; b: number; c: number } {
  const a = product.price || product.priceA
  const wholesale = product.hasWholesale ? product.wholesalePrice : 0
  // With A at 5000, no priceB and a wholesale price of 4500, B shows 4500 and C, if unset, 5000.
  return { a, b: product.priceB || wholesale || a, c: product.priceC || a }
}

export interface Carton {
  barcodeDus: string
  dusQty: number
}

/** Why a carton can't be sold by its code, if it can't, and the field that has to change. */
export function cartonRefusal(
  { barcodeDus, dusQty }: Carton,
  barcode: string,
  holder: ProductRecord | undefined,
): [message: string, field: string] | undefined {
  // No carton code means no carton, so the quantity goes unchecked.
  if (!barcodeDus) return undefined
  const code = 'vel-prod-carton-barcode'
  if (barcodeDus === barcode) return ['Barcode dus harus berbeda dari barcode satuannya!', code]
  if (holder) return [`Barcode ${barcodeDus} sudah digunakan oleh "${holder.name}"!`, code]
  // Refuses 1 as well as 2.5.
  if (!Number.isInteger(dusQty) || dusQty < 2)
    return ['Isi berapa satuan dalam satu dus, minimal 2!', 'vel-prod-carton-qty']
  return undefined
}

export interface Correction {
  from: number
  to: number
  countedAt: string
  counted: number
  reason: string
  note: string
  operator: string
}

/**
 * The request holds the change and the result together: from 12 to 9 gives a qty of -3 and a
 * newStockExact of 9.
 */
export function correctionRequest(product: ProductRecord, correction: Correction): StockMutationRequest {
  const { from, to, countedAt, counted, note, operator } = correction
  const reason = [correction.reason || 'Koreksi stok manual', note].filter(Boolean).join(' — ')
  return {
    type: 'ADJUST',
    productId: product.id,
    qty: to - from,
    newStockExact: to,
    countedAt,
    counted,
    costPrice: product.costPrice,
    sellPrice: product.price,
    reason,
    note: `Koreksi Stok Manual (${from} → ${to}): ${reason}`,
    operator,
  }
}
