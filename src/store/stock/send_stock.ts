import type { ProductRecord, StockMutationRecord } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'

/** Sends each movement with its product. What doesn't arrive stays unsent, and the next sync takes it along. */
export async function sendMovements(
  mutations: readonly StockMutationRecord[],
  products: readonly ProductRecord[],
): Promise<void> {
  try {
    const push = lookup('syncStockMutationToCloud')
    if (push) {
      const productsById = new Map(products.map((product) => [product.id, product]))
      await Promise.all(mutations.map((mutation) => push(mutation, productsById.get(mutation.productId))))
    } else if (products.length > 0) {
      await callGlobal('syncProductsStockToCloud', products)
    }
  } catch (error) {
    console.error('[Logistics] Gagal sinkronisasi mutasi ke cloud:', error)
  }
}

/** Sends new and edited products in one push. */
export async function sendProducts(products: readonly ProductRecord[]): Promise<void> {
  try {
    const push = callGlobal('syncProductsStockToCloud', products)
    callGlobal('triggerBackgroundSync', 800)
    await push
  } catch (error) {
    console.error('[Logistics] Gagal sinkronisasi produk ke cloud:', error)
  }
}
