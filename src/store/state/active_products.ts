import type { ProductRecord } from '../../domain/index.js'
import { pos } from './pos.js'

/** What the shop has on offer: a deleted product stays in `pos.products`, since old sales name it. */
export function activeProducts(): ProductRecord[] {
  return pos.products.filter(({ isActive }) => isActive)
}
