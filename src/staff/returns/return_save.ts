import { attempt } from '../../attempt.js'
import { type ReturnRecord, resolveActiveTerminalSlot, type StockMutationRecord } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { SingleSave } from '../../shell/single_save.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { printReturReceipt, renderReturnsHistoryTable } from './return_history.js'
import { planReturn } from './return_plan.js'
import type { ReturnRequest } from './return_rules.js'

export type ReturnResult = { success: true; message: string; retur: ReturnRecord } | { success: false; message: string }

const NOT_SAVED = 'Gagal menyimpan retur dan stok. Retur tidak diproses.'

export const returnSave = new SingleSave()

/** `processRetur` for a button: a second press is refused while the first is being saved. */
export async function processReturPersisted(request: ReturnRequest): Promise<ReturnResult> {
  if (returnSave.isRunning) return { success: false, message: 'Retur sedang diproses. Harap tunggu.' }
  if (!lookup('posDB')) return { success: false, message: 'Penyimpanan lokal retur belum siap. Retur tidak diproses.' }
  return returnSave.run(() => processRetur(request))
}

/** Saves the return with its stock, its debt and its points in one transaction, and only then prints the slip. */
export async function processRetur(request: ReturnRequest): Promise<ReturnResult> {
  // A sale that isn't loaded yet would be refunded unchecked, and one that the other till has refunded once more.
  await Promise.all([pos.loaded.sales, callGlobal('hearOtherTills')])
  let planned: ReturnRecord | undefined
  const saved = await saveStockDocument(() => {
    const now = new Date()
    const plan = planReturn(request, pos, resolveActiveTerminalSlot(pos), now)
    if ('error' in plan) return plan
    const { record, ...rest } = plan
    planned = record
    return {
      ...rest,
      document: { list: 'returns', record },
      now,
      time: record.time,
      allowUnknownProducts: true,
      skipCloudSync: true,
    }
  })
  // Without a plan the rules have refused the return, and their reason is for the cashier.
  if (!saved.success && !planned) return { success: false, message: saved.error }
  if (!saved.success || !planned) return { success: false, message: NOT_SAVED }

  pos.currentRetur = planned
  printReturReceipt(planned, true)
  void attempt('[CashierOpsModal]', () => renderReturnsHistoryTable())
  queueForSync(planned, saved.mutations)
  return { success: true, message: `Retur ${planned.id} berhasil diproses & stok telah dikembalikan!`, retur: planned }
}

function queueForSync(record: ReturnRecord, mutations: readonly StockMutationRecord[]): void {
  const sync = lookup('syncRepository')
  void attempt('[CashierOpsModal]', () => sync?.enqueue('RETURN', record))
  for (const mutation of mutations) void attempt('[CashierOpsModal]', () => sync?.enqueue('MUTATION', mutation))
  void attempt('[CashierOpsModal]', () => callGlobal('triggerBackgroundSync', 1500))
}
