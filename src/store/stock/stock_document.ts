import { currentRecords, messageOf, type ProductRecord, type StockMutationRecord } from '../../domain/index.js'
import type { ListRecord } from '../disk/collections.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { takeStockTurn } from '../disk/writing/stock_turn.js'
import { changesOf, type Records, type Refusal, type StoredRecords } from '../disk/writing/write_records.js'
import { posStore } from '../live/cart_store.js'
import { pos } from '../state/pos.js'
import {
  applyMovements,
  type Movement,
  planMovements,
  productIdsOf,
  type StockMovementOptions,
  type StockMutationRequest,
} from './move_stock.js'
import { ProductDraft } from './product_draft.js'
import type { ProductFields } from './product_fields.js'
import { sendMovements, sendProducts } from './send_stock.js'

type DocumentList = 'lpbRecords' | 'wasteRecords' | 'supplierReturns' | 'repackLogs' | 'returns'

export interface StockDocument<List extends DocumentList> extends StockMovementOptions {
  requests?: readonly StockMutationRequest[]
  /** What the movements belong to. It is saved once, also when two tabs try. */
  document?: {
    list: List
    record: ListRecord<List>
    /** For the change of a stored document, such as its void. Without it, any stored record of that id counts. */
    isSaved?: (stored: ListRecord<List>) => boolean
  }
  /** Further new records and changed copies: a debt, its payment, a member, a product. */
  records?: Records
  /** For the reversal of something older: a product that is gone gets its movement, and no stock. */
  allowUnknownProducts?: boolean
  /** For a caller that sends the document itself, or leaves it to the next sync. */
  skipCloudSync?: boolean
}

export interface DocumentTools {
  /**
   * Updates the product with that id, or creates one, as part of this save. Requests may name the answer's id, and
   * further fields (a promotion, a carton) may be set on the answer. Stock moves by requests only.
   */
  upsert(fields: ProductFields): ProductRecord
  /** `upsert` for a form about one product: a price that is corrected there holds for the cart too. */
  correct(fields: ProductFields): ProductRecord
}

export type StockDocumentResult =
  | {
      success: true
      /** One for each request, in their order. */
      mutations: StockMutationRecord[]
      /** The moved and the edited products, as `pos` holds them. */
      products: ProductRecord[]
    }
  | { success: false; error: string; alreadySaved: boolean }

const ALREADY_SAVED = 'Dokumen sudah pernah disimpan.'

/**
 * Saves movements with their stock and all that belongs to them in one transaction, then shows them in `pos` and sends
 * them off. After a failure nothing has changed. `build` runs when every earlier sale and document shows in `pos`: it
 * reads there, changes only copies, may give way in long work, and may refuse with `{ error }`.
 */
export async function saveStockDocument<List extends DocumentList>(
  build: (tools: DocumentTools) => StockDocument<List> | Refusal | Promise<StockDocument<List> | Refusal>,
): Promise<StockDocumentResult> {
  await pos.loaded.documents
  try {
    return await takeStockTurn(async () => {
      const catalog = new ProductDraft()
      const built = await build({
        upsert: (fields) => catalog.upsert(fields),
        correct: (fields) => catalog.correct(fields),
      })
      return 'error' in built ? refused(built.error) : save(built, catalog)
    })
  } catch (error) {
    console.error('[Logistics] Gagal menyimpan dokumen stok:', error)
    return refused(messageOf(error))
  }
}

async function save<List extends DocumentList>(
  built: StockDocument<List>,
  catalog: ProductDraft,
): Promise<StockDocumentResult> {
  for (const product of built.records?.products ?? []) catalog.put(product)
  const movements = planMovements(built.requests ?? [], built, catalog)
  if (catalog.hasRenamed) void pos.saveProducts()
  const unknown = movements.find(({ product }) => !product)?.mutation
  if (unknown && !built.allowUnknownProducts) {
    return refused(`Produk "${unknown.barcode || unknown.productId}" tidak ditemukan.`)
  }

  const saved = await write(built, catalog.edited, movements)
  if (!saved.success) return refused(saved.error)

  bringToFront(catalog.createdIds)
  if (catalog.repriced.length > 0) posStore.takePricesOf(catalog.repriced)
  const mutations = movements.map(({ mutation }) => mutation)
  const edited = currentRecords(pos.products, catalog.edited)
  const moved = currentRecords(pos.products, applyMovements(movements).products)
  if (!built.skipCloudSync) {
    if (edited.length > 0) void sendProducts(edited)
    void sendMovements(mutations, moved)
  }
  return { success: true, mutations, products: [...new Set([...moved, ...edited])] }
}

function write<List extends DocumentList>(
  { document, records }: StockDocument<List>,
  edited: readonly ProductRecord[],
  movements: readonly Movement[],
) {
  const mutations = movements.map(({ mutation }) => mutation).reverse()
  const changes = changesOf(indexedDbHelper, {
    ...records,
    ...(document && { [document.list]: [document.record, ...(records?.[document.list] ?? [])] }),
    products: edited,
    mutations: [...mutations, ...(records?.mutations ?? [])],
  })
  return pos.updateRecords(['products', ...changes.fields], async (stored) => {
    if (document && (await isSaved(document, stored))) return { error: ALREADY_SAVED }
    const changed = await changes.plan(stored)
    if ('error' in changed) return changed
    const products = await stored.getMany('products', productIdsOf(movements))
    for (const product of changed.products ?? []) products.set(product.id, product)
    const moved = applyMovements(movements, products)
    if (moved.shortage) return { error: moved.shortage }
    for (const product of moved.products) products.set(product.id, product)
    return { ...changed, products: [...products.values()] }
  })
}

async function isSaved<List extends DocumentList>(
  { list, record, isSaved = () => true }: NonNullable<StockDocument<List>['document']>,
  stored: StoredRecords,
): Promise<boolean> {
  const copy = await stored.get(list, record.id)
  return copy !== undefined && isSaved(copy)
}

/** The catalogue shows the product that was created last first. */
function bringToFront(ids: readonly string[]): void {
  if (ids.length === 0) return
  const ranks = new Map(ids.map((id, index) => [id, index]))
  pos.products.sort((a, b) => (ranks.get(b.id) ?? -1) - (ranks.get(a.id) ?? -1))
}

function refused(error: string): StockDocumentResult {
  return { success: false, error, alreadySaved: error === ALREADY_SAVED }
}
