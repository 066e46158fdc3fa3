/*
 * Turns draft lines and stored receipts into the markup of the receipt dialog. A card carries the
 * receipt's id for its actions and an empty section for its items, which receivedItems fills
 * later. Draft lines show their costs openly, whereas those of stored receipts depend on the cost
 * right. The click names and data keys in the buttons are what ties this markup to the operations,
 * so both sides have to change together.
 */
import {
  formatDottedTime,
  formatShortDate,
  isCancelledRecord,
  joinSafeHtml,
  type LpbRecord,
  type SafeHtml,
  safeHtml,
} from '../../domain/index.js'
import { button, iconButton } from '../../markup/controls.js'
import { costRight, maskedCost } from '../../markup/masked_money.js'
import { badge, emptyState, item, type Tone } from '../../markup/records.js'
import { hasRight } from '../../shell/rights.js'
import { plainRupiah } from '../common/stock_text.js'
import type { LpbDraftLine } from '../shared_fields.js'
import { receivedQty, UNNAMED_SUPPLIER } from './receipt_rules.js'

export const SHOW_DETAIL = 'Lihat Rincian Item'
export const HIDE_DETAIL = 'Tutup Rincian Item'

/**
 * The keys are in capitals because receiptCard raises the payment type before looking it up. A
 * type that is not listed, such as TUNAI, gets the tone 'ok'.
 */
const PAYMENT_TONES: Readonly<Record<string, Tone>> = {
  KREDIT: 'warn',
  TEMPO: 'warn',
  TRANSFER: 'info',
  'TRANSFER BANK': 'info',
  KONSINYASI: 'plain',
}

export function draftList(draft: readonly LpbDraftLine[]): SafeHtml {
  if (draft.length === 0) {
    return emptyState(
      'Belum ada produk di faktur ini',
      'Scan barcode atau cari produk di atas untuk ditambahkan ke faktur penerimaan.',
    )
  }
  // The button carries the line's position in the draft, so the list has to be redrawn after a
  // line is removed, or the later buttons would point at the wrong lines.
  return joinSafeHtml(
    draft.map((line, idx) =>
      item({
        title: line.name,
        lines: [reckoning(line, line.cost)],
        figure: plainRupiah(line.qty * line.cost),
        actions: iconButton('delete', 'Hapus baris', {
          title: 'Hapus dari Faktur',
          click: 'remove-vel-lpb-item',
          data: { idx },
        }),
      }),
    ),
  )
}

export function receiptCards(receipts: readonly [position: number, receipt: LpbRecord][]): SafeHtml {
  if (receipts.length > 0) return joinSafeHtml(receipts.map(([position, receipt]) => receiptCard(receipt, position)))
  return emptyState(
    'Belum ada riwayat penerimaan barang (LPB)',
    'Semua faktur masuk dari supplier yang Anda simpan akan muncul di sini.',
  )
}

export function receivedItems({ items }: LpbRecord): SafeHtml {
  // Without the cost right the unit cost is passed as undefined, which drops it from the text, and
  // the figure goes through maskedCost. A subtotal of 0 or none is reckoned anew: 12 pieces at
  // 1000 give 12000.
  const rows = items.map((line) =>
    item({
      title: line.name || 'Produk',
      lines: [reckoning(line, hasRight(costRight('STOCK_MUTATION')) ? line.costPrice : undefined)],
      figure: maskedCost(plainRupiah(line.subtotal || line.qty * line.costPrice), 'STOCK_MUTATION'),
    }),
  )
  return safeHtml`<h4>Rincian barang diterima</h4>${rows.length > 0 ? rows : safeHtml`<small>Tidak ada data item</small>`}`
}

/** Its items are drawn when they are asked for: years of receipts have tens of thousands. */
function receiptCard(receipt: LpbRecord, index: number): SafeHtml {
  const { id, note, totalItems, items } = receipt
  const isVoid = isCancelledRecord(receipt)
  const payment = receipt.paymentType.toUpperCase() || 'TUNAI'
  // Made from the position, so it stays unique in the list even if two receipts share an id. The
  // section's data-receipt holds the real key.
  const detailId = `vel-lpb-detail-${index}`
  const data = { 'lpb-id': id }
  const voidButton = button('Batalkan', {
    tone: 'danger',
    title: 'Batalkan faktur LPB dan balikkan stok tanpa memotong profit',
    click: 'void-vel-lpb',
    data,
  })
  // A voided receipt shows its badge in place of the payment type and has no cancel button, but
  // can still be printed.
  return safeHtml`<article class="item receipt-card" data-void="${String(isVoid)}">
    <div class="item-text">
      <span class="together"><strong>${receipt.invoiceNo || id}</strong>
        ${isVoid ? badge('DIBATALKAN', { tone: 'bad' }) : badge(payment, { tone: PAYMENT_TONES[payment] ?? 'ok' })}</span>
      <small>${receipt.supplierName || UNNAMED_SUPPLIER} · ${momentOf(receipt)}</small>
      ${note ? safeHtml`<small>Catatan: ${note}</small>` : ''}
    </div>
    <div class="item-figure">
      <output data-total>${maskedCost(plainRupiah(receipt.totalValue), 'STOCK_MUTATION')}</output>
      <small>${totalItems || items.length} SKU · ${receivedQty(receipt)} qty</small>
    </div>
    <div class="item-actions">
      ${button(SHOW_DETAIL, { tone: 'quiet', click: 'toggle-vel-lpb-detail', data: { 'detail-id': detailId } })}
      ${isVoid ? '' : voidButton}${button('Cetak', { icon: 'printer', click: 'print-vel-lpb-receipt', data })}
    </div>
    <section id="${detailId}" class="list hidden" data-receipt="${id}"></section>
  </article>`
}

function momentOf({ date, time, createdAt }: LpbRecord): string {
  // A bare day would be read as midnight in Greenwich.
  const moment = date ? `${date}T00:00:00` : createdAt
  // Without a time of its own the receipt shows that of createdAt, and without that too, the
  // midnight set above.
  return `${formatShortDate(moment)}, ${time || formatDottedTime(createdAt || moment)}`
}

function reckoning({ qty, unit, barcode }: Pick<LpbDraftLine, 'qty' | 'unit' | 'barcode'>, cost?: number): string {
  // Only undefined hides the cost; a cost of 0 is still shown. With 12 pieces, no unit, no cost
  // and the barcode 8KOPI the text is "12 pcs · 8KOPI".
  const price = cost === undefined ? '' : ` × ${plainRupiah(cost)}`
  return `${qty} ${unit || 'pcs'}${price}${barcode ? ` · ${barcode}` : ''}`
}
