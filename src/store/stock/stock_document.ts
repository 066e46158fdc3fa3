import type { ProductRecord, StockMutationRecord } from '../../domain/index.js'
import { currentRecords, findProduct } from '../../domain/index.js'
import { takeStockTurn } from '../disk/stock_turn.js'
import type { POSStore } from '../state/pos_state.js'
import { moveStock, type StockMovementOptions, type StockMutationRequest } from './move_stock.js'
import { type StockLedgerResult, saveStock } from './stock_ledger.js'

export interface DocumentSaveAnswer {
  success: boolean
  /** The document had been stored before, with its movements. */
  alreadySaved?: boolean
  error?: string
}

export type StockDocumentResult = DocumentSaveAnswer & StockLedgerResult

/**
 * Writes a document that moves stock: whole, or not at all. `save` is the atomic save of its kind.
 * After a success the caller adds the document to its list and sends the movements off.
 */
export function saveStockDocument(
  pos: POSStore,
  requests: readonly StockMutationRequest[],
  options: StockMovementOptions,
  save: (products: ProductRecord[], mutations: StockMutationRecord[]) => Promise<DocumentSaveAnswer | boolean>,
): Promise<StockDocumentResult> {
  return takeStockTurn(async () => {
    const { mutations, changed } = moveStock(pos, requests, options)
    const products = [...changed.keys()]
    const changes = [...changed].map(([product, before]) => ({ before, after: { ...product } }))
    const answer = await answerOf(() => save(products, mutations))
    if (!answer.success || answer.alreadySaved) {
      takeBack(pos, changes, mutations)
      return { ...answer, products: [], mutations: [] }
    }
    saveStock(pos)
    return { ...answer, products: currentRecords(pos.products, products), mutations }
  })
}

async function answerOf(save: () => Promise<DocumentSaveAnswer | boolean>): Promise<DocumentSaveAnswer> {
  try {
    const answer = await save()
    return typeof answer === 'boolean' ? { success: answer } : answer
  } catch (error) {
    console.error('[Logistics] Gagal menyimpan dokumen stok:', error)
    return { success: false, error: error instanceof Error ? error.message : String(error) }
  }
}

/** What a sale or a pull has changed in the meantime stays. */
function takeBack(
  pos: POSStore,
  changes: readonly { before: ProductRecord; after: ProductRecord }[],
  mutations: readonly StockMutationRecord[],
): void {
  const ids = new Set(mutations.map(({ id }) => id))
  pos.mutations = pos.mutations.filter(({ id }) => !ids.has(id))
  for (const { before, after } of changes) {
    const product = findProduct(pos.products, after.id)
    if (!product) continue
    product.stock += before.stock - after.stock
    if (product.costPrice === after.costPrice) product.costPrice = before.costPrice
    if (product.updatedAt === after.updatedAt) product.updatedAt = before.updatedAt
  }
}
