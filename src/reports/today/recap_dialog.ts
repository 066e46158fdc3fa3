/*
 * Shows the day's cash recap in a dialog, once the money gate lets the user through. One computed
 * recap feeds everything: the AMOUNTS table says which figure goes to which element, and three
 * notes add the number of sales, the till and the drawer. The other tills are asked after the
 * dialog has opened, and news from them leads to a full redraw.
 */
import { formatLocalIsoDate, formatRupiah } from '../../domain/index.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import { setShown, writeText } from '../../shell/page_elements.js'
import { recordsOfDay } from '../../store/repositories/record_day.js'
import { pos } from '../../store/state/pos.js'
import { hearOtherTills } from '../../sync/pull/other_tills.js'
import { computeDailyRecap, type DailyRecapSummary } from './daily_recap.js'
import { type Approval, withMoneyRight } from './money_gate.js'
import { tillNote } from './till_note.js'

export const RECAP_DIALOG = 'vel-modal-recap'

/** A row that is named here is shown only on a day that has such an amount. */
const AMOUNTS: readonly [id: string, figure: keyof DailyRecapSummary, lead?: string, rowId?: string][] = [
  ['vel-recap-net-turnover', 'netTurnover'],
  ['vel-recap-cash-in', 'cashSales'],
  ['vel-recap-cash-dp-note', 'kasbonDpAmount', 'Termasuk DP kasbon ', 'vel-recap-cash-dp-note'],
  ['vel-recap-qris-in', 'qrisSales'],
  ['vel-recap-transfer-in', 'transferSales'],
  ['vel-recap-kasbon-out', 'kasbonSales', '', 'vel-recap-kasbon-row'],
  ['vel-recap-kasbon-cashin', 'kasbonCashIn', '+', 'vel-recap-kasbon-cashin-row'],
  ['vel-recap-kasbon-bankin', 'kasbonBankIn', '+', 'vel-recap-kasbon-bankin-row'],
  ['vel-recap-supret-cashin', 'supplierReturnCashIn', '+', 'vel-recap-supret-cashin-row'],
  ['vel-recap-points-cut', 'pointDiscount', '-'],
  ['vel-recap-return-cut', 'returnAmount', '-'],
  ['vel-recap-cashdrop-cut', 'cashDropAmount', '-'],
  ['vel-recap-expense-drawer-cut', 'drawerExpenseAmount', '-'],
  ['vel-recap-expense-owner-info', 'ownerExpenseAmount', '', 'vel-recap-expense-owner-row'],
  ['vel-recap-drawer-cash', 'drawerCash'],
]

export function initRecapModal(approval: Approval = {}): void {
  withMoneyRight('Otorisasi Akses Rekap Kas & Transaksi Harian', approval, () => {
    // Drawn before it opens, so the dialog never appears with the figures of its last use.
    drawRecap()
    openModal(RECAP_DIALOG)
    // The dialog doesn't wait for the sync. It shows what this device knows, and is computed anew
    // only when the answer brought something.
    void hearOtherTills().then((hasNews) => hasNews && drawRecap())
  })
}

function drawRecap(): void {
  const recap = computeDailyRecap(pos)
  for (const [id, figure, lead = '', rowId = null] of AMOUNTS) {
    // The sign is text from the table and no part of the figure: a pointDiscount of 5000 is held
    // as a positive number and written with a minus before it.
    writeText(id, lead + formatRupiah(recap[figure]))
    // Entries without a row id pass null, as there is no row to hide for them. For the others an
    // amount of zero hides the row, although its text has just been written.
    setShown(rowId, recap[figure] > 0)
  }
  writeText('vel-recap-trx-count', `${recap.trxCount} Struk Selesai`)
  writeText('vel-recap-till-note', tillNote(recordsOfDay(pos.transactions, formatLocalIsoDate())))
  writeText('vel-recap-drawer-note', drawerNote(recap))
}

/** Says what the drawer has beneath the day's takings, and what of these lies elsewhere. */
function drawerNote({ initialCash, closedShiftCash, otherTillCash }: DailyRecapSummary): string {
  // The other till's cash can be negative, when more was paid out there than came in. A value of
  // -30000 is then told as a refund of 30000, so the reader never meets a minus in the sentence.
  // Parts that are zero are left out.
  const elsewhere = [
    ...(closedShiftCash === 0 ? [] : [`setoran shift yang sudah ditutup ${formatRupiah(closedShiftCash)}`]),
    ...(otherTillCash > 0 ? [`kas kasir lain ${formatRupiah(otherTillCash)}`] : []),
    ...(otherTillCash < 0 ? [`refund tunai kasir lain ${formatRupiah(-otherTillCash)}`] : []),
  ]
  // ListFormat joins the parts with the Indonesian word for "and". With no parts the whole
  // sentence is dropped, and only the float remains in the note.
  const outside = elsewhere.length === 0 ? '' : `. Di luar laci ini: ${new Intl.ListFormat('id').format(elsewhere)}`
  return `(Termasuk modal kasir ${formatRupiah(initialCash)}${outside})`
}
