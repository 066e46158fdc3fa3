import { safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { icon } from '../../../markup/icons.js'

/** What the page prints; the screens that print fill it first. */
export const printableReceiptHost = safeHtml`<div id="printable-receipt-container" class="hidden" aria-hidden="true"></div>`

export const printSpoolerHost = safeHtml`<div id="print-spooler-widget" class="no-print hidden" role="status">
  <span id="spooler-icon-container" class="item-picture">
    <span id="spooler-icon">${icon('printer')}</span><span id="spooler-ping" class="dot" data-tone="ok"></span>
  </span>
  <div class="item-text">
    <div class="heading">
      <strong id="spooler-job-title">Mencetak Dokumen...</strong><output id="spooler-progress-percent">0%</output>
    </div>
    <div class="share" data-tone="brand"><div id="spooler-progress-bar"></div></div>
    <div class="heading">
      <small id="spooler-status-desc">Mengirim data ke printer...</small>
      <small id="spooler-queue-count">Antrean: 0 tugas</small>
    </div>
  </div>
  ${button('Batal', {
    id: 'btn-spooler-cancel',
    title: 'Batalkan tugas / bersihkan antrean macet',
    click: 'cancel-print-queue',
  })}
</div>`

/** A popover, so that a toast can be lifted above native dialogs, which no level reaches. */
export const toastHost = safeHtml`<div id="toast-container" class="no-print" popover="manual" aria-live="polite"></div>`
