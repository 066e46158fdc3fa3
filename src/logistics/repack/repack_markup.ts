/*
 * Turns repack records into markup: cards for the menu's history, table rows for the workbench,
 * and the proof that is printed. Cards and rows fill in for fields a record may lack and pass
 * their costs through a mask tied to the right to manage products. Their buttons carry only ids
 * and quantities as data, so whoever handles the click has to find the record again. Everything is
 * built with safeHtml, and texts from a record go in as values, not as markup.
 */
import { formatRupiah, joinSafeHtml, type RepackRecord, type SafeHtml, safeHtml } from '../../domain/index.js'
import { button, type Content, iconButton } from '../../markup/controls.js'
import { maskedCost } from '../../markup/masked_money.js'
import { badge, card, emptyState, item, type Tone } from '../../markup/records.js'
import { slipRow } from '../common/slip_window.js'
import { plainRupiah } from '../common/stock_text.js'

const PRINT_PROOF = 'Cetak Dokumen Bukti Repacking'

/**
 * The style is part of the proof itself, so the look goes along into whatever document the proof
 * is written to.
 */
const PROOF_LOOK = safeHtml`<style>
  body { font-family: "Courier New", monospace }
  hr { margin: 8px 0 }
  hr.dotted { border-top-style: dotted }
  .row { margin: 4px 0 }
</style>`

export function repackCards(records: readonly RepackRecord[]): SafeHtml {
  // Cards come out in the order of the records; no sorting happens here.
  if (records.length > 0) return joinSafeHtml(records.map(repackCard))
  return emptyState(
    'Belum ada riwayat Repack Bal ke Eceran',
    'Setiap konversi produk bal menjadi kemasan eceran akan tercatat di sini.',
  )
}

export function repackRows(records: readonly RepackRecord[]): SafeHtml {
  // An empty list gives empty markup and no message, unlike repackCards.
  return joinSafeHtml(records.map(repackRow))
}

export function costOf(amount: number): SafeHtml {
  // Formatting comes first, so the mask receives the finished text and decides whether it is
  // shown.
  return maskedCost(formatRupiah(amount), 'MANAGE_PRODUCTS')
}

/** "3 ➔ 2 Bal" */
export function stockChange(before: number, after: number, unit: string, tone: Tone): SafeHtml {
  // Only the new stock takes the tone, which lets a shortage stand out while the old figure stays
  // neutral.
  return safeHtml`${before} ➔ <span data-tone="${tone}">${after}</span> ${unit}`
}

export function repackProof(record: RepackRecord, storeName: string, storeAddress: string): SafeHtml {
  // Units and amounts are printed as the record holds them, and only the operator and the notes
  // have a substitute. A record without totals must therefore be completed before it comes here.
  const { sourceQty, sourceUnit, targetQty, targetUnit } = record
  return safeHtml`${PROOF_LOOK}
    <p class="centre bold" style="font-size:14px">${storeName}</p>
    <p class="centre" style="font-size:10px">${storeAddress}</p>
    <hr />
    <p class="centre bold">BUKTI REPACKING PRODUK</p>
    <p class="centre bold" style="font-size:11px">${record.id}</p>
    <hr />
    <p>Waktu   : ${record.date} ${record.time}</p>
    <p>Petugas : ${record.operator || 'Kasir'}</p>
    <hr />
    <p class="bold">[BAHAN ASAL DIPOTONG]</p>
    <p>${record.sourceProductName}</p>
    <div class="bold">${slipRow('Qty:', `-${sourceQty} ${sourceUnit}`)}</div>
    ${slipRow('Modal:', formatRupiah(record.sourceCostPrice))}
    <hr class="dotted" />
    <p class="bold">[HASIL REPACK DITAMBAH]</p>
    <p>${record.targetProductName}</p>
    <div class="bold">
      ${slipRow('Qty:', `+${targetQty} ${targetUnit}`)}
      ${slipRow('HPP Baru:', `${formatRupiah(record.appliedCostPrice)} / ${targetUnit}`)}
    </div>
    ${slipRow('Harga Jual:', formatRupiah(record.targetPrice))}
    <hr class="dotted" />
    ${slipRow('Biaya Kemasan:', formatRupiah(record.totalPackagingCost))}
    <div class="bold" style="font-size:13px">${slipRow('TOTAL MODAL:', formatRupiah(record.totalCost))}</div>
    <hr />
    <p class="centre" style="font-size:10px">Catatan: ${record.notes || '-'}</p>
    <p class="centre" style="margin-top:10px;font-size:10px">=== DOKUMEN INTERNAL TOKO ===</p>`
}

