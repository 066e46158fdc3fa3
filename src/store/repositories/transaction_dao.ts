import {
  formatDateIso,
  normalizeTransactionRecord,
  readSaleDetails,
  type SaleDetails,
  sumBy,
  TransactionModel,
  type TransactionRecord,
} from '../../domain/index.js'
import { readRecord } from '../disk/bundles.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { loadList, writeMirror } from '../disk/page_lists.js'
import { refuseSale, type SaleStockLine, type SaleStockSaveResult } from '../disk/writing/sale_stock.js'
import { takeStockTurn } from '../disk/writing/stock_turn.js'
import { pos } from '../state/pos.js'
import { type SaleRecords, saveSale } from '../stock/save_sale.js'
import { recordsOfDay } from './record_day.js'

export interface SalesTotals {
  totalRevenue: number
  totalProfit: number
  count: number
}

/** What is saved with a sale beyond its model. */
interface SaleExtras {
  details?: SaleDetails
  records?: SaleRecords | undefined
}

/** The stored sales, with their copies in `pos` and the mirror. */
export class TransactionDao {
  readonly storeName = 'transactions'
  readonly idb: typeof indexedDbHelper

  constructor(idb = indexedDbHelper) {
    this.idb = idb
  }

  async getAll(): Promise<TransactionModel[]> {
    return toModels(await this.idb.getAll('transactions'))
  }

  async getById(id: string): Promise<TransactionModel | null> {
    const sale = await this.idb.get('transactions', id)
    return sale ? new TransactionModel(sale) : null
  }

  async getByDate(date: string): Promise<TransactionModel[]> {
    return toModels(recordsOfDay(await this.#history(), date))
  }

  /** Newest first. */
  async getRecent(count = 50): Promise<TransactionModel[]> {
    return toModels(newest(await this.#history(), count))
  }

  async countDailyTransactions(date = formatDateIso()): Promise<number> {
    return (await this.getByDate(date)).length
  }

  async getTotalSalesByDate(date = formatDateIso()): Promise<SalesTotals> {
    const sales = await this.getByDate(date)
    return {
      totalRevenue: sumBy(sales, (sale) => sale.payableAmount),
      totalProfit: sumBy(sales, (sale) => sale.profit),
      count: sales.length,
    }
  }

  /** The details that the model lacks, such as the cashier's number, stay as they are stored. */
  async save(model: TransactionModel): Promise<boolean> {
    if (problemsOf(model)) return false
    const { success } = await pos.updateRecords(['transactions'], async (stored) => ({
      transactions: [{ ...toRecord(model), ...readSaleDetails(await stored.get('transactions', model.id)) }],
    }))
    return success
  }

  async saveWithStock(
    model: TransactionModel,
    lines: readonly SaleStockLine[],
    { details, records }: SaleExtras = {},
  ): Promise<SaleStockSaveResult> {
    const problems = problemsOf(model)
    return problems ? refuseSale(problems) : saveSale({ ...toRecord(model), ...details }, lines, records)
  }

  /** The backend has these sales now. */
  async markSynced(ids: readonly string[]): Promise<void> {
    const synced = new Set(ids.map((id) => id.trim()).filter(Boolean))
    if (synced.size === 0) return
    await this.idb.init()
    const isStored = !this.idb.hasStores('transactions') || (await this.#markStored(synced))
    if (!isStored) console.error('[TransactionDao] Gagal menandai synced di IndexedDB:', [...synced])
    const sales = pos.transactions
    const listed = sales.filter(({ id }) => synced.has(id))
    const baseline = this.idb.baselineOf('transactions')
    for (const sale of listed) {
      sale.synced = true
      // Or a later save would take `synced: false` for no change, and never write it.
      if (isStored && baseline.copyOf(sale.id)) baseline.apply(sale.id, { before: {}, after: { synced: true } })
    }
    if (listed.length > 0) writeMirror('transactions', sales)
  }

  /** Brings the stored sales into `pos` and the mirror, or fills an empty store from the mirror. */
  async syncAllToLocalStorage(): Promise<void> {
    await pos.loaded.sales
    return takeStockTurn(async () => {
      try {
        pos.transactions = await loadList(this.idb, 'transactions')
      } catch (error) {
        console.error('[TransactionDao] Gagal sinkronisasi seluruh transaksi ke localStorage:', error)
      }
    })
  }

  /** The page has every sale once they are merged, and reading them from the object store again takes seconds. */
  async #history(): Promise<readonly TransactionRecord[]> {
    if (pos._getPosDB() !== this.idb) return this.idb.getAll('transactions')
    await pos.loaded.sales
    return pos.transactions
  }

  #markStored(ids: Iterable<string>): Promise<boolean> {
    return this.idb.write(['transactions'], async (transaction) => {
      const store = transaction.objectStore('transactions')
      const marks = Array.from(ids, async (id) => {
        const sale = await readRecord<TransactionRecord>(store, id)
        if (sale) store.put({ ...sale, synced: true })
      })
      await Promise.all(marks)
    })
  }
}

export const transactionDao = new TransactionDao()

function toModels(sales: readonly TransactionRecord[]): TransactionModel[] {
  return sales.map((sale) => new TransactionModel(sale))
}

function toRecord(model: TransactionModel): TransactionRecord {
  return normalizeTransactionRecord(model.toJSON())
}

function problemsOf(model: TransactionModel): string {
  const { errors } = model.validate()
  if (errors.length > 0) console.warn('[TransactionDao] Validasi transaksi gagal:', errors)
  return errors.join(', ')
}

/** Picks them in one pass, since sorting a whole history would hold the page. */
function newest(sales: readonly TransactionRecord[], count: number): TransactionRecord[] {
  const picked: TransactionRecord[] = []
  for (const sale of sales) {
    const last = picked[count - 1]
    if (last && sale.createdAt <= last.createdAt) continue
    const place = picked.findIndex(({ createdAt }) => createdAt < sale.createdAt)
    picked.splice(place < 0 ? picked.length : place, 0, sale)
    if (picked.length > count) picked.pop()
  }
  return picked
}
