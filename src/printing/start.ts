import { onOverlayHidden } from '../shell/overlays.js'
import { printerService } from './printer_service.js'

export function startPrinting(): void {
  onOverlayHidden('modal-bluetooth-quick', printerService.stopBluetoothScanInModal)
}
