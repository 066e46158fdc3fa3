import { isClaimSettled, type SupplierReturnRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { warn } from '../../shell/page_elements.js'
import { SingleSave } from '../../shell/single_save.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { writeMirror } from '../../store/disk/page_lists.js'
import type { Refusal } from '../../store/disk/writing/write_records.js'
import { pos } from '../../store/state/pos.js'
import type { StockMutationRequest } from '../../store/stock/move_stock.js'
import { type StockDocumentResult, saveStockDocument } from '../../store/stock/stock_document.js'
import type { DocumentStamp } from '../common/document_stamp.js'
import { refreshStockScreens } from '../common/stock_screens.js'
import { withoutDatabase } from '../common/without_database.js'
import { updateVelWastePendingBadge } from './waste_tabs.js'

/** A new claim or its settlement; money moves no goods. */
export interface ClaimChange {
  record: SupplierReturnRecord
  movement?: StockMutationRequest
}

export const claimSave = new SingleSave()

/** One return or settlement at a time. Says so while one is being saved. */
export function mustWait(): boolean {
  if (claimSave.isRunning) warn('Penyimpanan retur supplier sedang berlangsung. Tunggu hingga selesai.')
  return claimSave.isRunning
}

/** A claim is settled once, also when a second tab still shows it as open. */
export async function applyAndPersistSupplierReturnStock(
  stamp: DocumentStamp,
  plan: () => ClaimChange,
): Promise<StockDocumentResult> {
  const saved = await claimSave.run(() =>
    saveStockDocument(() => {
      const { record, movement } = plan()
      const refusal = movement
        ? withoutDatabase('Transaksi IndexedDB retur supplier gagal.')
        : withoutAnyStorage(record)
      return (
        refusal ?? {
          ...stamp,
          requests: movement ? [movement] : [],
          document: { list: 'supplierReturns', record, isSaved: isClaimSettled },
          skipCloudSync: true,
        }
      )
    }),
  )
  if (saved.success) {
    callGlobal('triggerBackgroundSync')
    if (saved.products.length > 0) refreshStockScreens()
    updateVelWastePendingBadge()
  } else if (!saved.alreadySaved) {
    console.error('[SupplierReturn] Gagal menyimpan retur dan stok secara atomik:', saved.error)
  }
  return saved
}

/** A browser without an object store keeps a settlement in money by the mirror. A store that won't open refuses it. */
function withoutAnyStorage(settled: SupplierReturnRecord): Refusal | undefined {
  if (indexedDbHelper.db || indexedDbHelper.refusal) return undefined
  const claims = pos.supplierReturns.map((claim) => (claim.id === settled.id ? settled : claim))
  return writeMirror('supplierReturns', claims) ? undefined : { error: 'Penyimpanan perangkat penuh.' }
}
