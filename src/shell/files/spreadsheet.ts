import { downloadFile } from './download_file.js'
import { loadSpreadsheetLibrary, type SpreadsheetLibrary } from './spreadsheet_library.js'

export type SheetCell = string | number | boolean

/** Rows by sheet name, in the order of the sheets. The keys of the rows become the column heads. */
export type Sheets = Readonly<Record<string, readonly Readonly<Record<string, SheetCell>>[]>>

/** Downloads the sheets as one XLSX file; whatever fails on that road, the owner gets the CSV instead. */
export async function exportWorkbookOr(filename: string, sheets: Sheets, exportCsv: () => unknown): Promise<void> {
  const library = await loadSpreadsheetLibrary()
  if (!library || !downloadWorkbook(library, filename, sheets)) await exportCsv()
}

/** The first sheet of an XLSX or XLS file, an empty cell as ''. Rejects as `file.text()` does, with what to show. */
export async function readFirstSheet(file: Blob): Promise<SheetCell[][]> {
  const library = await loadSpreadsheetLibrary()
  if (!library) throw new Error('Modul Excel gagal dimuat.')
  const { Sheets, SheetNames } = library.read(await file.arrayBuffer(), { sheets: 0 })
  const sheet = Sheets[SheetNames[0] ?? '']
  return sheet ? library.utils.sheet_to_json<SheetCell[]>(sheet, { header: 1, defval: '' }) : []
}

function downloadWorkbook({ utils }: SpreadsheetLibrary, filename: string, sheets: Sheets): boolean {
  try {
    const workbook = utils.book_new()
    for (const [name, rows] of Object.entries(sheets)) {
      utils.book_append_sheet(workbook, utils.json_to_sheet([...rows]), name)
    }
    return downloadFile({ filename, workbook })
  } catch (error) {
    console.warn('[Spreadsheet] Gagal membuat file xlsx:', error)
    return false
  }
}
