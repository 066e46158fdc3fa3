/*
 * Sends goods back to a supplier: one save takes them out of stock and opens a claim for them. The
 * search and the right are settled first, then the fields are checked, and the claim and its
 * movement are built while the save runs. The form is emptied only after success, so a failed
 * return can be tried again without typing it anew.
 */
import { toast } from '../../shell/notices/toast.js'
import { readText, refuse, warn, writeFields } from '../../shell/page_elements.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { newerStamp } from '../common/document_stamp.js'
import { currentProduct, ledgerProductId } from '../common/ledger_product.js'
import { readQty } from '../common/read_qty.js'
import { settleSearch } from '../search/catalog_search.js'
import { shared } from '../shared_fields.js'
import { claimOf, returnMovement } from './claim_rules.js'
import { applyAndPersistSupplierReturnStock, mustWait } from './claim_save.js'
import { clearForm, holdSentBack, listedProduct, mayTakeOut } from './goods_forms.js'
import { unitOf } from './waste_rules.js'
import { showHistory } from './waste_tabs.js'

const SEND_BACK: Guard = {
  action: 'STOCK_WASTE',
  prompt: 'Otorisasi Retur Barang ke Supplier',
  refusal: 'Akses ditolak: retur supplier memerlukan otorisasi Pejabat Toko.',
}

export async function saveVelSupplierReturn(): Promise<void> {
  // An unsettled search ends the attempt before anyone is asked for approval.
  if (settleSearch('sup-return')) await withRight(SEND_BACK, executeSaveVelSupplierReturn)
}

export async function executeSaveVelSupplierReturn(): Promise<void> {
  if (mustWait()) return
  const product = listedProduct(shared.selectedSupReturnProduct, 'Harap pilih produk yang akan diretur ke supplier!')
  if (!product) return
  const [supplierName, qty] = [readText('sup-return-supplier-name'), readQty('sup-return-qty-input')]
  // The supplier is checked before the quantity, so a form that lacks both asks for the supplier
  // first.
  if (!supplierName) return warn('Harap masukkan nama Supplier / Distributor tujuan retur!', 'sup-return-supplier-name')
  if (qty < 1) return warn('Harap masukkan jumlah produk retur (Qty) minimal 1!', 'sup-return-qty-input')
  // With nothing selected the claim is for replacement goods, not for money.
  const compensationType = readText('sup-return-compensation-select') || 'REPLACE_GOODS'
  const notes = readText('sup-return-notes-input') || 'Barang cacat pabrik diretur'
  if (!mayTakeOut({ product, qty }, 'sup-return-qty-input')) return

  const stamp = newerStamp()
  // The product is read inside the plan, so the claim and the movement are built from its state at
  // saving time and not from when the form was checked. Both use the same `sent`, which keeps
  // their quantity and product in step.
  const saved = await applyAndPersistSupplierReturnStock(stamp, () => {
    const sent = { product: currentProduct(product), qty, supplierName, compensationType, notes }
    // Replaces the product id from `claimOf` with the ledger id for the stamp's store; the claim's
    // product is later looked up by this id and the barcode.
    const record = { ...claimOf(sent, stamp), productId: ledgerProductId(product.id, stamp.storeId) }
    return { record, movement: returnMovement(sent) }
  })
  if (!saved.success) return refuse('Retur supplier gagal disimpan. Stok tidak diubah.')

  toast(`Surat Retur ke "${supplierName}" dibuat (-${qty} ${unitOf(product)}). Klaim status: PENDING.`, 'success', 3000)
  showHistory('klaim')
  holdSentBack(null)
  clearForm('sup-return')
  // The supplier's name is a field of this form alone, so `clearForm` doesn't cover it.
  writeFields({ 'sup-return-supplier-name': '' })
}
