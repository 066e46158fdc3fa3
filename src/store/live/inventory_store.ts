/*
 * Serves product lookups, search and stock corrections from one array that it shares with `pos`.
 * Lists come in through `#adopt`, which normalises new records and hands the resulting array back
 * to `pos`, so comparing the two references is enough to see whether either side has replaced its
 * list. `getProducts` makes that comparison; the lookups by id, barcode and search text use the
 * list at hand and turn to it only when that list is empty. Subscribers hear of new lists set
 * here, stock corrections and deletions.
 */
import {
  normalizeProductRecord,
  ProductModel,
  type ProductRecord,
  STORAGE_KEYS,
  toFiniteNumber,
  toTrimmedText,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { readJson } from '../disk/key_value.js'
import { ObservableStore } from './observable.js'

const LOW_STOCK = 5

export interface InventoryState {
  products: ProductRecord[]
  totalProducts: number
  searchQuery: string
  selectedCategory: string | null
  categories: string[]
}

/** The catalogue as screens and the till read it. Its list is that of `pos`, whoever of the two got it. */
export class InventoryStore extends ObservableStore<InventoryState> {
  products: ProductRecord[] = []
  searchQuery = ''
  selectedCategory: string | null = null

  constructor(products: ProductRecord[] = []) {
    super('InventoryStore')
    this.#adopt(products.length > 0 ? products : (lookup('pos')?.products ?? []))
  }

  getState(): InventoryState {
    // The array is a copy, but its records are the live ones.
    return {
      products: [...this.products],
      totalProducts: this.products.length,
      searchQuery: this.searchQuery,
      selectedCategory: this.selectedCategory,
      categories: this.getCategories(),
    }
  }

  setProducts(products: ProductRecord[]): ProductRecord[] {
    // Anything but an array is ignored, without telling subscribers.
    if (!Array.isArray(products)) return this.products
    this.#adopt(products)
    this.notify()
    return this.products
  }

  loadProducts(products: ProductRecord[]): ProductRecord[] {
    return this.setProducts(products)
  }

  getProducts(): ProductRecord[] {
    const pos = lookup('pos')
    if (pos) {
      // An empty list of `pos` is an empty catalogue, whatever the mirror still holds.
      if (pos.products !== this.products) this.#adopt(pos.products)
    } else if (this.products.length === 0) {
      const mirrored = readJson(STORAGE_KEYS.PRODUCTS)
      if (Array.isArray(mirrored) && mirrored.length > 0) this.setProducts(mirrored)
    }
    return this.products
  }

  getActiveProducts(): ProductRecord[] {
    return this.getProducts().filter(isActive)
  }

  getProductById(id: string): ProductRecord | undefined {
    // Finds deleted products too, unlike the barcode lookup.
    return this.#filledList().find((product) => product.id === String(id))
  }

  getProductByBarcode(code?: string | null): ProductRecord | undefined {
    const barcode = toTrimmedText(code)
    // Otherwise a blank scan could match a product whose barcode is blank.
    if (!barcode) return undefined
    return this.#filledList().find((product) => product.barcode === barcode && isActive(product))
  }

  getCategories(): string[] {
    const categories = new Set<string>()
    // Reads the list as it stands. `getState` calls this after copying `products`, and a
    // `getProducts` here could swap the list in between.
    for (const { isActive, category } of this.products) if (isActive && category) categories.add(category)
    return [...categories]
  }

  search(query = '', category: string | null = null): ProductRecord[] {
    // Query and category stay in the store, so `getFilteredProducts` can repeat the search later.
    // It lowercases the product texts alone and relies on the query being lowercase already.
    this.searchQuery = query.toLowerCase().trim()
    this.selectedCategory = category || null
    return this.getFilteredProducts()
  }

  getFilteredProducts(): ProductRecord[] {
    const { searchQuery, selectedCategory } = this
    return this.#filledList().filter(
      (product) =>
        isActive(product) &&
        (selectedCategory === null || product.category === selectedCategory) &&
        [product.name, product.barcode, product.id].some((text) => text.toLowerCase().includes(searchQuery)),
    )
  }

  getLowStockProducts(threshold = LOW_STOCK): ProductRecord[] {
    // A threshold of 0 counts as none given and becomes 5.
    const limit = toFiniteNumber(threshold) || LOW_STOCK
    return this.products.filter((product) => isActive(product) && product.stock <= limit)
  }

  /** Corrects the number only. Whatever moves goods goes through the stock ledger. */
  updateStock(id: string, amount: number, absolute = false): ProductRecord | undefined {
    const product = this.getProducts().find((candidate) => candidate.id === String(id))
    if (!product) return undefined
    // Changes the record in place, so `pos` has the new number before it saves. From 12, an amount
    // of -2 gives 10; with `absolute`, 7 gives 7.
    product.stock = toFiniteNumber(amount) + (absolute ? 0 : product.stock)
    lookup('pos')?.saveProducts()
    this.notify()
    return product
  }

  updateProductStock(id: string, amount: number, absolute = false): ProductRecord | undefined {
    return this.updateStock(id, amount, absolute)
  }

  /** Takes the product out of sight; it is back with the next list unless `pos` loses it too. */
  deleteProduct(id: string): boolean {
    const remaining = this.products.filter((product) => product.id !== String(id))
    if (remaining.length === this.products.length) return false
    // A new array, no longer the one of `pos`. That difference is what brings the product back at
    // the next `getProducts`.
    this.products = remaining
    this.notify()
    return true
  }

  #filledList(): ProductRecord[] {
    return this.products.length > 0 ? this.products : this.getProducts()
  }

  #adopt(products: ProductRecord[]): void {
    const pos = lookup('pos')
    // Normalising thousands of records again, or just walking them, would hold up every sale.
    if (products === this.products && products === pos?.products) return
    // Records already in the list are recognised by identity and kept as the same objects.
    const normalized = new Set(this.products)
    const records = new Map((pos ?? this).products.map((record) => [record.id, record]))
    this.products = products.map((product) => {
      // A model lacks fields of its record, and fills in prices that the record doesn't have.
      const record = product instanceof ProductModel ? (records.get(product.id) ?? product) : product
      return normalized.has(record) ? record : normalizeProductRecord(record)
    })
    // Without this, the references would differ and each `getProducts` would adopt again.
    if (pos) pos.products = this.products
  }
}

export const inventoryStore = new InventoryStore()

function isActive(product: ProductRecord): boolean {
  return product.isActive
}
