import { dedupeById, findProduct, isNamedBy, ProductModel, type ProductRecord } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { loadList, replaceCopies, writeMirrorSoon } from '../disk/page_lists.js'
import { ListBaseline } from '../disk/writing/list_baseline.js'
import { applyChange } from '../disk/writing/record_change.js'
import { takeStockTurn } from '../disk/writing/stock_turn.js'
import type { WritePlan } from '../disk/writing/write_records.js'
import { inventoryStore } from '../live/inventory_store.js'
import { pos } from '../state/pos.js'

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
          (category === '' || category === 'Semua' || product.category === category) && isNamedBy(product, text),
      ),
    )
  }

  async getLowStockProducts(threshold?: number): Promise<ProductModel[]> {
    const products = await this.getAll()
    return products.filter(({ stock, minStock }) => stock <= (threshold ?? minStock))
  }

  /** A model fills in tiers that its record lacks, so only what has been changed in it goes over the record. */
  async save(model: ProductModel): Promise<boolean> {
    const after = model.toJSON()
    const { success } = await pos.updateRecords(['products'], async (stored) => {
      const record = await stored.get('products', model.id)
      const product = record ? applyChange(record, { before: new ProductModel(record).toJSON(), after }) : after
      return { products: [{ ...product, synced: false }] }
    })
    return success
  }

  /** Takes over the catalogue of the backend. What it hasn't seen or doesn't know of a product stays. */
  saveAll(products: readonly ProductRecord[]): Promise<boolean> {
    return takeStockTurn(async () => {
      const shown = new ListBaseline('products', pos.products)
      const stored = await this.idb.getAll('products')
      const known = new Map(stored.map((product) => [product.id, product]))
      const unsent = stored.filter(({ synced }) => synced === false)
      const taken = products.map((product) => ({ ...known.get(product.id), ...product }))
      const saved = await this.idb.setAll('products', dedupeById([...unsent, ...taken]))
      if (saved) await this.#load(shown)
      return saved
    })
  }

  /** Shows products that an atomic save of `posDB` has written. */
  mirrorPersistedProducts(records: readonly ProductRecord[]): void {
    if (records.length === 0) return
    try {
      const { products } = pos
      products.push(...replaceCopies(products, records))
      this.idb.remember('products', records)
      inventoryStore.setProducts(products)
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
  async adjustStock(id: string, delta: number): Promise<number | null> {
    let stock: number | null = null
    const plan: WritePlan = async (stored) => {
      const product = await stored.get('products', id)
      if (!product) return {}
      stock = Math.max(0, product.stock + delta)
      return { products: [{ ...product, stock, updatedAt: new Date().toISOString() }] }
    }
    const { success } = await pos.updateRecords(['products'], plan, { markDirty: false })
    return success ? stock : null
  }

  async #records(): Promise<ProductRecord[]> {
    await this.waitForCleanSlate()
    return this.idb.getAll('products')
  }

  /** What the page changes in the products meanwhile stays. */
  async #load(shown = new ListBaseline('products', pos.products)): Promise<void> {
    try {
      const stored = await loadList(this.idb, 'products')
      const products = shown.carryChanges(pos.products, stored)
      pos.products = products
      inventoryStore.setProducts(products)
    } catch (error) {
      console.error('[ProductDao] Gagal sync seluruh produk ke localStorage:', error)
    }
  }
}

export const productDao = new ProductDao()

function toModels(products: readonly ProductRecord[]): ProductModel[] {
  return products.map((product) => new ProductModel(product))
}

function toModel(product: ProductRecord | undefined): ProductModel | null {
  return product ? new ProductModel(product) : null
}
