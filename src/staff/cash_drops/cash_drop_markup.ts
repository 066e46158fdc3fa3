/*
 * Turns cash drops into the cards of the history, in the order given, or into a notice when there
 * are none.
 */
import {
  type CashDropRecord,
  formatDottedTime,
  formatRupiah,
  formatShortDate,
  joinSafeHtml,
  type SafeHtml,
} from '../../domain/index.js'
import { iconButton } from '../../markup/controls.js'
import { emptyState, item } from '../../markup/records.js'

export function cashDropCards(drops: readonly CashDropRecord[]): SafeHtml {
  if (drops.length > 0) return joinSafeHtml(drops.map(cashDropCard))
  return emptyState(
    'Belum ada riwayat setoran kas',
    'Semua bukti cash drop yang disetor ke brankas akan tercatat di sini.',
    { icon: 'safe' },
  )
}

function cashDropCard({ id, supervisor, timestamp, cashier, notes, amount }: CashDropRecord): SafeHtml {
  // A lone '-' stands for no notes and is left out like an empty text.
  const remark = notes && notes !== '-' ? ` · ${notes}` : ''
  // The receiver is the heading. The amount carries a minus, as the cash has left the drawer, and
  // the button carries the drop's id so that the reprint can find the record.
  return item({
    title: supervisor,
    lines: [`${formatShortDate(timestamp)}, ${formatDottedTime(timestamp)} · ${cashier} (${id})${remark}`],
    figure: `-${formatRupiah(amount)}`,
    actions: iconButton('printer', 'Cetak ulang bukti', {
      title: 'Cetak Ulang Bukti Setoran',
      click: 'reprint-cash-drop',
      data: { 'drop-id': id },
    }),
  })
}
