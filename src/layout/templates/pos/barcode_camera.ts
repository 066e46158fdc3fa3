/*
 * Builds the camera dialog for reading one barcode. A reader box and a hidden video share the
 * camera view with the guide and the loading cover.
 */
import { safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'
import { cameraCover, scanGuide } from './camera_view.js'

/**
 * Level 90 puts it above the product form at 50 and the master data at 65. The video is muted and
 * plays inline because mobile browsers may otherwise refuse autoplay or switch to full screen.
 */
export const barcodeCameraDialog = dialog({
  id: 'modal-barcode-camera-scanner',
  layer: 90,
  phone: 'card',
  modalBackdrop: true,
  noPrint: true,
  close: 'close-barcode-camera-scanner',
  title: 'Pemindai Barcode Kamera',
  subtitle: 'Arahkan kamera ke barcode kemasan produk',
  body: safeHtml`
    <div class="camera-view">
      <div id="barcode-scanner-reader"></div>
      <video id="barcode-scanner-video" class="hidden" autoplay playsinline muted></video>
      ${scanGuide()}
      ${cameraCover('barcode-scanner-loading', 'Membuka kamera...')}
    </div>
    <p id="barcode-scanner-status" class="camera-status" role="status">Mencari barcode...</p>`,
  footer: button('Batal', { click: 'close-barcode-camera-scanner' }),
})
