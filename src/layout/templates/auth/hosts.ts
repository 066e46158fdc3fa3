import { safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { icon } from '../../../markup/icons.js'

/** What the page prints; the screens that print fill it first. */
export const printableReceiptHost = safeHtml`<div id="printable-receipt-container" class="hidden" aria-hidden="true"></div>`

/** A popover, which stays in sight and within reach beside any dialog. */
export const printSpoolerHost = safeHtml`<div id="print-spooler-widget" class="toast no-print hidden" popover="manual"
  role="status">
  <span id="spooler-icon-container" class="toast-sign">
    <span id="spooler-icon">${icon('printer')}</span><span id="spooler-ping"></span>
  </span>
  <div class="spooler-job">
    <div><strong id="spooler-job-title">Mencetak Dokumen...</strong><small id="spooler-queue-count">Antrean: 0 tugas</small></div>
    <div><span id="spooler-status-desc">Mengirim data ke printer...</span><small id="spooler-progress-percent">0%</small></div>
    <div class="share" data-tone="info"><div id="spooler-progress-bar"></div></div>
  </div>
  ${button('Batal', {
    id: 'btn-spooler-cancel',
    title: 'Batalkan tugas / bersihkan antrean macet',
    click: 'cancel-print-queue',
  })}
</div>`

/** A popover, so that a toast can be lifted above native dialogs, which no level reaches. */
export const toastHost = safeHtml`<div id="toast-container" class="no-print" popover="manual" aria-live="polite"></div>`
