import { safeHtml } from '../domain/index.js'
import { onOverlayHidden } from '../shell/dialogs/overlays.js'
import { isAnyoneSignedIn } from '../shell/signed_in.js'
import { fillPrintPage } from './print_page.js'
import { printerService } from './printer_service.js'

export function startPrinting(): void {
  onOverlayHidden('modal-bluetooth-quick', printerService.stopBluetoothScanInModal)
  // The browser's own key would print the last customer's receipt at a till that is locked.
  window.addEventListener('beforeprint', () => isAnyoneSignedIn() || fillPrintPage(safeHtml``))
}
