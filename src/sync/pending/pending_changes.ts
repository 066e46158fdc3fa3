/*
 * Finds out, from this device's own state, whether anything still waits to be sent, and which
 * products have moved in stock. Both stock questions rest on one comparison of the products in
 * memory with the baseline of the store.
 */
import { isRealStoreId, type ProductRecord, resolveCurrentStoreId } from '../../domain/index.js'
import { dirtyFlags, documentFields } from '../../store/disk/collections.js'
import { pos } from '../../store/state/pos.js'
import { wholeStock } from '../rows/product_rows.js'
import { knownBaseline } from '../stock/agreement.js'
import { areProductsDirty, hasUnsent, isDirty } from './unsent.js'

/** Whether the primary still lacks anything of this device. Asks neither the network nor the history. */
export function hasPendingSyncChanges(storeId?: string): boolean {
  return (
    hasUnsent(...documentFields) ||
    pos._kasbonDirty ||
    areProductsDirty() ||
    dirtyFlags.some(isDirty) ||
    hasLocalStockDelta(storeId)
  )
}

export function hasLocalStockDelta(storeId?: string): boolean {
  return productsWithStockDelta(storeId).length > 0
}

export function listStockDeltaProductNames(storeId?: string): string[] {
  return productsWithStockDelta(storeId).map(({ id, name }) => name || id)
}

function productsWithStockDelta(given?: string): ProductRecord[] {
  const storeId = resolveCurrentStoreId(given)
  const baseline = isRealStoreId(storeId) ? knownBaseline(storeId) : undefined
  // Without a real store or a known baseline there is nothing to compare with, so no product
  // counts as moved.
  if (!baseline) return []
  return pos.products.filter((product) => {
    const agreed = baseline.get(product.id)
    // A product that the baseline lacks counts only while it is marked unsent. Stock of 10.4
    // agrees with a baseline of 10.
    return agreed === undefined ? product.synced === false : wholeStock(product) !== agreed
  })
}
