/*
 * Estimates how many days the stock lasts by dividing it by the pieces sold per selling day, for
 * each product and for the whole shop. For the products, sold pieces are first gathered under one
 * key per line; each product then collects what lies under its own keys, and coverOf turns stock
 * and rate into days, status and label. Both ways end in gradeOf, so a product and the shop are
 * judged by the same limits.
 */
import {
  normalizeDateKey,
  type ProductRecord,
  plainQuantity,
  sumBy,
  type TransactionRecord,
} from '../../domain/index.js'
import type { Tone } from '../../shell/page_elements.js'
import { getFilteredTransactions } from '../data/filters.js'
import { dashboardData } from '../data/state.js'
import { piecesSold } from './sale_money.js'

/* How long the stock lasts at the rate of the period's sales (DSI). Days without a sale don't count. */

export type DsiStatus = 'kritis' | 'menipis' | 'optimal' | 'overstock' | 'unsold'

export interface ProductDsiRow extends ProductRecord {
  totalSold: number
  periodDays: number
  dailyRate: number
  /** 0 without stock, infinite without sales. */
  dsiDays: number
  statusKey: DsiStatus
  statusLabel: string
  badgeClass: Tone
}

/**
 * The first grade whose limit isn't exceeded is taken, so the limits must rise from top to bottom.
 * A limit belongs to its own grade: 7 days are Menipis, 7.1 are Optimal, and more than 21 fall to
 * OVERSTOCK.
 */
const GRADES = [
  { upTo: 3, key: 'kritis', name: 'Kritis', tone: 'bad' },
  { upTo: 7, key: 'menipis', name: 'Menipis', tone: 'warn' },
  { upTo: 21, key: 'optimal', name: 'Optimal', tone: 'ok' },
] as const

const OVERSTOCK = { key: 'overstock', name: 'Overstock', tone: 'info' } as const

/** The same limit for every product, whatever its own minimum. */
export function isLowOnStock({ stock }: ProductRecord): boolean {
  return stock <= 5
}

export function listedProducts(): ProductRecord[] {
  // Only an explicit false takes a product off the list; a missing flag counts as active.
  return dashboardData.products.filter(({ isActive }) => isActive !== false)
}

export function calculateProductDSI(
  products: readonly ProductRecord[] = listedProducts(),
  sales: readonly TransactionRecord[] = getFilteredTransactions(),
): ProductDsiRow[] {
  // At least 1, so that a period without sales doesn't divide by 0.
  const periodDays = Math.max(1, new Set(sales.map(({ date }) => date)).size)
  const ids = new Set(products.map(({ id }) => id))
  // Empty barcodes must stay out: a line with neither id nor barcode would match one, get an empty
  // key instead of its name, and not be counted.
  const barcodes = new Set(products.map(({ barcode }) => barcode).filter(Boolean))
  const sold = new Map<string, number>()
  for (const { id = '', barcode = '', name, qty } of sales.flatMap(({ items }) => items)) {
    // A till may know a product that another till has entered too by an id of its own.
    const key = !ids.has(id) && barcodes.has(barcode) ? barcode : id || barcode || name
    if (key) sold.set(key, (sold.get(key) ?? 0) + qty)
  }
  return products.map((product) => {
    const { id, barcode, name } = product
    // The set keeps a product whose id is also its barcode from being counted twice. A key that is
    // empty or has no sales gives an empty list, which flatMap drops.
    const totals = [...new Set([id, barcode])].flatMap((key) => (key && sold.get(key)) || [])
    // Pieces under the id and under the barcode are added, so 6 and 2 make 8. The name is asked
    // only when neither of them has sales.
    const totalSold = plainQuantity(totals.length > 0 ? sumBy(totals, (total) => total) : (sold.get(name) ?? 0))
    // 20 pieces on 4 different dates make 5 a day; a stock of 30 then lasts 6 days and is Menipis.
    const dailyRate = totalSold / periodDays
    return { ...product, totalSold, periodDays, dailyRate, ...coverOf(product.stock, dailyRate) }
  })
}

/** The whole shop's days of stock, in words. */
export function describeStoreCover(
  products: readonly ProductRecord[],
  sales: readonly TransactionRecord[],
): { days: string; status: string } {
  if (products.length === 0) return { days: '0.0 Hari', status: 'Belum Ada SKU' }
  // A stock below 0 counts as 0, so that it doesn't eat up the stock of other products: 5 and -3
  // make 5.
  const stock = sumBy(products, (product) => Math.max(0, product.stock))
  if (stock === 0) return { days: '0.0 Hari', status: 'Stok Habis' }

  // Equal texts are dropped first, so each is normalised once. The second set is still needed,
  // because two different texts can name the same day.
  const dates = new Set(sales.map(({ date, createdAt }) => date || createdAt))
  const sellingDays = new Set([...dates].map(normalizeDateKey).filter(Boolean)).size
  const dailyRate = piecesSold(sales) / Math.max(1, sellingDays)
  if (dailyRate <= 0) return { days: '∞ Hari', status: 'Belum Terjual' }
  const days = stock / dailyRate
  return { days: `${days.toFixed(1)} Hari`, status: gradeOf(days).name }
}

function coverOf(
  stock: number,
  dailyRate: number,
): Pick<ProductDsiRow, 'dsiDays' | 'statusKey' | 'statusLabel' | 'badgeClass'> {
  // Stock is tested before sales: a product that has neither is shown as sold out, not as unsold.
  if (stock <= 0) return { dsiDays: 0, statusKey: 'kritis', statusLabel: 'Habis (0 Hari)', badgeClass: 'bad' }
  if (dailyRate <= 0) {
    return { dsiDays: Number.POSITIVE_INFINITY, statusKey: 'unsold', statusLabel: 'Belum Terjual', badgeClass: 'plain' }
  }
  const dsiDays = stock / dailyRate
  const { key, name, tone } = gradeOf(dsiDays)
  return { dsiDays, statusKey: key, statusLabel: `${name} (${dsiDays.toFixed(1)} Hr)`, badgeClass: tone }
}

function gradeOf(days: number) {
  return GRADES.find(({ upTo }) => days <= upTo) ?? OVERSTOCK
}
