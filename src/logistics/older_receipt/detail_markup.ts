/*
 * Turns one goods receipt into markup in two forms: the detail shown in a dialog, and a narrow
 * proof for printing. The detail covers cost figures through costOf, while the proof prints them
 * in full, so whoever asks for the proof has to settle the right to see costs first. Both take
 * their totals from the stored receipt and add nothing up themselves, and both use receivedAt for
 * the date line.
 */
import { formatRupiah, isCancelledRecord, type LpbRecord, type SafeHtml, safeHtml } from '../../domain/index.js'
import { button } from '../../markup/controls.js'
import { notice } from '../../markup/records.js'
import { slipRow, slipSignatures } from '../common/slip_window.js'
import { costOf, figureCells } from './older_markup.js'

const VOID_NOTICE = 'Dokumen LPB ini telah DIBATALKAN dan stoknya sudah dibalik via Mutasi ADJUST (non-profit).'

/**
 * Trimming drops the gap that a blank time would leave, so the date then stands alone without a
 * trailing space.
 */
export function receivedAt({ date, time }: LpbRecord): string {
  return `${date} ${time}`.trim()
}

/**
 * A cancelled receipt gets the notice and a marked total but no void button, so a second void
 * can't be started from here. The data-void attribute carries the same state as the text 'true' or
 * 'false'.
 */
export function receiptDetail(receipt: LpbRecord): SafeHtml {
  const isVoid = isCancelledRecord(receipt)
  const voidButton = button('Batalkan LPB & Balikkan Stok (Khusus Owner)', {
    tone: 'danger',
    click: 'void-vel-lpb',
    data: { 'lpb-id': receipt.id },
  })
  return safeHtml`${isVoid ? notice(VOID_NOTICE, { tone: 'bad' }) : ''}
    ${facts(receipt)}${itemTable(receipt)}
    <div class="form-end" data-void="${String(isVoid)}">
      <div class="sum">
        <div>
          <strong>Total faktur${isVoid ? ' (Dibatalkan)' : ''}</strong>
          <span class="field-note">${receipt.totalItems} SKU · ${receipt.totalQty} qty</span>
        </div>
        <output data-total>${costOf(receipt.totalValue)}</output>
      </div>
      ${isVoid ? '' : voidButton}
    </div>`
}

/** For the system's print dialog. */
export function receiptProof(receipt: LpbRecord, storeName: string): SafeHtml {
  // Uses formatRupiah directly, without the masking of costOf. A line of 2 at 3000 prints as "2 x
  // Rp 3.000" with its stored subtotal "Rp 6.000" beside it.
  const { id, supplierName, operator } = receipt
  const items = receipt.items.map(
    ({ name, qty, costPrice, subtotal }) =>
      safeHtml`<p>${name}</p>${slipRow(`${qty} x ${formatRupiah(costPrice)}`, formatRupiah(subtotal))}`,
  )
  return safeHtml`<p class="centre bold">${storeName}</p>
    <p class="centre bold">BUKTI PENERIMAAN BARANG (LPB)</p>
    <p class="centre">${id}</p><hr />
    <p>Tanggal : ${receivedAt(receipt)}</p>
    <p>Supplier: ${supplierName}</p>
    <p>Petugas : ${operator || 'Admin'}</p><hr />
    ${items}<hr />
    <div class="bold">${slipRow('TOTAL:', formatRupiah(receipt.totalValue))}</div><hr />
    ${slipSignatures(
      { caption: 'Pengirim,', name: supplierName || 'Supplier' },
      { caption: 'Penerima,', name: operator || 'Petugas' },
    )}<hr />
    <p class="centre">Cetak: ${receivedAt(receipt)}</p>`
}

/**
 * Rows with empty text are dropped by the filter. The note has no fallback, so a receipt without
 * one simply shows no "Catatan" row, while a missing supplier or invoice number still shows a
 * dash.
 */
function facts(receipt: LpbRecord): SafeHtml {
  const rows = [
    ['Supplier', receipt.supplierName || '-'],
    ['No. Faktur', receipt.invoiceNo || '-'],
    ['Tanggal', receivedAt(receipt)],
    ['Pembayaran', receipt.paymentType || 'KREDIT'],
    ['Operator', receipt.operator || 'Admin'],
    ['Catatan', receipt.note],
  ]
  return safeHtml`<dl class="columns receipt-facts">${rows
    .filter(([, text]) => text)
    .map(([caption, text]) => safeHtml`<div><dt>${caption}</dt><dd>${text}</dd></div>`)}</dl>`
}

/**
 * The footer's spans of 3, 1 and 2 must add up to the six header columns. figureCells supplies the
 * three figure cells of each row, so a change there shifts this table too.
 */
function itemTable({ items, totalQty, totalValue }: LpbRecord): SafeHtml {
  const rows = items.map(
    (line, index) =>
      safeHtml`<tr><td>${index + 1}</td> <td>${line.name}</td> <td>${line.barcode}</td> ${figureCells(line, costOf)}</tr>`,
  )
  return safeHtml`<div class="table-scroll"><table class="table">
    <thead><tr>
      <th>No</th> <th>Produk</th> <th>Barcode</th>
      <th data-figure>Qty</th> <th data-figure>HPP/pcs</th> <th data-figure>Subtotal</th>
    </tr></thead>
    <tbody>${rows}</tbody>
    <tfoot><tr>
      <th colspan="3">TOTAL</th> <th data-figure>${totalQty}</th> <th colspan="2" data-figure>${costOf(totalValue)}</th>
    </tr></tfoot>
  </table></div>`
}
