import { formatDateIso, readSaleDetails, type StockMutationRecord, TransactionModel } from '../../domain/index.js'
import { type GlobalKeys, lookup } from '../../globals.js'
import { replaceCopies, writeMirrorSoon } from '../disk/page_lists.js'
import { stockLinesOf } from '../disk/writing/sale_stock.js'
import { takeStockTurn } from '../disk/writing/stock_turn.js'
import { pos } from '../state/pos.js'
import type { SaleRecords } from '../stock/save_sale.js'
import { productDao } from './product_dao.js'
import { transactionDao } from './transaction_dao.js'

export type SaleProcessResult =
  { success: true; transaction: TransactionModel; alreadySaved: boolean } | { success: false; error: string }

export interface SaleOptions {
  /** Nothing is printed here in any case: the till prints the receipt itself. */
  skipPrint?: boolean
  records?: SaleRecords
}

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

  /** Saves a sale with its details, its stock and its further records: whole or not at all. */
  async processTransaction(sale: unknown, options?: SaleOptions): Promise<SaleProcessResult> {
    // Before the turn: until then the sale could be changed, or get a later time than its repetition.
    const model = sale instanceof TransactionModel ? sale : new TransactionModel(sale)
    const extras = { details: readSaleDetails(sale), records: options?.records }
    await pos.loaded.products
    const saved = await takeStockTurn(() => this.transactionDao.saveWithStock(model, stockLinesOf(model), extras))
    if (!saved.success) {
      return { success: false, error: saved.error || 'Gagal menyimpan transaksi ke database lokal.' }
    }
    if (!saved.alreadySaved) await this.#enqueue(model)
    return { success: true, transaction: model, alreadySaved: saved.alreadySaved }
  }

  /** Shows stock mutations that an atomic save has written. */
  mirrorStockMutations(records: readonly StockMutationRecord[]): void {
    if (records.length === 0) return
    try {
      const { mutations } = pos
      mutations.unshift(...replaceCopies(mutations, records))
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
