import { formatDateIso, type StockMutationRecord, TransactionModel } from '../../domain/index.js'
import { type GlobalKeys, lookup } from '../../globals.js'
import { pageList, replaceCopies, writeMirrorSoon } from '../disk/page_lists.js'
import { type SaleStockSaveResult, stockLinesOf } from '../disk/sale_stock.js'
import { takeStockTurn } from '../disk/stock_turn.js'
import { copyShownProducts, productDao } from './product_dao.js'
import { transactionDao } from './transaction_dao.js'

export type SaleProcessResult =
  { success: true; transaction: TransactionModel; alreadySaved: boolean } | { success: false; error: string }

type SaleQueue = Pick<GlobalKeys['syncRepository'], 'enqueue'>

/** The way of a sale into the store. */
export class TransactionRepository {
  readonly transactionDao: typeof transactionDao
  readonly productDao: typeof productDao
  readonly #queue: SaleQueue | undefined

  constructor(sales = transactionDao, products = productDao, queue?: SaleQueue) {
    this.transactionDao = sales
    this.productDao = products
    this.#queue = queue
  }

  get syncRepository(): SaleQueue | undefined {
    return this.#queue ?? lookup('syncRepository')
  }

  /** Saves a sale with its stock, whole or not at all. The till prints the receipt itself. */
  async processTransaction(sale: unknown, _options?: { skipPrint?: boolean }): Promise<SaleProcessResult> {
    // Before the turn: until then the sale could be changed, or get a later time than its repetition.
    const model = sale instanceof TransactionModel ? sale : new TransactionModel(sale)
    const saved = await takeStockTurn(() => this.#save(model))
    if (!saved.success) {
      return { success: false, error: saved.error || 'Gagal menyimpan transaksi ke database lokal.' }
    }
    if (!saved.alreadySaved) await this.#enqueue(model)
    return { success: true, transaction: model, alreadySaved: saved.alreadySaved }
  }

  /** Shows stock mutations that an atomic save has written. */
  mirrorStockMutations(records: readonly StockMutationRecord[], mayBeListed = true): void {
    if (records.length === 0) return
    try {
      const mutations = pageList('mutations')
      mutations.unshift(...(mayBeListed ? replaceCopies(mutations, records) : records))
      this.transactionDao.idb.remember('mutations', records)
      writeMirrorSoon('mutations', mutations)
    } catch (error) {
      console.error('[TransactionRepository] Gagal memperbarui mirror mutasi stok:', error)
    }
  }

  getTransactions(): Promise<TransactionModel[]> {
    return this.transactionDao.getAll()
  }

  getTransactionById(id: string): Promise<TransactionModel | null> {
    return this.transactionDao.getById(id)
  }

  getDailyTransactions(date = formatDateIso()): Promise<TransactionModel[]> {
    return this.transactionDao.getByDate(date)
  }

  async #save(model: TransactionModel): Promise<SaleStockSaveResult> {
    const lines = stockLinesOf(model)
    // A pull or an editor may change the same products while the sale is on its way to the disk.
    const shown = copyShownProducts(new Set(lines.map(({ productId }) => productId)))
    const result = await this.transactionDao.saveWithStock(model, lines)
    this.productDao.mirrorPersistedProducts(result.updatedProducts, shown)
    this.mirrorStockMutations(result.createdMutations, result.success && result.alreadySaved)
    return result
  }

  /** The sale is stored by now: a failure here must not make the cashier sell it again. */
  async #enqueue(model: TransactionModel): Promise<void> {
    try {
      await this.syncRepository?.enqueue('TRANSACTION', model.toJSON())
    } catch (error) {
      console.error('[TransactionRepository] Gagal memasukkan transaksi ke antrean sinkronisasi:', error)
    }
  }
}

export const transactionRepository = new TransactionRepository()
