/*
 * Builds the markup of the import preview: a shortened table of rows, and one switch for each kind
 * of doubt. The switches of single rows and of whole kinds share the same change action and differ
 * in their data, which is a position or a doubt. The rows themselves are only read here.
 */
import { formatRupiah, type ProductRecord, type SafeHtml, safeHtml } from '../../domain/index.js'
import { fieldGroup, switchField } from '../../markup/controls.js'
import { hasRight } from '../../shell/rights.js'
import { DOUBTS, type Doubt, type ReviewedRow } from './import_review.js'

const PREVIEW_ROWS = 50

/** What needs a look comes first, or a long list would hide it. */
export function previewRows(rows: readonly ReviewedRow[]): SafeHtml {
  // Rows in doubt sort as 0 and the others as 1. The sort is stable and makes a copy, so both
  // groups keep their order and the caller's list stays as it was.
  const sorted = rows.toSorted((a, b) => Number(!a.doubt) - Number(!b.doubt))
  // Counts only hidden rows without doubt, as the others aren't ready. With 60 doubtful rows and
  // 10 others, 20 are hidden but the line speaks of 10.
  const rest = sorted.slice(PREVIEW_ROWS).filter(({ doubt }) => !doubt).length
  const more = safeHtml`<tr><td colspan="8">... dan ${rest} produk lainnya siap diproses.</td></tr>`
  return safeHtml`${sorted.slice(0, PREVIEW_ROWS).map(previewRow)}${rest > 0 ? more : ''}`
}

/** A switch for each kind of doubt, beside those of the rows. */
export function doubtSwitches(rows: readonly ReviewedRow[]): SafeHtml {
  const doubts = rows.flatMap(({ doubt }) => doubt ?? [])
  if (doubts.length === 0) return safeHtml``
  const switches = [...new Set(doubts)].map((doubt) => {
    // Counts over all rows, including those that the table cuts off, so the switch tells how many
    // it stands for.
    const count = doubts.filter((other) => other === doubt).length
    const text = `${DOUBTS[doubt]}: ${count} baris`
    return switchField({ id: `import-doubt-${doubt}`, text, change: 'take-import-rows', data: { doubt } })
  })
  return fieldGroup('Tidak ikut diimpor, kecuali dinyalakan:', safeHtml`<div class="halves">${switches}</div>`)
}

function previewRow({ row, position, product, doubt }: ReviewedRow): SafeHtml {
  // A new product has no former name, so nothing is struck out.
  const name = changed(row.name, product?.name)
  const doubtful = (reason: Doubt) =>
    switchField({
      id: `import-row-${position}`,
      text: name,
      note: DOUBTS[reason],
      change: 'take-import-rows',
      data: { position },
    })
  return safeHtml`<tr>
    <td>${position}</td><td>${row.barcode}</td><td>${doubt ? doubtful(doubt) : name}</td>
    <td>${row.category || '-'}</td><td>${product?.unit || row.unit || '-'}</td>
    <td data-figure>${row.cost > 0 ? changed(formatRupiah(row.cost), formerCost(product)) : '-'}</td>
    <td data-figure>${changed(formatRupiah(row.price), product && formatRupiah(product.priceA))}</td>
    <td data-figure>${row.priceB ? `${formatRupiah(row.priceB)} (≥${row.minQtyB ?? 0})` : '-'}</td>
  </tr>`
}

function formerCost(product?: ProductRecord): string | undefined {
  // Without the right to see financials, or without a known cost, the answer is undefined and only
  // the new cost shows.
  return product && product.costPrice > 0 && hasRight('VIEW_FINANCIALS') ? formatRupiah(product.costPrice) : undefined
}

/** With what the shop has had so far, where that is something else. */
function changed(text: string, former = text): SafeHtml {
  // An undefined `former` takes the value of `text` and so counts as unchanged. Prices arrive here
  // formatted, so they are compared as the user sees them.
  return former === text ? safeHtml`${text}` : safeHtml`<s>${former}</s> ${text}`
}
