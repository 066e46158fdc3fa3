import { findProduct, type ProductRecord, toTrimmedText } from '../../domain/index.js'
import { pos } from '../state/pos.js'
import { effectiveStoreId, generateProductId, moveProductToStore } from '../state/scoped_ids.js'
import { createProduct, type ProductFields, updateProduct } from './product_fields.js'
import { sendProducts } from './send_stock.js'

/**
 * Updates the product with that id, or creates one under a new id, and answers before it is written.
 * A dialog uses the `upsert` of `saveStockDocument` instead, which can be awaited.
 */
export function upsertProduct(fields: ProductFields = {}): ProductRecord {
  const product = writeProduct(fields, effectiveStoreId(pos))
  void pos.saveProducts()
  const listed = findProduct(pos.products, product.id) ?? product
  void sendProducts([listed])
  return listed
}

function writeProduct(fields: ProductFields, storeId: string): ProductRecord {
  const existing = findProduct(pos.products, toTrimmedText(fields.id))
  if (existing) {
    moveProductToStore(pos, existing, storeId)
    updateProduct(existing, fields, storeId)
    return existing
  }
  const product = createProduct(fields, generateProductId(pos, storeId), storeId)
  pos.products.unshift(product)
  return product
}
