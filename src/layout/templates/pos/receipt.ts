/*
 * Defines the receipt preview dialog: an empty paper area, a phone number field and the buttons
 * for closing, sending and printing. The receipt itself is written into thermal-receipt-content by
 * its id before there is anything to see.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, phoneField } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { badge } from '../../../markup/records.js'

const ID = 'modal-receipt'

/**
 * The print label sits in a span with its own id, so its text can be replaced without rebuilding
 * the button and losing its icon. The paper starts with the width-58 class.
 */
export const receiptDialog = dialog({
  id: ID,
  layer: 70,
  phone: 'bottom',
  modalBackdrop: true,
  onScan: 'close',
  noPrint: true,
  title: 'Pratinjau struk kasir',
  subtitle: 'Cetak thermal atau kirim struk via WhatsApp',
  body: safeHtml`
    <div id="modal-receipt-scroll" class="paper-desk">
      <div id="thermal-receipt-content" class="thermal-receipt width-58"></div>
    </div>
    ${phoneField({
      id: 'receipt-wa-phone',
      label: 'Nomor WhatsApp pelanggan',
      placeholder: 'Contoh: 081234567890',
      note: badge('Siap Kirim WA', { id: 'receipt-wa-member-badge', tone: 'ok' }),
    })}`,
  footer: safeHtml`
    ${closeButton('Tutup', ID, 'close-modal')}
    ${button('Kirim struk WA', {
      icon: 'message',
      title: 'Kirim struk belanja ke nomor WhatsApp pelanggan',
      click: 'send-receipt-wa',
    })}
    ${button(safeHtml`<span id="btn-print-receipt-text">Cetak Bluetooth</span>`, {
      id: 'btn-print-receipt',
      tone: 'primary',
      icon: 'printer',
      title: 'Cetak langsung ke printer RUV Bluetooth',
      click: 'print-receipt',
    })}`,
})
