import { dedupeById, findProduct, ProductModel, type ProductRecord, toFiniteNumber } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { ListBaseline } from '../disk/list_baseline.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { loadList, pageList, replaceCopies, writeMirrorSoon } from '../disk/page_lists.js'
import { applyChange } from '../disk/record_change.js'
import { takeStockTurn } from '../disk/stock_turn.js'

type ProductCopies = ReadonlyMap<string, ProductRecord>

/** The stored products, with their copies in `pos` and the mirror. */
export class ProductDao {
  readonly storeName = 'products'
  readonly idb: typeof indexedDbHelper

  constructor(idb = indexedDbHelper) {
    this.idb = idb
  }

  /** A store that is about to be wiped must not be read. */
  async waitForCleanSlate(): Promise<void> {
    await lookup('AppBootstrapService')?.waitForCleanSlate()
  }

  async getAll(): Promise<ProductModel[]> {
    return toModels(await this.#records())
  }

  async getById(id: string): Promise<ProductModel | null> {
    await this.waitForCleanSlate()
    return toModel(await this.idb.get('products', id))
  }

  async getByBarcode(code: string): Promise<ProductModel | null> {
    return toModel(findProduct(await this.#records(), undefined, code))
  }

  async search(query: string, category = ''): Promise<ProductModel[]> {
    const text = query.trim().toLowerCase()
    const products = await this.#records()
    return toModels(
      products.filter(
        (product) =>
          (category === '' || category === 'Semua' || product.category === category) &&
          (product.name.toLowerCase().includes(text) || product.barcode.toLowerCase().includes(text)),
      ),
    )
  }

  async getLowStockProducts(threshold?: number): Promise<ProductModel[]> {
    const products = await this.getAll()
    return products.filter(({ stock, minStock }) => stock <= (threshold ?? minStock))
  }

  /** What the model lacks of its record, such as the picture, stays. */
  save(product: ProductModel): Promise<boolean> {
    return takeStockTurn(async () =>
      this.#put({ ...(await this.idb.get('products', product.id)), ...product.toJSON() }),
    )
  }

  /** Takes over the catalogue of the backend. What it hasn't seen or doesn't know of a product stays. */
  saveAll(products: readonly ProductRecord[]): Promise<boolean> {
    return takeStockTurn(async () => {
      const shown = new ListBaseline('products', pageList('products'))
      const stored = await this.idb.getAll('products')
      const known = new Map(stored.map((product) => [product.id, product]))
      const unsent = stored.filter(({ synced }) => synced === false)
      const taken = products.map((product) => ({ ...known.get(product.id), ...product }))
      const saved = await this.idb.setAll('products', dedupeById([...unsent, ...taken]))
      if (saved) await this.#load(shown)
      return saved
    })
  }

  /** Shows products that an atomic save has written. What the page has changed in them since the given copies stays. */
  mirrorPersistedProducts(records: readonly ProductRecord[], copies?: ProductCopies): void {
    if (records.length === 0) return
    try {
      const products = pageList('products')
      const mergeEdits = (saved: ProductRecord, shown: ProductRecord) => withEdits(saved, shown, copies?.get(saved.id))
      products.push(...replaceCopies(products, records, mergeEdits))
      this.idb.remember('products', records)
      lookup('inventoryStore')?.setProducts(products)
      writeMirrorSoon('products', products)
    } catch (error) {
      console.error('[ProductDao] Gagal mirror produk ke localStorage:', error)
    }
  }

  /** Brings the stored products into `pos` and the mirror, or fills an empty store from the mirror. */
  syncAllToLocalStorage(): Promise<void> {
    return takeStockTurn(() => this.#load())
  }

  delete(id: string): Promise<boolean> {
    return this.idb.delete('products', id)
  }

  /** Answers the new stock, or nothing when it couldn't be changed. */
  adjustStock(id: string, delta: number): Promise<number | null> {
    return takeStockTurn(async () => {
      const product = await this.idb.get('products', id)
      if (!product) return null
      const stock = Math.max(0, toFiniteNumber(product.stock) + delta)
      return (await this.#put({ ...product, stock, updatedAt: new Date().toISOString() })) ? stock : null
    })
  }

  async #records(): Promise<ProductRecord[]> {
    await this.waitForCleanSlate()
    return this.idb.getAll('products')
  }

  async #put(product: ProductRecord): Promise<boolean> {
    const saved = await this.idb.put('products', product)
    if (saved) this.mirrorPersistedProducts([product])
    return saved
  }

  /** What the page changes in the products meanwhile stays. */
  async #load(shown = new ListBaseline('products', pageList('products'))): Promise<void> {
    try {
      const stored = await loadList(this.idb, 'products')
      const products = shown.carryChanges(pageList('products'), stored)
      const pos = lookup('pos')
      if (pos) pos.products = products
      lookup('inventoryStore')?.setProducts(products)
    } catch (error) {
      console.error('[ProductDao] Gagal sync seluruh produk ke localStorage:', error)
    }
  }
}

export const productDao = new ProductDao()

/** How the page shows these products now. */
export function copyShownProducts(ids: ReadonlySet<string>): ProductCopies {
  const shown = pageList('products').filter(({ id }) => ids.has(id))
  return new Map(shown.map((product) => [product.id, { ...product }]))
}

function withEdits(saved: ProductRecord, shown: ProductRecord, before?: ProductRecord): ProductRecord {
  if (!before) return saved
  return { ...applyChange(saved, { before, after: shown }), stock: saved.stock + shown.stock - before.stock }
}

function toModels(products: readonly ProductRecord[]): ProductModel[] {
  return products.map((product) => new ProductModel(product))
}

function toModel(product: ProductRecord | undefined): ProductModel | null {
  return product ? new ProductModel(product) : null
}
