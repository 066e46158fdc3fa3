import type { TransactionRecord } from '../../domain/index.js'
import { indexedDbHelper } from '../disk/object_store.js'
import {
  decideSale,
  recordsOfSale,
  refuseSale,
  SALE_NOT_WRITTEN,
  type SaleStockLine,
  type SaleStockSaveResult,
} from '../disk/writing/sale_stock.js'
import { changesOf, type Records, type WritePlan } from '../disk/writing/write_records.js'
import { pos } from '../state/pos.js'

/** New records and changed copies that stand and fall with a sale: its debt, its down payment, its member. */
export type SaleRecords = Omit<Records, 'transactions' | 'products' | 'mutations'>

/** Writes a sale, its stock and its further records in one transaction, then shows them in `pos`. */
export async function saveSale(
  sale: TransactionRecord,
  lines: readonly SaleStockLine[],
  records: SaleRecords = {},
): Promise<SaleStockSaveResult> {
  const further = changesOf(indexedDbHelper, records)
  let decision = refuseSale(SALE_NOT_WRITTEN)
  const plan: WritePlan = async (stored) => {
    decision = await decideSale(sale, lines, stored)
    if (!decision.success) return { error: decision.error }
    // A repeated sale has brought its debt and its points the first time.
    return { ...(decision.alreadySaved ? {} : await further.plan(stored)), ...recordsOfSale(sale, decision) }
  }
  // The stock of a sale reaches the backend as a difference, not by a push of the catalogue.
  const options = { markDirty: further.fields }
  const saved = await pos.updateRecords(['transactions', 'products', 'mutations', ...further.fields], plan, options)
  return saved.success || !decision.success ? decision : refuseSale(SALE_NOT_WRITTEN)
}
