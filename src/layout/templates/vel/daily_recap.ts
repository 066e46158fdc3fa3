/*
 * Lays out the daily cash recap: two large tiles for net turnover and drawer cash, then a card
 * with the payment flows. No sums are made here; amounts start at zero and are written in by id.
 * Rows that apply only on some days start hidden and have a second id for the row itself.
 */
import { safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { card, figureRow, statTile } from '../../../markup/records.js'

const ID = 'vel-modal-recap'

/**
 * The receipt count sits in its own span, so it can be updated apart from the turnover amount.
 */
const turnover = statTile('Total omzet bersih', 'Rp 0', {
  id: 'vel-recap-net-turnover',
  foot: safeHtml`<span id="vel-recap-trx-count">0 Struk</span>`,
})

/**
 * Where a row has both id and rowId, the first addresses the amount and the second the whole row.
 * Those five rows start hidden, so writing an amount is not enough: the row must be revealed as
 * well. The plus and minus signs belong to the starting text, so code that replaces an amount has
 * to write the sign again. A plus does not mean drawer cash: the QRIS / transfer repayments carry
 * one but go to the bank account.
 */
const flows = card(
  safeHtml`<div>
    ${figureRow(safeHtml`Uang tunai (cash) <small id="vel-recap-cash-dp-note" class="hidden"></small>`, 'Rp 0', {
      id: 'vel-recap-cash-in',
    })}
    ${figureRow('QRIS / e-wallet', 'Rp 0', { id: 'vel-recap-qris-in' })}
    ${figureRow('Transfer bank / debit', 'Rp 0', { id: 'vel-recap-transfer-in' })}
    ${figureRow('Piutang kasbon (belum lunas · non-laci)', 'Rp 0', {
      id: 'vel-recap-kasbon-out',
      rowId: 'vel-recap-kasbon-row',
      hidden: true,
    })}
    ${figureRow('Pelunasan kasbon tunai (masuk laci)', '+Rp 0', {
      id: 'vel-recap-kasbon-cashin',
      rowId: 'vel-recap-kasbon-cashin-row',
      hidden: true,
    })}
    ${figureRow('Pelunasan kasbon QRIS / transfer (masuk rekening)', '+Rp 0', {
      id: 'vel-recap-kasbon-bankin',
      rowId: 'vel-recap-kasbon-bankin-row',
      hidden: true,
    })}
    ${figureRow('Retur supplier tunai (masuk laci)', '+Rp 0', {
      id: 'vel-recap-supret-cashin',
      rowId: 'vel-recap-supret-cashin-row',
      hidden: true,
    })}
    ${figureRow('Potongan poin member', '-Rp 0', { id: 'vel-recap-points-cut' })}
    ${figureRow('Retur pembelian', '-Rp 0', { id: 'vel-recap-return-cut' })}
    ${figureRow('Setoran kas (cash drop)', '-Rp 0', { id: 'vel-recap-cashdrop-cut' })}
    ${figureRow('Pengeluaran lain-lain (laci)', '-Rp 0', { id: 'vel-recap-expense-drawer-cut' })}
    ${figureRow('Pengeluaran lain-lain (kas owner · non-laci)', 'Rp 0', {
      id: 'vel-recap-expense-owner-info',
      rowId: 'vel-recap-expense-owner-row',
      hidden: true,
    })}
  </div>`,
  { heading: 'Rincian pembayaran masuk' },
)

/**
 * The opening float of Rp 200rb in the note is only starting text, not a setting; it has its own
 * id so that the note can follow the actual float.
 */
const drawer = statTile('UANG FISIK DALAM LACI KASIR', 'Rp 0', {
  id: 'vel-recap-drawer-cash',
  tone: 'ok',
  foot: safeHtml`<span id="vel-recap-drawer-note">(Termasuk modal awal Rp 200rb)</span>`,
})

/**
 * The small line between the tiles and the list starts empty and is filled by id.
 */
export const dailyRecapDialog = dialog({
  id: ID,
  layer: 60,
  title: 'Rekap kas dan transaksi harian',
  subtitle: 'Peredaran uang dan metode pembayaran',
  // The drawer's cash is what this is opened for, so it stands above the long list.
  body: safeHtml`<div class="tiles">${turnover}${drawer}</div>
    <small id="vel-recap-till-note" class="field-note"></small>
    ${flows}`,
  footer: safeHtml`
    ${closeButton('Tutup', ID, 'close-vel-modal')}
    ${button('Ekspor XLS', {
      icon: 'spreadsheet',
      title: 'Ekspor rekap ke file Excel (.xlsx)',
      click: 'export-transactions-excel',
    })}
    ${button('Cetak rekap', { tone: 'primary', icon: 'printer', click: 'print-vel-daily-recap' })}`,
})
