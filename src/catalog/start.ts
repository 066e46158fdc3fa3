import { onOverlayHidden, onOverlayOpened } from '../shell/dialogs/overlays.js'
import { BARCODE_CAMERA_DIALOG, stopBarcodeCamera } from './barcode_camera.js'
import { EDITOR_DIALOG, switchProductModalTab } from './editor/editor_list.js'
import { stopWebcam, WEBCAM_DIALOG } from './form/product_photo.js'
import { IMPORT_DIALOG } from './import/import_dialog.js'
import { clearImportPreview } from './import/import_preview.js'
import { inventoryScreen } from './inventory/inventory_screen.js'

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startCatalog(): void {
  onOverlayOpened(EDITOR_DIALOG, () => switchProductModalTab('list'))
  onOverlayHidden(EDITOR_DIALOG, () => switchProductModalTab('list'))
  onOverlayHidden(IMPORT_DIALOG, clearImportPreview)
  onOverlayHidden(WEBCAM_DIALOG, stopWebcam)
  onOverlayHidden(BARCODE_CAMERA_DIALOG, stopBarcodeCamera)
  inventoryScreen.watchStore()
}
