/*
 * Exports the active products as a workbook, with a CSV of the same columns and base name as the
 * alternative handed to exportWorkbookOr.
 */
import { formatLocalIsoDate } from '../../domain/index.js'
import { downloadFile } from '../../shell/files/download_file.js'
import { exportWorkbookOr } from '../../shell/files/spreadsheet.js'
import { warn } from '../../shell/page_elements.js'
import { hasRight } from '../../shell/rights.js'
import { activeProducts } from '../../store/state/active_products.js'
import { hasWholeHistory } from '../whole_history.js'
import { csvLines, workbookRows } from './columns.js'
import { masterColumns } from './product_columns.js'

export async function exportProductsToExcel(): Promise<void> {
  if (!(await hasWholeHistory())) return
  const products = activeProducts()
  if (products.length === 0) return warn('Tidak ada produk aktif untuk diekspor!')
  const columns = masterColumns(hasRight('VIEW_FINANCIALS'))
  const name = `Master_Produk_Velmoran_${formatLocalIsoDate()}`
  // Passes true because no column here is of the money kind: masterColumns has already put 0 for a
  // hidden cost, where a mask would be text instead of a number.
  await exportWorkbookOr(`${name}.xlsx`, { 'Master Produk': workbookRows(columns, products, true) }, () =>
    downloadFile(`${csvLines(columns, products, true).join('\n')}\n`, `${name}.csv`),
  )
}
