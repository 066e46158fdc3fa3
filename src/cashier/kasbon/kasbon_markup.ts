/*
 * Turns accounts into the HTML of the debt cards, with the payment form inside the selected card.
 * `kasbonList` draws one card per account or an empty state; a card takes its figures from the
 * computed balance and its names from the debt record. Nothing is stored or handled here: the
 * buttons carry only a `click` name and the ids that a handler needs.
 */
import {
  formatDayAndTime,
  formatRupiah,
  groupThousands,
  joinSafeHtml,
  type KasbonBalance,
  type SafeHtml,
  safeHtml,
} from '../../domain/index.js'
import { button, group, moneyField, selectField, textField } from '../../markup/controls.js'
import { kasbonStatusOf } from '../../markup/kasbon_status.js'
import { badge, emptyState, notice, type Tone } from '../../markup/records.js'
import type { Account } from './kasbon_rules.js'

const METHODS = [
  { value: 'cash', text: 'Tunai (Masuk Laci Shift)' },
  { value: 'qris', text: 'QRIS' },
  { value: 'transfer', text: 'Transfer Bank' },
]

export function kasbonList(accounts: readonly Account[], selectedId: string | null): SafeHtml {
  if (accounts.length > 0) return joinSafeHtml(accounts.map((account) => renderKasbonCard(account, selectedId)))
  return emptyState(
    'Tidak ada data kasbon pada filter ini',
    'Transaksi metode Kasbon dari layar kasir akan otomatis muncul di sini.',
    { icon: 'kasbon' },
  )
}

function renderKasbonCard({ debt, balance }: Account, selectedId: string | null): SafeHtml {
  const { remaining } = balance
  // A settled debt loses its payment form even while its id is still the selected one, so nothing
  // can be entered against a remainder of 0.
  const isSelected = debt.id === selectedId && remaining > 0
  const data = { 'kasbon-id': debt.id }
  const payText = isSelected ? 'Tutup Form Bayar' : 'Terima Bayar'
  // The pay button is spread from an array, so at a remainder of 0 the group just has one button
  // fewer. The receipt button carries the sale's `trxId`, the other two the debt's own id.
  return safeHtml`<article class="card debt" data-kasbon-card-id="${debt.id}" aria-current="${isSelected}">
    <header>
      <div class="item-text">
        <strong>${debt.memberName} ${statusBadge(balance)}</strong>
        <small>${debt.memberPhone || '-'} · ${debt.trxId || debt.id}</small>
      </div>
      <dl>${figure('Sisa piutang', formatRupiah(remaining), remaining > 0 ? 'bad' : 'ok')}</dl>
    </header>
    <dl>
      ${figure('Tagihan', formatRupiah(balance.principal))}
      ${figure(balance.dpAmount > 0 ? 'Terbayar (incl. DP)' : 'Terbayar', formatRupiah(balance.paidTotal))}
      ${figure('Tempo', formatDayAndTime(debt.dueDate ?? '-'), balance.isOverdue ? 'bad' : 'plain')}
    </dl>
    ${debt.note ? notice(debt.note) : ''}
    ${group(
      ...(remaining > 0
        ? [button(payText, { tone: isSelected ? 'plain' : 'primary', click: 'kasbon-open-pay', data })]
        : []),
      button('Struk', { icon: 'receipt', click: 'kasbon-print-trx', data: { 'trx-id': debt.trxId } }),
      button('WA', { icon: 'message', click: 'kasbon-send-wa', data }),
    )}
    ${isSelected ? payPanel(debt.memberName, remaining) : ''}
  </article>`
}

/**
 * The label comes from the computed balance, not from `debt.status`, so that badge and figures
 * agree.
 */
function statusBadge(balance: KasbonBalance): SafeHtml {
  const { label, tone } = kasbonStatusOf(balance)
  return badge(label, { tone })
}

function figure(caption: string, value: string, tone: Tone = 'plain'): SafeHtml {
  return safeHtml`<div><dt>${caption}</dt><dd data-tone="${tone}">${value}</dd></div>`
}

/** The card's head may be scrolled out of sight: whose money it is stands at the amount and on the button too. */
function payPanel(name: string, remaining: number): SafeHtml {
  // The amount starts as the whole remainder, so saving without typing settles the debt. The ids
  // are fixed, so the page can hold one such panel at a time; selecting by a single debt id keeps
  // to that.
  return safeHtml`<section id="vel-kasbon-pay-panel" class="stack">
    <div class="heading">
      <h3>Catat Pembayaran Kasbon</h3>${button('Tutup', { tone: 'quiet', click: 'kasbon-close-pay' })}
    </div>
    <div class="columns">
      ${moneyField({
        id: 'vel-kasbon-pay-amount',
        label: `Nominal bayar ${name}`,
        value: groupThousands(remaining),
        actions: button('Bayar lunas', { tone: 'quiet', click: 'kasbon-pay-full' }),
      })}
      ${selectField({ id: 'vel-kasbon-pay-method', label: 'Metode terima', choices: METHODS })}
    </div>
    ${textField({ id: 'vel-kasbon-pay-note', label: 'Catatan', optional: true, placeholder: 'Contoh: Cicilan tahap 1' })}
    ${button(`Simpan Pembayaran ${name}`, { tone: 'pay', icon: 'check', id: 'btn-kasbon-pay', click: 'kasbon-submit-pay' })}
  </section>`
}
