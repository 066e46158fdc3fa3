import type { ProductRecord } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'

/** The ids of the chosen products. What is ticked in the inventory is what the label dialog prints, and the other way round. */
export const selectedInventoryIds = new Set<string>()

export function getSelectedProductsList(): ProductRecord[] {
  return pos.products.filter(({ id }) => selectedInventoryIds.has(id))
}

export function replaceSelection(ids: Iterable<string>): void {
  const chosen = [...ids]
  selectedInventoryIds.clear()
  for (const id of chosen) selectedInventoryIds.add(id)
}
