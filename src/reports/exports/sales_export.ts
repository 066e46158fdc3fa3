/*
 * Exports the receipts of the chosen period, with the debts, as a CSV or a workbook. The plain
 * exports first ask for the right to see money; the execute variants skip that question and rely
 * on their argument or the user's own right. All end in exportPeriod, which gathers the records,
 * settles whether money is shown and hands both to one of the two save functions.
 */
import { formatLocalIsoDate } from '../../domain/index.js'
import { downloadFile } from '../../shell/files/download_file.js'
import { exportWorkbookOr } from '../../shell/files/spreadsheet.js'
import { warn } from '../../shell/page_elements.js'
import { hasRight, withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { recordsOfPeriod, reportPeriod } from '../period.js'
import { hasWholeHistory } from '../whole_history.js'
import { buildSalesCsv, buildTransactionsWorkbook, type SalesRecords } from './sales_files.js'

type Save = (records: SalesRecords, showsMoney: boolean) => unknown

export function exportTransactionsCSV(): Promise<void> {
  return withApproval(saveCsv)
}

export function exportTransactionsToExcel(): Promise<void> {
  return withApproval(saveWorkbook)
}

/** Exports without asking a supervisor: with neither the right nor an approval, the money is left out. */
export function executeExportTransactionsCSV(isApproved = false): Promise<void> {
  return exportPeriod(saveCsv, isApproved)
}

export function executeExportTransactionsToExcel(isApproved = false): Promise<void> {
  return exportPeriod(saveWorkbook, isApproved)
}

function withApproval(save: Save): Promise<void> {
  const prompt = 'Otorisasi Ekspor Data Finansial Toko (Khusus Pejabat)'
  return withRight({ action: 'VIEW_FINANCIALS', prompt }, () => {
    // Embedders read the flag. The approval is for this one file: the screens stay masked.
    if (!hasRight('VIEW_FINANCIALS')) Object.assign(globalThis, { financialsTempUnlocked: true })
    // True, since hasRight can still say no after an approval, and the file would then be masked.
    return exportPeriod(save, true)
  })
}

async function exportPeriod(save: Save, isApproved: boolean): Promise<void> {
  if (!(await hasWholeHistory())) return
  const { kasbonRecords, kasbonPayments } = pos
  // The period narrows its own documents; debts and their payments go in whole.
  const records = { ...recordsOfPeriod(pos, reportPeriod.chosen), kasbonRecords, kasbonPayments }
  // Receipts decide: a period with nothing but returns or expenses gives no file.
  if (records.transactions.length === 0) return warn('Tidak ada transaksi untuk diekspor!')
  await save(records, isApproved || hasRight('VIEW_FINANCIALS'))
}

function saveCsv(records: SalesRecords, showsMoney: boolean): void {
  downloadFile(buildSalesCsv(records, showsMoney), `Laporan_Penjualan_Retail_${formatLocalIsoDate()}.csv`)
}

function saveWorkbook(records: SalesRecords, showsMoney: boolean): Promise<void> {
  const name = `Laporan_Transaksi_Velmoran_${formatLocalIsoDate()}.xlsx`
  // The fallback is the CSV of the same records with the same masking.
  return exportWorkbookOr(name, buildTransactionsWorkbook(records, pos.products, showsMoney), () =>
    saveCsv(records, showsMoney),
  )
}
