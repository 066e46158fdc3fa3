import { formatRupiah, type SafeHtml, safeHtml } from '../../domain/index.js'
import { fieldGroup, switchField } from '../../markup/controls.js'
import { badge } from '../../markup/records.js'
import { DOUBTS, type Doubt, type ReviewedRow } from './import_review.js'

const PREVIEW_ROWS = 50

/** What needs a look comes first, or a long list would hide it. */
export function previewRows(rows: readonly ReviewedRow[]): SafeHtml {
  const sorted = rows.toSorted((a, b) => Number(!a.doubt) - Number(!b.doubt))
  const rest = sorted.slice(PREVIEW_ROWS).filter(({ doubt }) => !doubt).length
  const more = safeHtml`<tr><td colspan="8">... dan ${rest} produk lainnya siap diproses.</td></tr>`
  return safeHtml`${sorted.slice(0, PREVIEW_ROWS).map(previewRow)}${rest > 0 ? more : ''}`
}

export function doubtSwitches(rows: readonly ReviewedRow[]): SafeHtml {
  const doubts = rows.flatMap(({ doubt }) => doubt ?? [])
  if (doubts.length === 0) return safeHtml``
  const switches = [...new Set(doubts)].map((doubt) => {
    const count = doubts.filter((other) => other === doubt).length
    return switchField({ id: doubtSwitchId(doubt), text: `${DOUBTS[doubt]}: ${count} baris`, change: 'review-import' })
  })
  return fieldGroup('Tidak ikut diimpor, kecuali dinyalakan:', safeHtml`<div class="halves">${switches}</div>`)
}

export function doubtSwitchId(doubt: Doubt): string {
  return `import-doubt-${doubt}`
}

function previewRow({ row, position, doubt }: ReviewedRow): SafeHtml {
  return safeHtml`<tr>
    <td>${position}</td><td>${row.barcode}</td>
    <td>${row.name}${doubt ? safeHtml` ${badge(DOUBTS[doubt], { tone: 'warn' })}` : ''}</td>
    <td>${row.category || '-'}</td><td>${row.unit || '-'}</td>
    <td data-figure>${row.cost > 0 ? formatRupiah(row.cost) : '-'}</td>
    <td data-figure>${formatRupiah(row.price)}</td>
    <td data-figure>${row.priceB > 0 ? `${formatRupiah(row.priceB)} (≥${row.minQtyB})` : '-'}</td>
  </tr>`
}
