/*
 * Holds the sort orders of the catalog with their labels, and sorts and filters products by them.
 * The keys of the label table define the valid sort keys, and neither function changes the array
 * it is given.
 */
import { compareNames, type ProductRecord } from '../../domain/index.js'

/**
 * The select lists its options in the order of these keys.
 */
export const SORT_TEXTS = {
  az: 'A ke Z (abjad)',
  za: 'Z ke A (abjad)',
  stockDesc: 'Stok terbanyak',
  stockAsc: 'Stok tersedikit',
  priceAsc: 'Harga termurah',
  priceDesc: 'Harga termahal',
}

export type SortKey = keyof typeof SORT_TEXTS

export const ALL_CATEGORIES = 'all'

/**
 * The order az is left out, since sortProducts falls back to it.
 */
const COMPARISONS: Partial<Record<SortKey, (a: ProductRecord, b: ProductRecord) => number>> = {
  za: (a, b) => compareNames(b.name, a.name),
  stockDesc: (a, b) => b.stock - a.stock,
  stockAsc: (a, b) => a.stock - b.stock,
  priceAsc: (a, b) => a.priceA - b.priceA,
  priceDesc: (a, b) => b.priceA - a.priceA,
}

/**
 * Asks for own keys only, so that inherited names such as "toString" are refused.
 */
export function isSortKey(text: string): text is SortKey {
  return Object.hasOwn(SORT_TEXTS, text)
}

/** A sorted copy; products that are equal keep their order. */
export function sortProducts(products: readonly ProductRecord[], key: SortKey): ProductRecord[] {
  return products.toSorted(COMPARISONS[key] ?? ((a, b) => compareNames(a.name, b.name)))
}

export function productsOfCategory(products: readonly ProductRecord[], category: string): readonly ProductRecord[] {
  // Hands back the given array itself, not a copy, hence the readonly result.
  if (category === ALL_CATEGORIES) return products
  const wanted = category.toLowerCase()
  return products.filter((product) => product.category.toLowerCase() === wanted)
}
