import { type ProductModel, toPlainRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { productDao } from './product_dao.js'
import { supabaseDatasource } from './rest_datasource.js'

/** The catalogue as screens reach it. */
export class ProductRepository {
  readonly productDao: typeof productDao
  readonly supabaseDatasource: typeof supabaseDatasource

  constructor(dao = productDao, datasource = supabaseDatasource) {
    this.productDao = dao
    this.supabaseDatasource = datasource
  }

  getProducts(): Promise<ProductModel[]> {
    return this.productDao.getAll()
  }

  getProductById(id: string): Promise<ProductModel | null> {
    return this.productDao.getById(id)
  }

  getProductByBarcode(code: string): Promise<ProductModel | null> {
    return this.productDao.getByBarcode(code)
  }

  searchProducts(query: string, category?: string): Promise<ProductModel[]> {
    return this.productDao.search(query, category)
  }

  saveProduct(product: ProductModel): Promise<boolean> {
    return this.productDao.save(product)
  }

  deleteProduct(id: string): Promise<boolean> {
    return this.productDao.delete(id)
  }

  /** Answers the new stock. With a store id the backend hears of it soon, by the sync, or it would be counted twice. */
  async adjustStock(id: string, delta: number, storeId?: string): Promise<number | null> {
    const stock = await this.productDao.adjustStock(id, delta)
    if (stock !== null && storeId) callGlobal('triggerBackgroundSync')
    return stock
  }

  /** Answers how many products the backend has. The sync's own pull takes them: it knows what is newer here. */
  async syncFromCloud(storeId: string): Promise<number> {
    try {
      const rows = await this.supabaseDatasource.fetchProducts(storeId)
      const products = rows.filter((row) => toPlainRecord(row).name)
      const isTaken = products.length > 0 && (await callGlobal('pullStoreCatalogAndLpbFromCloud', undefined, storeId))
      return isTaken ? products.length : 0
    } catch (error) {
      console.error('[ProductRepository] Gagal sinkronisasi produk dari cloud:', error)
      return 0
    }
  }
}

export const productRepository = new ProductRepository()
