import type { CellObject, WorkSheet } from '@e965/xlsx'
import { downloadFile } from './download_file.js'
import { loadSpreadsheetLibrary, type SpreadsheetLibrary } from './spreadsheet_library.js'

export type SheetCell = string | number | boolean

/** Rows by sheet name, in the order of the sheets. The keys of the rows become the column heads. */
export type Sheets = Readonly<Record<string, readonly Readonly<Record<string, SheetCell>>[]>>

const LARGEST_FILE_MB = 20
const MOST_ROWS = 50_000
const MOST_COLUMNS = 200

/** Downloads the sheets as one XLSX file; whatever fails on that road, the owner gets the CSV instead. */
export async function exportWorkbookOr(filename: string, sheets: Sheets, exportCsv: () => unknown): Promise<void> {
  const library = await loadSpreadsheetLibrary()
  if (!library || !downloadWorkbook(library, filename, sheets)) await exportCsv()
}

export interface FirstSheet {
  /** Those that hold anything, an empty cell as ''. */
  rows: SheetCell[][]
  /** The names of the further sheets that hold anything. */
  others: string[]
}

/** The first sheet of an XLSX or XLS file. Rejects as `file.text()` does, with what to show. */
export async function readFirstSheet(file: Blob): Promise<FirstSheet> {
  if (file.size > LARGEST_FILE_MB * 1_000_000) throw new Error(`File lebih besar dari ${LARGEST_FILE_MB} MB.`)
  const library = await loadSpreadsheetLibrary()
  if (!library) throw new Error('Modul Excel gagal dimuat.')
  // A page or a text is often called .xls too. Read for its figures, "12.500" would be 12.5.
  const { Sheets, SheetNames } = library.read(await file.arrayBuffer(), {
    sheetRows: MOST_ROWS + 1,
    raw: true,
    cellNF: true,
  })
  // A page's letterhead is a table of its own, while a spreadsheet shows all of its tables as one sheet.
  const shown = (await isPage(file)) ? SheetNames : SheetNames.slice(0, 1)
  const others = SheetNames.slice(shown.length)
  const rows = shown.flatMap((name) => filledRows(Sheets[name] ?? {}, library))
  if (rows.length > MOST_ROWS) throw new Error('Isi file lebih dari 50.000 baris. Bagi dulu menjadi beberapa file.')
  return { rows, others: others.filter((name) => cellsOf(Sheets[name] ?? {}).length > 0) }
}

async function isPage(file: Blob): Promise<boolean> {
  return /^\s*<(?!\?xml)/.test(await file.slice(0, 100).text())
}

function cellsOf(sheet: WorkSheet): string[] {
  return Object.keys(sheet).filter((key) => !key.startsWith('!'))
}

/** Goes by the cells that there are: a sheet of ten rows may declare a million, or have a stray cell at its far end. */
function filledRows(sheet: WorkSheet, { utils }: SpreadsheetLibrary): SheetCell[][] {
  const rows = new Map<number, Map<number, SheetCell>>()
  let width = 0
  for (const address of cellsOf(sheet)) {
    const { r: row, c: column } = utils.decode_cell(address)
    const value = valueIn(sheet[address])
    if (value === '' || column >= MOST_COLUMNS) continue
    width = Math.max(width, column + 1)
    rows.set(row, (rows.get(row) ?? new Map()).set(column, value))
  }
  return [...rows]
    .toSorted(([a], [b]) => a - b)
    .map(([, cells]) => Array.from({ length: width }, (_, column) => cells.get(column) ?? ''))
}

/** Typed as "12.500" into an English spreadsheet, twelve thousand are stored as 12.5 and only shown as they were meant. */
const SHOWS_THOUSANDS = /^[#0]+\.[#0]{2}0$/

/** A code that a spreadsheet has made a number of, and shows with its zeros again, or behind letters: "BRG-007". */
const SHOWS_CODE = /^("[^"]*"|\\.)*00+$/

function valueIn({ t: type, v: value = '', z: format, w: shown }: CellObject): SheetCell {
  if (typeof value === 'number' && SHOWS_THOUSANDS.test(String(format))) return value.toFixed(3)
  if (typeof value === 'number' && SHOWS_CODE.test(String(format))) return shown ?? value
  return type === 'e' || value instanceof Date ? '' : value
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
