/*
 * Builds the sheet for finding, connecting and testing a receipt printer. It starts in the
 * disconnected state, and the status, device list and button texts carry ids so that each can be
 * updated in place.
 */
import { safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { badge } from '../../../markup/records.js'

/**
 * Shared by the dialog, its close button and the two buttons that name it in after-close-modal, so
 * a rename cannot leave one of them pointing at nothing.
 */
const ID = 'modal-bluetooth-quick'

/**
 * The texts here, the empty queue and the "Belum Terhubung" of the subtitle describe the same
 * disconnected state; change them together.
 */
const status = safeHtml`<section id="modal-bt-status-card" class="strip" data-tone="plain">
  <span id="modal-bt-status-dot" class="dot"></span>
  <div class="item-text">
    <strong id="modal-bt-status-text">Terputus</strong>
    <small id="modal-bt-detail-text">Klik tombol di bawah untuk menyambungkan.</small>
  </div>
  ${badge('58mm', { id: 'modal-bt-paper-badge' })}
  ${button('Putuskan', {
    id: 'btn-modal-bt-disconnect-quick',
    tone: 'danger',
    click: 'universal-disconnect-printer',
    data: { 'after-close-modal': ID },
  })}
</section>`

const devices = safeHtml`<section class="stack">
  <div class="heading"><h3>Printer di sekitar</h3><small id="modal-bt-queue-info">0 Tugas (Siaga)</small></div>
  <div id="modal-bt-device-list" class="list"></div>
</section>`

/**
 * It is the last dialog on the page, so it lies above the others at level 60, though below the
 * receipt at 70. The two mode-dependent button texts sit in spans, and writing to a span leaves
 * the rest of its button alone.
 */
export const bluetoothSheetDialog = dialog({
  id: ID,
  layer: 60,
  phone: 'bottom',
  modalBackdrop: true,
  backdropClose: true,
  noPrint: true,
  title: 'Cari printer Bluetooth',
  subtitle: safeHtml`Pilih printer thermal untuk mencetak struk · <span id="modal-bt-device-name">Belum Terhubung</span>`,
  body: safeHtml`${status}${devices}
    ${button(safeHtml`<span id="btn-modal-bt-connect-text">Pindai &amp; Hubungkan Printer (BLE)</span>`, {
      id: 'btn-modal-bt-connect',
      tone: 'primary',
      size: 'l',
      icon: 'bluetooth',
      click: 'universal-connect-printer',
    })}
    <div class="btn-group">
      ${button(safeHtml`<span id="btn-modal-bt-switch-mode-text">Ganti ke Mode Direct WebUSB (PC)</span>`, {
        id: 'btn-modal-bt-switch-mode',
        icon: 'transfer',
        click: 'toggle-printer-driver-quick',
      })}
      ${button('Tes Print', { icon: 'printer', click: 'test-print-receipt', data: { 'after-close-modal': ID } })}
    </div>
    <small class="field-note">Printer yang pernah disambungkan akan dicoba lagi otomatis saat aplikasi dibuka.</small>`,
  footer: closeButton('Tutup', ID, 'close-modal'),
})
