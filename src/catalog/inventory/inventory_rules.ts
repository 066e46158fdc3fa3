import { compareNames, isNamedBy, type ProductRecord, toFiniteNumber } from '../../domain/index.js'

export const SORT_COLUMNS = ['name', 'price', 'stock'] as const

type Order = (a: ProductRecord, b: ProductRecord) => number

const RISING = new Map<string, Order>([
  ['name', (a, b) => compareNames(a.name, b.name)],
  ['price', (a, b) => toFiniteNumber(a.price) - toFiniteNumber(b.price)],
  ['stock', (a, b) => toFiniteNumber(a.stock) - toFiniteNumber(b.stock)],
])

/** A status other than "active" and "inactive" takes both. */
export function filterInventory(products: readonly ProductRecord[], query: string, status: string): ProductRecord[] {
  const text = query.trim().toLowerCase()
  return products.filter((product) => status !== (product.isActive ? 'inactive' : 'active') && isNamedBy(product, text))
}

/** A sorted copy, by a key such as "price-desc"; an unknown key leaves the order. */
export function sortInventoryList(products: readonly ProductRecord[], key: string): ProductRecord[] {
  const [, column = '', direction] = /^(\w+)-(asc|desc)$/.exec(key) ?? []
  const rising = RISING.get(column)
  if (!rising) return [...products]
  return products.toSorted(direction === 'asc' ? rising : (a, b) => rising(b, a))
}

/** A first click on a head sorts names from A, and figures from the highest; the next one turns it round. */
export function nextSortKey(current: string, column: string): string {
  if (column !== 'price' && column !== 'stock') return current === 'name-asc' ? 'name-desc' : 'name-asc'
  return current === `${column}-desc` ? `${column}-asc` : `${column}-desc`
}