function repackCard(record: RepackRecord): SafeHtml {
  const { sourceQty, targetQty } = record
  const targetUnit = record.targetUnit || 'Bks'
  // A zero falls through just like a missing value, so an applied cost of 0 shows unitHpp instead.
  const hpp = maskedCost(plainRupiah(record.appliedCostPrice || record.unitHpp), 'MANAGE_PRODUCTS')
  // Without a total the cost is rebuilt from the source alone: 2 bales at 100,000 give 200,000.
  // Packaging is not in that figure.
  const cost = maskedCost(plainRupiah(record.totalCost || sourceQty * record.sourceCostPrice), 'MANAGE_PRODUCTS')
  // A missing or zero quantity is shown as 1, here and for the target below.
  const source = item({
    title: record.sourceProductName || 'Produk Asal',
    lines: ['Bahan baku'],
    actions: badge(`-${sourceQty || 1} ${record.sourceUnit || 'Bal'}`, { tone: 'bad' }),
  })
  const target = item({
    title: record.targetProductName || 'Produk Tujuan',
    lines: ['Produk jual'],
    actions: badge(`+${targetQty || 1} ${targetUnit}`, { tone: 'ok' }),
  })
  // The heading keeps the print button beside the date, and the total cost stays in one piece when
  // the line wraps.
  return card(safeHtml`
    <div class="heading">
      <span class="document-id">${record.id || 'RPK'}</span>
      <div class="together">
        <small>${record.date || '-'} · ${record.time}</small>
        ${iconButton('printer', PRINT_PROOF, { click: 'print-repack-receipt', data: { 'repack-id': record.id } })}
      </div>
    </div>
    <div class="halves">${source}${target}</div>
    <div class="heading">
      <small>Petugas: ${record.operator || 'Kasir'}</small> <span>HPP ecer ${hpp}/${targetUnit} <span class="unbroken">(Modal ${cost})</span></span>
    </div>`)
}

function repackRow(record: RepackRecord): SafeHtml {
  // One value feeds the text, the button and its data, so the number of stickers offered matches
  // the packs shown in the row.
  const packs = record.targetQty || 1
  const taken = safeHtml`-${record.sourceQty} ${record.sourceUnit || 'Bal'} • Modal: ${costOf(record.sourceCostPrice)}`
  // The substitute unit is "Pcs" here but "Bks" on the card, so the same record without a unit
  // reads differently in the two lists.
  const made = safeHtml`+${packs} ${record.targetUnit || 'Pcs'} • HPP: ${costOf(record.appliedCostPrice)}`
  // The button names the product and the quantity and not the repack, because stickers need
  // nothing else from it.
  const stickers = button(`🏷️ ${packs}`, {
    title: `Cetak Stiker Barcode Produk Hasil (${packs} pcs)`,
    click: 'print-repack-target-stickers',
    data: { 'target-id': record.targetProductId, 'target-qty': packs },
  })
  const proof = button('📄', {
    title: PRINT_PROOF,
    label: PRINT_PROOF,
    click: 'print-repack-receipt',
    data: { 'repack-id': record.id },
  })
  // The cells follow a fixed order that the header of the surrounding table has to match:
  // document, source, target, cost, operator, actions.
  return safeHtml`<tr>
    <td>${twoLines(record.id, `${record.date} ${record.time}`)}</td>
    <td>${twoLines(record.sourceProductName, taken)}</td>
    <td>${twoLines(record.targetProductName, made)}</td>
    <td data-figure>${twoLines(costOf(record.totalCost), safeHtml`Kemasan: +${costOf(record.totalPackagingCost)}`)}</td>
    <td>${twoLines(record.operator || 'Kasir', record.notes || '-')}</td>
    <td data-figure><div class="item-actions">${stickers}${proof}</div></td>
  </tr>`
}

function twoLines(first: Content, second: Content): SafeHtml {
  // Takes plain text or finished markup for either line, which is how masked costs can stand under
  // a product name.
  return safeHtml`<div class="item-text"><strong>${first}</strong><small>${second}</small></div>`
}
