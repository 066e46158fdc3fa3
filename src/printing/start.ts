import { registerMenuAction } from '../shell/dialogs/dialog_openers.js'
import { onOverlayHidden } from '../shell/dialogs/overlays.js'
import { openBatchPrintModal } from './labels/label_dialog.js'
import { printerService } from './printer_service.js'

export function startPrinting(): void {
  registerMenuAction('batch-print-shelf', () => openBatchPrintModal('shelf'))
  onOverlayHidden('modal-bluetooth-quick', printerService.stopBluetoothScanInModal)
}
