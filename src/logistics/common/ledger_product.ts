import { findProduct, type ProductRecord, successorOf } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { effectiveStoreId, ensureStoreScopedId } from '../../store/state/scoped_ids.js'

/** The ledger gives a product its store's id as it moves it, and a document has to name it by that one. */
export function ledgerProductId(productId: string, storeId: string): string {
  const scoped = ensureStoreScopedId(pos, productId, 'PRD', effectiveStoreId(pos, storeId))
  return findProduct(pos.products, productId) && !findProduct(pos.products, scoped) ? scoped : productId
}

export function productOnShelf(id?: string, barcode?: string): ProductRecord | undefined {
  const named = findProduct(pos.products, id, barcode)
  return named && successorOf(named, pos.products)
}

/** The product as it is at this moment; a sale or a pull may have come between the press and the save. */
export function currentProduct(product: ProductRecord): ProductRecord {
  return findProduct(pos.products, product.id) ?? product
}
