/*
 * Builds the preview dialog for a cashier's shift deposit slip, with an empty receipt container in
 * the body and two print buttons that send separate actions.
 */
import { safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'

/**
 * The close option and the Selesai button carry the same action name, so a rename must touch both.
 */
export const klerkReceiptDialog = dialog({
  id: 'modal-receipt-klerk',
  layer: 50,
  keptOpenOn: 'backdrop',
  phone: 'card',
  modalBackdrop: true,
  noPrint: true,
  close: 'close-klerk-receipt-modal',
  title: 'Bukti Setoran Klerk Kasir',
  subtitle: 'Pratinjau & cetak struk serah terima shift',
  body: safeHtml`<div class="paper-desk">
    <div id="thermal-receipt-klerk-content" class="thermal-receipt width-58"></div>
  </div>`,
  footer: safeHtml`
    ${button('Selesai', { click: 'close-klerk-receipt-modal' })}
    ${button('PDF / Sistem', {
      icon: 'document',
      title: 'Cetak via dialog browser / simpan PDF',
      click: 'print-klerk-receipt-system',
    })}
    ${button('Cetak Struk Klerk', { tone: 'primary', icon: 'printer', click: 'print-klerk-receipt' })}`,
})
