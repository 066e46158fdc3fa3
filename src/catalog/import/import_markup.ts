import { formatRupiah, type SafeHtml, safeHtml } from '../../domain/index.js'
import type { ProductImportRow } from './import_row.js'

const PREVIEW_ROWS = 50

export function previewRows(rows: readonly ProductImportRow[]): SafeHtml {
  const rest = rows.length - PREVIEW_ROWS
  const more = safeHtml`<tr><td colspan="8">... dan ${rest} produk lainnya siap diproses.</td></tr>`
  return safeHtml`${rows.slice(0, PREVIEW_ROWS).map(previewRow)}${rest > 0 ? more : ''}`
}

function previewRow(row: ProductImportRow, index: number): SafeHtml {
  return safeHtml`<tr>
    <td>${index + 1}</td><td>${row.barcode}</td><td>${row.name}</td><td>${row.category}</td><td>${row.unit}</td>
    <td data-figure>${row.cost > 0 ? formatRupiah(row.cost) : '-'}</td>
    <td data-figure>${formatRupiah(row.price)}</td>
    <td data-figure>${row.priceB > 0 ? `${formatRupiah(row.priceB)} (≥${row.minQtyB})` : '-'}</td>
  </tr>`
}
