/*
 * Ties the catalog's dialogs to the overlay events and starts the finder and stock listeners.
 * Clean-ups hang on the hiding of an overlay, so closing code need not call them.
 */
import { isTypedIn } from '../shell/dialogs/drafts.js'
import { onOverlayHidden, onOverlayOpened } from '../shell/dialogs/overlays.js'
import { BARCODE_CAMERA_DIALOG, stopBarcodeCamera } from './barcode_camera.js'
import { PRODUCT_FORM } from './editor/editor_form.js'
import { EDITOR_DIALOG, leaveEditor, switchProductModalTab } from './editor/editor_list.js'
import { listenToStock } from './editor/stock_field.js'
import { stopWebcam, WEBCAM_DIALOG } from './form/product_photo.js'
import { endImport, IMPORT_DIALOG } from './import/import_dialog.js'
import { listenToFinder } from './inventory/quick_find.js'

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startCatalog(): void {
  // The `||` serves as a condition: the editor opens on its list only when nothing is typed in the
  // form, so a draft stays in view.
  onOverlayOpened(EDITOR_DIALOG, () => isTypedIn(PRODUCT_FORM) || switchProductModalTab('list'))
  onOverlayHidden(EDITOR_DIALOG, leaveEditor)
  onOverlayHidden(IMPORT_DIALOG, endImport)
  onOverlayHidden(WEBCAM_DIALOG, stopWebcam)
  onOverlayHidden(BARCODE_CAMERA_DIALOG, stopBarcodeCamera)
  listenToFinder()
  listenToStock()
}
