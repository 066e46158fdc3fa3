/*
 * Builds the sales report dialog for a shift: turnover and profit tiles, takings by payment method
 * and a list of best sellers. The figures here are zero placeholders, and real ones are written in
 * later through the element ids. Rows that do not apply to every shift start hidden. The footer
 * offers an export and a printed summary as named actions.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { card, figureRow, statTile } from '../../../markup/records.js'

const ID = 'vel-modal-report'

/**
 * Each tile has one id for the main figure and another for the line beneath it, so the two are
 * updated separately. The till note below starts empty and takes no text until there is something
 * to explain.
 */
const results = safeHtml`<div class="tiles">
  ${statTile('Omzet bersih toko', 'Rp 0', {
    id: 'vel-report-net-turnover',
    foot: safeHtml`<span id="vel-report-trx-count">0 Transaksi Selesai</span>`,
  })}
  ${statTile('Laba bersih real', '+Rp 0', {
    id: 'vel-report-net-profit',
    tone: 'ok',
    foot: safeHtml`<span id="vel-report-profit-margin">Margin Laba: 0.0%</span>`,
  })}
</div>
<small id="vel-report-till-note" class="field-note"></small>`

/** The bar's width is its share of what came in. */
function shareBar(id: string, tone: 'ok' | 'info' | 'warn'): SafeHtml {
  // The id sits on the inner element, the one whose width is set; the outer one is the full track
  // and carries the tone. Takings of 30 out of 120 would make the inner bar 25 percent wide.
  return safeHtml`<div class="share" data-tone="${tone}"><div id="${id}"></div></div>`
}

/**
 * The credit row is wrapped so that figure and bar are hidden or shown as one. The refund row has
 * no wrapper and therefore gets its own `rowId`: `vel-report-refunds` addresses the amount,
 * `vel-report-refunds-row` the row to reveal. The deposit note under cash is hidden separately as
 * well.
 */
const payments = card(
  safeHtml`<div>
      ${figureRow('Tunai di laci kasir', 'Rp 0 (0 nota)', { id: 'vel-report-cash-sales' })}
      <small id="vel-report-cash-dp-note" class="field-note hidden"></small>
      ${shareBar('vel-report-cash-bar', 'ok')}
    </div>
    <div>
      ${figureRow('QRIS dan non-tunai', 'Rp 0 (0 nota)', { id: 'vel-report-qris-sales' })}
      ${shareBar('vel-report-qris-bar', 'info')}
    </div>
    <div id="vel-report-kasbon-row" class="hidden">
      ${figureRow('Piutang kasbon (belum lunas)', 'Rp 0 (0 nota)', { id: 'vel-report-kasbon-sales' })}
      ${shareBar('vel-report-kasbon-bar', 'warn')}
    </div>
    ${figureRow('Retur penjualan', 'Rp 0', { id: 'vel-report-refunds', rowId: 'vel-report-refunds-row', hidden: true })}`,
  { heading: 'Penerimaan berdasarkan cara bayar' },
)

/**
 * The hint sits inside the container, so rendering products must replace the content and not
 * append to it.
 */
const bestSellers = card(
  safeHtml`<div id="vel-report-top-products" class="list"><small class="field-note">Belum ada produk terjual hari ini.</small></div>`,
  { heading: 'Top 5 produk terlaris hari ini' },
)

/**
 * There are no tabs, so the whole report scrolls as one body and the footer applies to all of it.
 */
export const shiftReportDialog = dialog({
  id: ID,
  layer: 60,
  title: 'Laporan penjualan shift',
  subtitle: 'Omzet, penerimaan, dan produk terlaris hari ini',
  body: safeHtml`${results}${payments}${bestSellers}`,
  footer: safeHtml`
    ${closeButton('Tutup', ID, 'close-vel-modal')}
    ${button('Ekspor XLS', {
      icon: 'spreadsheet',
      title: 'Ekspor laporan ke file Excel (.xlsx)',
      click: 'export-transactions-excel',
    })}
    ${button('Cetak rekap', { tone: 'primary', icon: 'printer', click: 'print-vel-shift-report' })}`,
})
