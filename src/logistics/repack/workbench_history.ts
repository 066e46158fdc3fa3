/*
 * Lists past repacks and prints their proofs and stickers. A receipt asked for by id is looked up
 * in the logs and needs a right before it goes to printProof, which chooses between a slip window
 * and the printer service. Stickers take another path, through the product selection and dialog of
 * the label printing.
 */
import { type RepackRecord, sanitizeStoreName } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { costRight } from '../../markup/masked_money.js'
import { openBatchPrintModal, setLabelCopies } from '../../printing/labels/label_dialog.js'
import { replaceSelection } from '../../printing/labels/label_selection.js'
import { printerService } from '../../printing/printer_service.js'
import { refuse, renderInto, setShown } from '../../shell/page_elements.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { printSlip } from '../common/slip_window.js'
import { repackProof, repackRows } from './repack_markup.js'

const HISTORY_ROWS = 50
/** The paper shows the costs that the screen masks. */
const PRINT_COSTS: Guard = {
  // A getter, so the right is worked out each time it is asked for and not once when the module
  // loads.
  get action() {
    return costRight('MANAGE_PRODUCTS')
  },
  prompt: 'Otorisasi Cetak Bukti Repacking (Memuat Harga Modal)',
}

export function renderRepackHistoryTable(): void {
  setShown('repack-history-empty', pos.repackLogs.length === 0)
  // Only the first 50 logs are drawn, while the note for an empty history goes by the whole list.
  renderInto('repack-history-table-body', repackRows(pos.repackLogs.slice(0, HISTORY_ROWS)))
}

/** One sticker for each new pack. */
export function printRepackTargetStickers(productId: string, copies = 1): void {
  // Replaces the whole selection, so products ticked earlier are not printed along; the inventory
  // screens are then redrawn to match.
  replaceSelection([productId])
  refreshScreens('updateInventorySelectAllCheckbox', 'updateInventoryBatchBar', 'renderInventoryTable')
  openBatchPrintModal('sticker')
  // Set once the dialog is open, as a whole number of at least 1: 7.9 gives 7 and 0.5 gives 1.
  setLabelCopies(Math.max(1, Math.trunc(copies)))
}

export async function printRepackReceipt(repackId: string): Promise<void> {
  const record = pos.repackLogs.find(({ id }) => id === repackId)
  if (!record) return refuse('Dokumen repacking tidak ditemukan!')
  // The callback returns nothing, so withRight is not handed the promise of the printing.
  await withRight(PRINT_COSTS, () => void printProof(record))
}

export async function printProof(record: RepackRecord): Promise<void> {
  const { storeAddress = '', printerDriverMode } = pos.settings
  const storeName = sanitizeStoreName(pos.settings.storeName, 'TOKO KASIR').toUpperCase()
  // Only this mode uses the slip window; any other value, or none, goes to the printer service.
  if (printerDriverMode === 'system') {
    const body = repackProof(record, storeName, storeAddress)
    printSlip({ title: `Bukti Repacking - ${record.id}`, body, failure: 'Gagal cetak bukti repacking' })
  } else await printerService.printRepackReceiptUniversal({ ...record, storeName, storeAddress })
}
