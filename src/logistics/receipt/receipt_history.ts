/*
 * Shows the stored receipts in the history tab, unfolds their items and prints them again. Each
 * action looks its receipt up in pos.lpbRecords by the key that the card's markup carries, so a
 * card holds no copy of the record. The detail section starts out empty and is filled on opening.
 */
import { costRight } from '../../markup/masked_money.js'
import { printerService } from '../../printing/printer_service.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, optional, renderInto, selectedTab, setShown, writeText } from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { HIDE_DETAIL, receiptCards, receivedItems, SHOW_DETAIL } from './receipt_markup.js'
import { findReceipt } from './receipt_rules.js'

export const RECEIPT_DIALOG = 'vel-modal-lpb'
/** The paper shows the costs that the screen masks. */
export const PRINT_COSTS: Guard = {
  // A getter, so that costRight is asked at each use of the guard and not once when the module
  // loads.
  get action() {
    return costRight('STOCK_MUTATION')
  },
  prompt: 'Otorisasi Cetak Bukti LPB (Memuat Harga Beli)',
}
export const NO_SUCH_RECEIPT = 'Dokumen LPB tidak ditemukan!'

/** The start calls this too; a history that is out of sight is drawn when its tab opens. */
export function renderVelLpbHistory(): void {
  if (!isShown(RECEIPT_DIALOG) || selectedTab('lpb') !== 'history') return
  // The position goes along because the cards build their detail ids from it.
  drawInPortions(byId('lpb-history-container'), [...pos.lpbRecords.entries()], receiptCards)
}

export function toggleVelLpbDetail(detailId: string): void {
  const detail = optional(detailId)
  const receipt = findReceipt(pos.lpbRecords, detail?.dataset.receipt ?? '')
  if (!detail || !receipt) return
  const opens = detail.classList.contains('hidden')
  // Drawn anew at each opening, so the costs follow the rights held at that moment.
  if (opens) renderInto(detail, receivedItems(receipt))
  setShown(detail, opens)
  const label = byId('lpb-history-container').querySelector<HTMLElement>(`[data-detail-id="${detail.id}"] > span`)
  writeText(label, opens ? HIDE_DETAIL : SHOW_DETAIL)
}

export async function printVelLpbReceiptById(lpbId: string): Promise<void> {
  const receipt = findReceipt(pos.lpbRecords, lpbId)
  if (!receipt) return toast(NO_SUCH_RECEIPT, 'warning')
  await withRight(PRINT_COSTS, () => void printerService.printLpbReceiptUniversal(receipt))
}
