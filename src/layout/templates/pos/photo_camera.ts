/*
 * Builds the product photo dialog: a live video, a hidden canvas and a loading cover share one
 * container, and the footer sends the capture action.
 */
import { safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'
import { cameraCover } from './camera_view.js'

/**
 * The muted and playsinline attributes let the stream start by itself inside the page on phones,
 * where browsers restrict autoplay and may switch to full screen.
 */
export const photoCameraDialog = dialog({
  id: 'modal-camera-capture',
  layer: 50,
  width: 'list',
  phone: 'card',
  modalBackdrop: true,
  noPrint: true,
  close: 'close-product-camera-modal',
  title: 'Kamera Foto Produk',
  subtitle: 'Arahkan kamera ke produk, lalu klik tombol jepret.',
  body: safeHtml`<div class="camera-view">
    <video id="camera-stream-video" autoplay playsinline muted></video>
    <canvas id="camera-snapshot-canvas" class="hidden"></canvas>
    ${cameraCover('camera-loading-indicator', 'Menghubungkan ke kamera...')}
  </div>`,
  footer: safeHtml`
    ${button('Batal', { click: 'close-product-camera-modal' })}
    ${button('JEPRET FOTO SEKARANG', { tone: 'primary', icon: 'camera', click: 'capture-product-photo' })}`,
})
