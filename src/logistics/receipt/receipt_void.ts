/*
 * Voids a stored receipt and takes its goods off the stock again. The path runs from the check and
 * the right in voidVelLpb, through the confirmation, to reverse, which books the corrections and
 * the voided record as one document. The receipt is looked up anew at each stage, because the
 * waits between them leave time for it to change.
 */
import { type EmployeeRecord, isCancelledRecord, resolveCurrentStoreId } from '../../domain/index.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import { withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { pullReceipts } from '../../sync/pull/other_tills.js'
import { holdByCounts } from '../../sync/stock/last_count.js'
import { refreshStockScreens } from '../common/stock_screens.js'
import { NO_SUCH_RECEIPT, renderVelLpbHistory } from './receipt_history.js'
import { COUNTED_SINCE, deliveredAt, findReceipt, receivedQty, reversalsOf, voided } from './receipt_rules.js'

export async function voidVelLpb(lpbId: string): Promise<void> {
  const receipt = findReceipt(pos.lpbRecords, lpbId)
  if (!receipt) return toast(NO_SUCH_RECEIPT, 'warning')
  // The key may have been an invoice number; from here on the receipt's own id is used.
  const { id } = receipt
  if (isCancelledRecord(receipt)) return toast(voidedAlready(id), 'info')
  await withRight(
    {
      action: 'VOID_LPB',
      prompt: `Otorisasi Pembatalan Dokumen LPB ${id} (Khusus Pejabat Toko)`,
      refusal: 'Pembatalan LPB hanya diizinkan untuk OWNER / KEPALA TOKO.',
    },
    (approver) => executeVoidVelLpb(id, approver),
  )
}

/** Not published: nothing may reach it past the right. */
export async function executeVoidVelLpb(lpbId: string, approver: EmployeeRecord | null = null): Promise<void> {
  // Time has passed while the right was asked for, so the receipt may be gone or voided by now.
  const receipt = findReceipt(pos.lpbRecords, lpbId)
  if (!receipt || isCancelledRecord(receipt)) return
  // A receipt that the other till has voided would take its goods off twice.
  const receiptsRead = pullReceipts()
  const isConfirmed = await showAppConfirmDialog({
    title: `Batalkan LPB ${receipt.id}?`,
    message: `Stok dari ${receipt.items.length} produk (${receivedQty(receipt)} qty) pada faktur ini akan dibalik otomatis lewat Mutasi Penyesuaian (ADJUST) tanpa mengurangi Profit. Anda dapat input ulang faktur LPB yang benar setelahnya.\n\nBarang yang sudah dihitung sejak datang tetap sesuai hitungannya. Barang yang kembali ke supplier dicatat lewat "Retur Supplier" di menu Barang Rusak, bukan dengan pembatalan ini.`,
    confirmLabel: 'Ya, batalkan LPB',
    variant: 'danger',
  })
  if (!isConfirmed) return
  // The pull ran while the question was open. It has to end before reverse looks the receipt up,
  // or a void from the other till would go unseen.
  await receiptsRead
  await reverse(receipt.id, approver?.name || pos.currentUser?.name || pos.settings.cashierName || 'Owner')
}

async function reverse(id: string, operator: string): Promise<void> {
  const saved = await saveStockDocument(() => {
    // Found inside the callback, so the corrections are built from the record as it stands at
    // booking. A line of 12 becomes an ADJUST of -12, and lines without a positive quantity are
    // left out.
    const receipt = findReceipt(pos.lpbRecords, id)
    if (!receipt) return { error: NO_SUCH_RECEIPT }
    return {
      requests: reversalsOf(receipt, operator, deliveredAt(receipt, pos.lpbRecords, pos.mutations)),
      document: { list: 'lpbRecords', record: voided(receipt, operator, new Date()), isSaved: isCancelledRecord },
      storeId: resolveCurrentStoreId(pos.settings.storeId),
      operator,
      allowUnknownProducts: true,
      skipCloudSync: true,
    }
  })
  // The history is redrawn here too, since the pull may have brought in a void that the cards do
  // not show yet.
  if (!saved.success) {
    renderVelLpbHistory()
    if (saved.alreadySaved) return toast(voidedAlready(id), 'info')
    return toast(`Pembatalan LPB ${id} gagal disimpan. Stok tidak diubah.`, 'error')
  }
  // Comes before the cloud call, so the products are sent after the counts have had their say.
  const isCounted = await holdByCounts(saved.mutations)
  // Looks the receipt up once more to send the stored, voided record, and does not hold up the
  // screens.
  void callGlobal('syncSingleLpbToCloud', findReceipt(pos.lpbRecords, id), saved.products)
  renderVelLpbHistory()
  refreshStockScreens()
  refreshScreens('renderLpbHistoryTable', 'closeLpbDetailModal')
  const done = isCounted
    ? `dibatalkan. ${COUNTED_SINCE}`
    : 'dibatalkan & stok telah dikembalikan tanpa memotong Profit.'
  toast(`LPB ${id} ${done}`, 'info', 3000)
}

function voidedAlready(id: string): string {
  return `Dokumen LPB ${id} sudah dibatalkan sebelumnya.`
}
