/*
 * Turns write-offs, supplier claims and damage movements into markup, as history cards or as table
 * rows. Both kinds of card end in documentCard, which fixes the layout, while the functions before
 * it choose the badges, texts and buttons. A pending claim gets buttons that settle it, and a
 * settled one gets a line with its outcome. Nothing is changed here: a button only carries an
 * action name and the claim's id for the click handling. Costs on the cards pass through
 * maskedCost under 'STOCK_WASTE'.
 */
import {
  describeCompensation,
  formatNumericDate,
  formatRupiah,
  formatShortDate,
  isMonetaryCompensation,
  joinSafeHtml,
  type SafeHtml,
  type StockMutationRecord,
  type SupplierReturnRecord,
  safeHtml,
} from '../../domain/index.js'
import { button, type Content } from '../../markup/controls.js'
import { maskedCost } from '../../markup/masked_money.js'
import { badge, emptyState } from '../../markup/records.js'
import { plainRupiah } from '../common/stock_text.js'
import { claimedGoods, isPending } from './claim_rules.js'
import { type BapEntry, quantityOf } from './waste_rules.js'

/**
 * Built once when the module loads and reused by every write-off card and damage row.
 */
const BAP = badge('BAP Pemusnahan', { tone: 'bad' })

export function bapCards(entries: readonly BapEntry[]): SafeHtml {
  if (entries.length > 0) return joinSafeHtml(entries.map(bapCard))
  return emptyState(
    'Belum ada riwayat pemusnahan BAP',
    'Dokumen BAP pemusnahan barang rusak/expired akan tampil di sini.',
  )
}

export function claimCards(claims: readonly SupplierReturnRecord[]): SafeHtml {
  if (claims.length > 0) return joinSafeHtml(claims.map(claimCard))
  return emptyState(
    'Belum ada riwayat retur supplier',
    'Barang rusak yang diserahkan ke distributor akan tercatat di sini.',
  )
}

export function damageRows(mutations: readonly StockMutationRecord[]): SafeHtml {
  // The colspan has to equal the number of cells in the rows below, which is six.
  if (mutations.length === 0) return safeHtml`<tr><td colspan="6">Belum ada catatan barang rusak.</td></tr>`
  // The quantity keeps its stored sign here, so a movement of -3 reads -3, whereas bapCard drops
  // the sign.
  return joinSafeHtml(
    mutations.map(
      ({ date, time, productName, qty, note, operator }) => safeHtml`<tr>
        <td><span class="unbroken">${date}</span> ${time}</td><td>${productName}</td><td>${BAP}</td>
        <td data-figure>${qty}</td><td>${note || '-'}</td><td>${operator || 'Kasir'}</td>
      </tr>`,
    ),
  )
}

function bapCard(entry: BapEntry): SafeHtml {
  const { notes, unit } = entry
  // Documents hold a positive quantity and movements a negative one, so -3 and 3 both become 3,
  // and the minus is written in the text instead. A quantity of 0 counts as 1.
  const qty = Math.abs(entry.qty) || 1
  const reason = entry.reason || 'Rusak kemasan / expired'
  // A total loss of 0, which entryOf fills in for a movement without one, falls back to quantity
  // times cost: 3 at 5000 gives 15000. The notes are added in brackets only when they differ from
  // the reason, so the same text doesn't appear twice.
  return documentCard({
    marks: BAP,
    when: `${entry.date || '-'} ${entry.time}`,
    goods: entry.productName || 'Produk',
    lines: [
      safeHtml`${quantityOf({ qty, unit })} · HPP -${maskedCost(plainRupiah(entry.totalLoss || qty * entry.costPrice), 'STOCK_WASTE')}`,
      `${reason}${notes && notes !== reason ? ` (${notes})` : ''} · Oleh: ${entry.operator || 'Kasir'}`,
    ],
    end: badge(`-${quantityOf({ qty, unit })}`, { tone: 'bad' }),
  })
}

function claimCard(claim: SupplierReturnRecord): SafeHtml {
  const { totalClaim, compensationType, notes, returnedAt } = claim
  const state = isPending(claim) ? badge('BELUM DIKLAIM', { tone: 'warn' }) : badge('SUDAH DIKLAIM', { tone: 'ok' })
  // Made once and passed on to outcome, so the amount is masked alike in both lines of the card.
  const amount = maskedCost(formatRupiah(totalClaim), 'STOCK_WASTE')
  const value = safeHtml`${quantityOf(claim)} · ${amount} (${describeCompensation(compensationType)})`
  // The same isPending test picks the badge above, so the badge and the buttons can't contradict
  // each other.
  const { foot, end } = isPending(claim) ? waysToSettle(claim) : outcome(claim, amount)
  return documentCard({
    marks: safeHtml`${badge('Retur supplier')} ${state}`,
    when: returnedAt ? formatShortDate(returnedAt) : '-',
    goods: claimedGoods(claim),
    lines: [notes ? safeHtml`${value} · ${notes}` : value, foot],
    end,
  })
}

function waysToSettle({ id, supplierName, compensationType }: SupplierReturnRecord) {
  const data = { 'claim-id': id }
  // Goods can be settled in one way only, by receiving the replacement, so one button is enough
  // and no settlement is sent.
  if (!isMonetaryCompensation(compensationType)) {
    return {
      foot: supplierName,
      end: button('Terima Barang Pengganti', { click: 'confirm-supplier-replacement', data }),
    }
  }
  // Both buttons share one action and differ in `settlement`, which reaches the page as
  // data-settlement beside data-claim-id.
  const settle = (text: string, settlement: string) =>
    button(text, { click: 'confirm-supplier-credit', data: { ...data, settlement } })
  return {
    foot: `${supplierName} · Pilih tujuan pengembalian:`,
    end: safeHtml`${settle('Potong Faktur / Owner', 'CREDIT_NOTE')} ${settle('Masuk Laci Kasir', 'CASH_DRAWER')}`,
  }
}

function outcome(claim: SupplierReturnRecord, amount: SafeHtml) {
  const day = claim.resolvedAt ? ` · ${formatNumericDate(claim.resolvedAt)}` : ''
  // The empty `end` is falsy, which makes documentCard leave out the whole actions block.
  return {
    foot: safeHtml`${claim.supplierName} · <span data-tone="ok">${compensationText(claim, amount)}${day}</span>`,
    end: '',
  }
}

function compensationText(claim: SupplierReturnRecord, amount: SafeHtml): Content {
  const { compensationType } = claim
  // The drawer is tested before the general monetary case, which would otherwise word it as an
  // invoice deduction if it counts as monetary. Upper-casing lets 'cash_drawer' match too, and a
  // missing type goes on to the next test.
  if (compensationType?.toUpperCase() === 'CASH_DRAWER') return safeHtml`Tunai masuk laci (+${amount})`
  if (isMonetaryCompensation(compensationType)) return safeHtml`Potong faktur / Owner (${amount})`
  // What remains is settled in goods, so the text gives the quantity received and no amount.
  return `Diterima (+${quantityOf(claim)})`
}

function documentCard(card: {
  marks: SafeHtml
  when: string
  goods: string
  lines: Content[]
  end: Content
}): SafeHtml {
  return safeHtml`<article class="item">
    <div class="item-text">
      <span class="together">${card.marks} <small class="unbroken">${card.when}</small></span>
      <strong>${card.goods}</strong>${card.lines.map((line) => safeHtml`<small>${line}</small>`)}
    </div>
    ${card.end ? safeHtml`<div class="item-actions">${card.end}</div>` : ''}
  </article>`
}
