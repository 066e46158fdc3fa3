import { findProduct, type ProductRecord, productFinder, toTrimmedText } from '../../domain/index.js'
import { pos } from '../state/pos.js'
import { effectiveStoreId, ensureStoreScopedId, productIdGenerator } from '../state/scoped_ids.js'
import { createProduct, type ProductFields, updateProduct } from './product_fields.js'

const PRICE_FIELDS = ['priceA', 'priceB', 'priceC', 'minQtyB', 'minQtyC', 'autoSwitchTier'] as const

/** The catalogue as one save is about to change it. The page's own products stay as they are, but for their ids. */
export class ProductDraft {
  /** Whether a listed product has been given its store's id, which only a save of the list can store. */
  hasRenamed = false

  readonly createdIds: string[] = []
  /** What somebody sells at another price from now on, also to the customer who stands there. */
  readonly repriced: ProductRecord[] = []

  readonly #findListed = productFinder(pos.products)
  /** A renamed product stands under its former id too, which later requests may still use. */
  readonly #renamed = new Map<string, ProductRecord>()
  readonly #edited = new Map<string, ProductRecord>()
  #nextId: (() => string) | undefined

  /** New products and changed copies. */
  get edited(): ProductRecord[] {
    return [...this.#edited.values()]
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
    const product = createProduct(fields, this.#nextId(), storeId)
    this.createdIds.push(product.id)
    return this.put(product)
  }

  correct(fields: ProductFields): ProductRecord {
    const before = this.#listed(toTrimmedText(fields.id))
    const product = this.upsert(fields)
    if (before && PRICE_FIELDS.some((field) => before[field] !== product[field])) this.repriced.push(product)
    return product
  }

  put(product: ProductRecord): ProductRecord {
    this.#edited.set(product.id, product)
    return product
  }

  /** The edited product, or a copy of the listed one. */
  find(id: string | undefined, barcode: string | undefined, storeId: string): ProductRecord | undefined {
    const product =
      this.#edited.get(id ?? '') ??
      this.#listed(id) ??
      (barcode ? findProduct([...this.edited, ...pos.products], undefined, barcode) : undefined)
    return product && (this.#edited.get(product.id) ?? { ...this.#withStoreId(product, storeId) })
  }

  #listed(id: string | undefined): ProductRecord | undefined {
    return id ? (this.#renamed.get(id) ?? this.#findListed(id)) : undefined
  }

  #withStoreId(product: ProductRecord, storeId: string): ProductRecord {
    const id = ensureStoreScopedId(pos, product.id, 'PRD', storeId)
    if (this.#listed(id) || this.#edited.has(id)) return product
    this.#renamed.set(product.id, product).set(id, product)
    this.hasRenamed = true
    return Object.assign(product, { id, storeId })
  }
}
