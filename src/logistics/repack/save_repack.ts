/*
 * Stores a repack together with its stock movements, then passes it to the cloud and redraws the
 * stock screens. The outer function talks to the user: it has the quantities confirmed, waits for
 * the inner one and reports a failure. The inner function builds the document within the callback
 * of the stock store and returns the outcome without any message on the page.
 */
import { findProduct, type RepackRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { refuse, warn } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import type { DocumentStamp } from '../common/document_stamp.js'
import { ledgerProductId } from '../common/ledger_product.js'
import { areQuantitiesMeant } from '../common/odd_quantity.js'
import { refreshStockScreens } from '../common/stock_screens.js'
import { withoutDatabase } from '../common/without_database.js'
import type { Batch, Repack } from './repack_rules.js'

export const STILL_SAVING = 'Repack sedang disimpan. Mohon tunggu.'

export type RepackSaveResult =
  { success: true; record: RepackRecord } | { success: false; alreadySaved: boolean; error: string }

/** Saves, sends and redraws. Without an answer, the user has been told why. */
export async function saveRepack(
  ...repack: Parameters<typeof persistRepackAtomically>
): Promise<RepackRecord | undefined> {
  // The parameters are taken as one tuple and handed on unchanged; only the batch is opened here,
  // for the quantity check that must pass before anything is stored.
  const [{ source, target, sourceQty, targetQty }] = repack
  const quantities = [
    { name: source.name, qty: sourceQty },
    { name: target.name, qty: targetQty },
  ]
  if (!areQuantitiesMeant(quantities)) return undefined
  const saved = await persistRepackAtomically(...repack)
  if (!saved.success) {
    if (saved.alreadySaved) warn('Dokumen repack ini sudah pernah disimpan.')
    else refuse(`Repack gagal disimpan: ${saved.error || 'Kesalahan penyimpanan.'}`)
    return undefined
  }
  const { record } = saved
  // Found again by the ids in the stored record, because the products in the batch were read
  // before the save.
  const products = [record.sourceProductId, record.targetProductId].map((id) => findProduct(pos.products, id))
  void callGlobal('syncRepackLogToCloud', record, ...products)
  callGlobal('triggerBackgroundSync', 1500)
  refreshStockScreens()
  return record
}

/** The record with both movements, or nothing. `plan` gets the products as every earlier sale has left them. */
export async function persistRepackAtomically(
  batch: Batch,
  stamp: DocumentStamp,
  plan: (batch: Batch) => Repack,
): Promise<RepackSaveResult> {
  // Filled inside the callback and read after the save, so that the answer carries the very record
  // that was handed over.
  let record: RepackRecord | undefined
  const saved = await saveStockDocument(() => {
    // Only the ids of the batch are used. Its product objects may be out of date by the time the
    // callback runs.
    const [source, target] = [batch.source, batch.target].map(({ id }) => findProduct(pos.products, id))
    if (!source || !target) return { error: 'Ledger tidak menghasilkan seluruh mutasi dan produk repack.' }
    const { record: planned, requests } = plan({ ...batch, source, target })
    record = {
      ...planned,
      sourceProductId: ledgerProductId(source.id, stamp.storeId),
      targetProductId: ledgerProductId(target.id, stamp.storeId),
    }
    const document = { list: 'repackLogs' as const, record }
    // An answer from withoutDatabase takes the place of the document; only null or undefined lets
    // the document through. The document skips the cloud sync because saveRepack sends the record
    // itself afterwards.
    return (
      withoutDatabase('IndexedDB tidak tersedia; repack tidak disimpan.') ?? {
        ...stamp,
        requests,
        document,
        skipCloudSync: true,
      }
    )
  })
  // A success counts only if the callback has left a record; without one there is nothing to show,
  // and it is reported as a failure.
  if (saved.success) return record ? { success: true, record } : { success: false, alreadySaved: false, error: '' }
  if (!saved.alreadySaved)
    console.error('[Repack] Gagal menyimpan stok, mutasi, dan dokumen secara atomik:', saved.error)
  return saved
}
