import {
  generateRandomToken,
  generateScopedDocumentId,
  isRealStoreId,
  normalizeStoreId,
  type ProductRecord,
  resolveActiveTerminalSlot,
  resolveCurrentStoreId,
  toTrimmedText,
} from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import type { POSStore } from './pos_state.js'

type StoreState = Pick<POSStore, 'settings'>
type CatalogState = Pick<POSStore, 'settings' | 'products'>

/** The store that new records are written for. */
export function effectiveStoreId(pos: StoreState, storeId?: string): string {
  return (
    toTrimmedText(storeId) ||
    toTrimmedText(callGlobal('getEffectiveStoreId')) ||
    resolveCurrentStoreId(pos.settings.storeId)
  )
}

/** The given store, else the one of the settings; it may be a sentinel. */
export function givenStoreId(pos: StoreState, storeId?: string): string {
  return normalizeStoreId(storeId) || normalizeStoreId(pos.settings.storeId)
}

export function generateProductId(pos: CatalogState, storeId?: string, slot = ''): string {
  return productIdGenerator(pos, storeId, slot)()
}

/** Numbers the products of an import on from the end of the catalogue. */
export function productIdGenerator(pos: CatalogState, storeId?: string, slot = ''): () => string {
  const store = givenStoreId(pos, storeId)
  const terminal = /^K\d+$/i.test(slot) ? slot.toUpperCase() : resolveActiveTerminalSlot(pos)
  const prefix = isRealStoreId(store) ? `PRD-${store}-${terminal}` : `PRD-${terminal}`
  const taken = new Set(pos.products.map(({ id }) => id))
  let number = pos.products.length
  return function nextId(): string {
    const id = `${prefix}-${String(++number).padStart(3, '0')}-${generateRandomToken(4)}`
    return taken.has(id) ? nextId() : id
  }
}

/** The id with the store in it, so that the ids of two stores never meet in the backend. */
export function ensureStoreScopedId(pos: StoreState, id: string, prefix = 'PRD', storeId?: string): string {
  const store = givenStoreId(pos, storeId)
  const text = toTrimmedText(id)
  if (!isRealStoreId(store)) return text || generateScopedDocumentId(prefix, '', resolveActiveTerminalSlot(pos))
  if (text.includes(store)) return text
  if (text === '') return `${prefix}-${store}-${resolveActiveTerminalSlot(pos)}-${generateRandomToken()}`
  const hasPrefix = text.toUpperCase().startsWith(`${prefix.toUpperCase()}-`)
  return `${prefix}-${store}-${hasPrefix ? text.slice(prefix.length + 1) : text}`
}

/** Gives a product its store and the id that goes with it, unless another product has that id already. */
export function moveProductToStore(pos: CatalogState, product: ProductRecord, storeId: string): void {
  product.storeId = storeId
  const id = ensureStoreScopedId(pos, product.id, 'PRD', storeId)
  if (!pos.products.some((other) => other.id === id)) product.id = id
}
