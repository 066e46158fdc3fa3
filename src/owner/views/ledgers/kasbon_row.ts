/*
 * Builds the card of one debt, with its status, what is left to pay, the amounts behind that, the
 * payments and a closing line. The sums come ready-made in the Debt and are only laid out here.
 * History lines and the closing line share one two-sided layout.
 */
import {
  describeKasbonPaymentMethod,
  type KasbonPaymentRecord,
  type SafeHtml,
  safeHtml,
} from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { kasbonStatusOf } from '../../../markup/kasbon_status.js'
import { badge } from '../../../markup/records.js'
import { formatIndoDate, formatRupiah } from '../../data/formats.js'
import type { Debt } from '../../figures/debts.js'
import { ascendingBy } from '../../figures/sorted_by.js'
import { cardRow, dotted, figureGrid, toned } from '../../ui/card_table.js'
import { does } from '../../ui/controls.js'
import { chatNumberOf } from './kasbon_reminder.js'

export function debtRow({ account, payments, balance, instalments }: Debt): SafeHtml {
  const { id, trxId, memberName, memberPhone, dueDate, note, date } = account
  const { label, tone } = kasbonStatusOf(balance)
  // Carries only the id, by which sendOwnerKasbonWhatsApp looks up the record. The button is
  // placed only if chatNumberOf finds a number, so a voided debt has none.
  const remind = button('Kirim WA', { icon: 'message', ...does('send-owner-kasbon-wa', { 'kasbon-id': id }) })
  return cardRow({
    title: safeHtml`${memberName} ${badge(label, { tone })}`,
    lines: [dotted(memberPhone || '-', trxId || id)],
    figure: toned(formatRupiah(balance.remaining), balance.remaining > 0 ? 'bad' : 'ok'),
    figureNote: 'Sisa piutang',
    details: [
      figureGrid(
        ['Tagihan', formatRupiah(balance.principal)],
        ['DP Tunai', formatRupiah(balance.dpAmount)],
        ['Cicilan', formatRupiah(instalments)],
        ['Tempo', dueDate || '-', balance.isOverdue ? 'bad' : 'plain'],
      ),
      ...history(payments),
      ends(note ? `Catatan: ${note}` : `Tgl nota: ${formatIndoDate(date)}`, chatNumberOf(account) ? remind : ''),
    ],
  })
}

/**
 * Gives a list, as the caller spreads it among the card's details; without payments it is one
 * sentence and no heading.
 */
function history(payments: readonly KasbonPaymentRecord[]): SafeHtml[] {
  if (payments.length === 0) return [safeHtml`Belum ada DP atau cicilan masuk.`]
  // Oldest first, unlike the list of debts.
  const lines = ascendingBy(payments, ({ createdAt, date }) => createdAt || date).map((payment) => {
    const { date, time, isDp, note, paymentMethod, amount } = payment
    // A down payment is named as such even if it has a note. Otherwise the note wins, and the
    // method is named only without one.
    const kind = isDp ? 'DP Tunai' : note || describeKasbonPaymentMethod(paymentMethod).toUpperCase()
    return ends(`${formatIndoDate(date)} ${time} · ${kind}`, toned(`+${formatRupiah(amount)}`, 'ok'))
  })
  return [toned('Riwayat DP & Cicilan', 'plain'), ...lines]
}

function ends(left: string, right: SafeHtml | ''): SafeHtml {
  return safeHtml`<span class="ends"><span>${left}</span>${right}</span>`
}
