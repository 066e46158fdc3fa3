/*
 * Takes a write-off of damaged goods from the form to the stored document. saveVelWaste settles
 * the search and asks for the right, executeSaveVelWaste checks the input and updates the screen,
 * and applyAndPersistWasteStock stores the document together with its stock movement. `wasteSave`
 * is shared by these steps and the dialog's manager, and tells whether a save is running.
 */
import type { WasteRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { costRight } from '../../markup/masked_money.js'
import { toast } from '../../shell/notices/toast.js'
import { readText, refuse, warn } from '../../shell/page_elements.js'
import { type Guard, hasRight, withRight } from '../../shell/rights.js'
import { SingleSave } from '../../shell/single_save.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { newerStamp } from '../common/document_stamp.js'
import { currentProduct, ledgerProductId } from '../common/ledger_product.js'
import { readQty } from '../common/read_qty.js'
import { refreshStockScreens } from '../common/stock_screens.js'
import { plainRupiah } from '../common/stock_text.js'
import { withoutDatabase } from '../common/without_database.js'
import { settleSearch } from '../search/catalog_search.js'
import { shared } from '../shared_fields.js'
import { clearForm, holdDamaged, listedProduct, mayTakeOut } from './goods_forms.js'
import { quantityOf, type WriteOff, wasteRecordOf, writeOffMovement } from './waste_rules.js'
import { showHistory } from './waste_tabs.js'

const WRITE_OFF: Guard = {
  action: 'STOCK_WASTE',
  prompt: 'Otorisasi Pemusnahan Barang (BAP Waste)',
  refusal: 'Akses ditolak: pemusnahan barang (BAP Waste) memerlukan otorisasi Pejabat Toko.',
}

export const wasteSave = new SingleSave()

export async function saveVelWaste(): Promise<void> {
  // If the search can't be settled, the save ends here and no authorisation is asked for.
  if (settleSearch('waste')) await withRight(WRITE_OFF, executeSaveVelWaste)
}

export async function executeSaveVelWaste(): Promise<void> {
  if (wasteSave.isRunning) return warn('Penyimpanan BAP sedang berlangsung. Tunggu hingga selesai.')
  const product = listedProduct(shared.selectedWasteProduct, 'Harap pilih produk yang rusak / dibuang!')
  if (!product) return
  const qty = readQty('waste-qty-input')
  if (qty < 1) return warn('Harap masukkan jumlah barang rusak (Qty) minimal 1!', 'waste-qty-input')
  const reason = readText('waste-reason-select') || 'Kadaluarsa / Expired'
  const notes = readText('waste-notes-input') || 'Barang rusak / dibuang fisik'
  // Has to come before the save, because the movement is written with allowNegative and won't stop
  // at zero stock itself.
  if (!mayTakeOut({ product, qty }, 'waste-qty-input')) return

  const record = await wasteSave.run(() => applyAndPersistWasteStock({ product, qty, reason, notes }))
  // Returns before the form is cleared, so after a failure the entries are still there for another
  // try.
  if (!record) return refuse('BAP Barang Rusak gagal disimpan. Stok tidak diubah.')

  // The document was saved with skipCloudSync, so the sync is started here, once the save has
  // succeeded.
  callGlobal('triggerBackgroundSync')
  refreshStockScreens()
  // The loss is named only to a user who may see costs; others get the same message without it.
  const loss = hasRight(costRight('STOCK_WASTE')) ? ` Beban HPP: -${plainRupiah(record.totalLoss)}.` : ''
  toast(`BAP Barang Rusak "${record.productName}" (-${quantityOf(record)}) disimpan!${loss}`, 'success', 3000)
  showHistory('bap')
  holdDamaged(null)
  clearForm('waste')
}

/** The document with its movement and stock, or nothing. */
export async function applyAndPersistWasteStock(writeOff: WriteOff): Promise<WasteRecord | undefined> {
  // Taken once, so the record and the request around it carry the same time and store.
  const stamp = newerStamp()
  let record: WasteRecord | undefined
  const saved = await saveStockDocument(() => {
    // Looked up inside the callback, when the document is put together, instead of relying on the
    // record held by the form.
    const goods = { ...writeOff, product: currentProduct(writeOff.product) }
    // productId stands after the spread so that it replaces the one wasteRecordOf has set.
    record = { ...wasteRecordOf(goods, stamp), productId: ledgerProductId(goods.product.id, stamp.storeId) }
    // A result from withoutDatabase takes the place of the request. Otherwise movement and
    // document go in one request: 3 pieces at 5000 give a movement of -3 and a loss of 15000 in
    // both.
    return (
      withoutDatabase('Penyimpanan BAP Waste IndexedDB belum siap.') ?? {
        ...stamp,
        requests: [writeOffMovement(goods, record)],
        document: { list: 'wasteRecords', record },
        skipCloudSync: true,
      }
    )
  })
  if (!saved.success) console.error('[BAPWaste] Gagal menyimpan BAP, stok, dan mutasi secara atomik:', saved.error)
  // `record` is filled before the outcome is known, so only `success` may decide whether it is
  // returned; the caller takes undefined as failure.
  return saved.success ? record : undefined
}
