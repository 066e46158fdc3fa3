/*
 * Builds the cards of the running count list and of the counts already booked, as markup only: no
 * state is kept here and the page is never touched. Each line becomes a card whose badge comes
 * from the difference between counted and system stock, and whose small print comes from the
 * barcode, the stock and possibly an earlier counter. Badge and small print are exported because
 * count_list.ts also writes them into a card that is already shown, so a card reads the same
 * whether drawn or updated.
 */
import {
  formatDayAndTime,
  joinSafeHtml,
  type SafeHtml,
  type StockMutationRecord,
  safeHtml,
} from '../../domain/index.js'
import { controlAttributes } from '../../markup/attributes.js'
import { button, type Content } from '../../markup/controls.js'
import { maskedCost } from '../../markup/masked_money.js'
import { emptyState, item, type Tone } from '../../markup/records.js'
import { plainRupiah, signed } from '../common/stock_text.js'
import { formerCounter, type StockOpnameLine } from './count_rules.js'

const EVEN = '0 (Klop)'

/**
 * A shortage and a surplus get the same tone: 9 counted against 12 gives -3, 15 gives 3, and both
 * are `bad`.
 */
export function getDiffBadgeMeta(
  systemStock: number,
  physicalStock: number | undefined,
): { label: string; tone: Tone } {
  // An emptied figure isn't a count of zero. This has to come before the subtraction, which would
  // make NaN of it and take it for a difference.
  if (physicalStock === undefined) return { label: 'Belum dihitung', tone: 'warn' }
  const difference = physicalStock - systemStock
  return difference === 0 ? { label: EVEN, tone: 'ok' } : { label: signed(difference), tone: 'bad' }
}

export function countCards(lines: readonly StockOpnameLine[], cashier: string): SafeHtml {
  if (lines.length > 0) return joinSafeHtml(lines.map((line) => countCard(line, cashier)))
  return emptyState(
    'Belum ada produk di daftar SO',
    safeHtml`Scan barcode, ketik nama produk di atas, atau klik tombol <b>+ Tambah item</b> untuk menambahkan beberapa produk sekaligus.`,
  )
}

export function historyCards(movements: readonly StockMutationRecord[]): SafeHtml {
  if (movements.length > 0) return joinSafeHtml(movements.map(historyCard))
  return emptyState(
    'Belum ada riwayat Stock Opname (SO)',
    'Penyesuaian fisik stok di rak yang disimpan akan tercatat di sini.',
  )
}

/**
 * Plain text rather than markup, since it goes into the card's template and through `writeText`
 * alike. The counter's name is added only where `formerCounter` returns one.
 */
export function cardNote(line: StockOpnameLine, cashier: string): string {
  const counter = formerCounter(line, cashier)
  return `${line.barcode} · Sistem: ${line.sysStock} ${line.unit}${counter ? ` · Dihitung ${counter}` : ''}`
}

function countCard(line: StockOpnameLine, cashier: string): SafeHtml {
  const { productId, name, sysStock, physStock } = line
  const { label, tone } = getDiffBadgeMeta(sysStock, physStock)
  const data = { 'product-id': productId }
  const field = controlAttributes({ label: `Fisik ${name}`, input: 'set-vel-so-qty', data })
  // count_list.ts finds a card by `data-so-item-card` among the direct children of the list, then
  // takes its first `small` for the note and its first `input` for the figure. Another `small` or
  // `input` placed before these would be overwritten instead.
  return safeHtml`<article class="item count-card" data-so-item-card="${productId}">
    <div class="item-text"><strong>${name}</strong><small>${cardNote(line, cashier)}</small></div>
    <span class="badge" data-tone="${tone}" data-so-diff-badge="${productId}">${label}</span>
    <div class="count-entry">
      <small>Fisik nyata di rak</small>
      <div class="stepper">
        ${button('−', { label: `Kurangi fisik ${name}`, click: 'dec-vel-so-qty', data })}
        <input type="number" min="0" inputmode="numeric" value="${physStock ?? ''}"${field} />
        ${button('+', { label: `Tambah fisik ${name}`, click: 'inc-vel-so-qty', data })}
      </div>
    </div>
    ${button('✕', { tone: 'quiet', label: 'Hapus item SO', click: 'remove-vel-so-item', data })}
  </article>`
}

function historyCard(movement: StockMutationRecord): SafeHtml {
  const { qty, barcode, productId, time, operator, note, reason } = movement
  const date = movement.date || movement.timestamp.split('T')[0] || '-'
  // Without a sign, which is put in front of the masked amount below: -3 at a cost of 2000 gives
  // 6000, shown after a `-`. With no quantity or no cost the value is 0 and the note is left out.
  const value = Math.abs(qty) * movement.costPrice
  const toned = (text: Content) => safeHtml`<span data-tone="${toneOf(qty)}">${text}</span>`
  return item({
    title: movement.productName || 'Produk',
    lines: [
      `${barcode || productId || '-'} · ${formatDayAndTime(date, time)} · Petugas: ${operator || 'Kasir'}`,
      note || reason || 'Penyesuaian Fisik Stock Opname',
    ],
    figure: toned(qty === 0 ? EVEN : signed(qty)),
    figureNote:
      value > 0 ? toned(safeHtml`HPP ${qty < 0 ? '-' : '+'}${maskedCost(plainRupiah(value), 'STOCK_OPNAME')}`) : '',
  })
}

/**
 * Unlike the badge of a running count, a booked surplus is only `warn`; a shortage is `bad`.
 */
function toneOf(qty: number): Tone {
  if (qty === 0) return 'ok'
  return qty > 0 ? 'warn' : 'bad'
}
