import { findProduct, type ProductRecord, toTrimmedText } from '../../domain/index.js'
import { pos } from '../state/pos.js'
import { effectiveStoreId, ensureStoreScopedId, productIdGenerator } from '../state/scoped_ids.js'
import { createProduct, type ProductFields, updateProduct } from './product_fields.js'

/** The catalogue as one save is about to change it. The page's own products stay as they are, but for their ids. */
export class ProductDraft {
  /** Whether a listed product has been given its store's id, which only a save of the list can store. */
  hasRenamed = false

  /** A renamed product stands under its former id too, which later requests may still use. */
  readonly #listed = new Map(pos.products.map((product) => [product.id, product]))
  readonly #edited = new Map<string, ProductRecord>()
  #nextId: (() => string) | undefined

  /** New products and changed copies. */
  get edited(): ProductRecord[] {
    return [...this.#edited.values()]
  }

  get createdIds(): string[] {
    return [...this.#edited.keys()].filter((id) => !this.#listed.has(id))
  }

  upsert(fields: ProductFields): ProductRecord {
    const storeId = effectiveStoreId(pos)
    const id = toTrimmedText(fields.id)
    const existing = this.#edited.get(id) ?? this.find(id, undefined, storeId)
    if (existing) {
      updateProduct(existing, fields, storeId)
      return this.put(existing)
    }
    this.#nextId ??= productIdGenerator(pos, storeId)
    return this.put(createProduct(fields, this.#nextId(), storeId))
  }

  put(product: ProductRecord): ProductRecord {
    this.#edited.set(product.id, product)
    return product
  }

  /** The edited product, or a copy of the listed one. */
  find(id: string | undefined, barcode: string | undefined, storeId: string): ProductRecord | undefined {
    const product =
      this.#edited.get(id ?? '') ??
      this.#listed.get(id ?? '') ??
      (barcode ? findProduct([...this.edited, ...pos.products], undefined, barcode) : undefined)
    return product && (this.#edited.get(product.id) ?? { ...this.#withStoreId(product, storeId) })
  }

  #withStoreId(product: ProductRecord, storeId: string): ProductRecord {
    const id = ensureStoreScopedId(pos, product.id, 'PRD', storeId)
    if (this.#listed.has(id) || this.#edited.has(id)) return product
    this.#listed.set(id, Object.assign(product, { id, storeId }))
    this.hasRenamed = true
    return product
  }
}
