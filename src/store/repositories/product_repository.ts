import { normalizeProductRecord, type ProductModel } from '../../domain/index.js'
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

  /** Answers the new stock. With a store id the backend is told as well. */
  async adjustStock(id: string, delta: number, storeId?: string): Promise<number | null> {
    const stock = await this.productDao.adjustStock(id, delta)
    if (stock !== null && storeId) {
      this.supabaseDatasource.applyStockDelta(storeId, id, delta).catch((error) => {
        console.warn('[ProductRepository] Gagal mengirim perubahan stok:', error)
      })
    }
    return stock
  }

  /** Answers how many products the backend has. */
  async syncFromCloud(storeId: string): Promise<number> {
    try {
      const rows = await this.supabaseDatasource.fetchProducts(storeId)
      const products = rows.map((row) => normalizeProductRecord(row, storeId))
      return products.length > 0 && (await this.productDao.saveAll(products)) ? products.length : 0
    } catch (error) {
      console.error('[ProductRepository] Gagal sinkronisasi produk dari cloud:', error)
      return 0
    }
  }
}

export const productRepository = new ProductRepository()
