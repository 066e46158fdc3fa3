/*
 * Turns a chosen file into product rows, or into a message that says why there are none. JSON is
 * read record by record, while texts and workbooks are reduced to cells and meet in rowsOfTable.
 * Whatever stands above the header is cut off beforehand, because rowsOfTable takes its first line
 * for the header. From there the columns are matched for each table in the sheet, and every line
 * is read through them.
 */
import type { WorkSheet } from '@e965/xlsx'
import { readFirstSheet } from '../../shell/files/spreadsheet.js'
import { type SpreadsheetLibrary, spreadsheetLibrary } from '../../shell/files/spreadsheet_library.js'
import { matchColumns } from './import_columns.js'
import { completeRow, type ProductImportRow, readRecord, readRow } from './import_row.js'
import { rivalFinder } from './rival_prices.js'
import { type Cells, HEADER_SEARCH_LINES, headerIndex, isNoHeader, splitTable } from './table_header.js'
import { tablesBeside } from './tables_beside.js'
import { delimiterOf, filledLines, parseCSVLine, readPlainText } from './text_table.js'
import { withUnnamed } from './unnamed_columns.js'

const FOREIGN_NAME = /\.(ods|odt|numbers|pdf|docx?|pptx?|zip|rar|jpe?g|png|gif|webp|heic|bmp)$/i

const TOO_SHORT = 'File CSV tidak memiliki data atau baris tidak mencukupi.'
const NO_PRODUCTS =
  'Tidak ditemukan baris produk yang valid dalam file ini. Pastikan nama kolom berisi minimal: Nama Produk, Harga Jual.'
const NO_HEADER =
  'File ini tidak memiliki judul kolom. Tambahkan satu baris di atas produk pertama, misalnya "Barcode", "Nama Produk" dan "Harga Jual", lalu pilih lagi file ini.'
const UNCLEAR_HEADER =
  'Judul kolom terbagi dalam dua baris dan harga jualnya tidak bisa dipastikan. Jadikan satu baris, misalnya "Harga Beli" dan "Harga Jual", lalu pilih lagi file ini.'
const SAME_HEADERS =
  'Ada dua kolom dengan judul yang sama. Untuk dua tabel berdampingan, beri setiap kolom nama barang judul "Nama Barang"; selain itu, hapus salah satunya. Lalu pilih lagi file ini.'

/** What a line leaves open, such as its barcode, is empty. `unread` names the sheets behind the first. */
export type FileReading = ({ rows: ProductImportRow[] } | { error: string }) & { unread?: string[] }

/** The products of a file, or why there are none. Rejects where the file can't be read at all. */
export async function readProductFile(file: File): Promise<FileReading> {
  // The name is checked before anything is read, so such a file is refused whatever it contains.
  if (FOREIGN_NAME.test(file.name)) return foreign(file)
  // Malformed JSON makes JSON.parse throw, so the promise rejects and the caller has to catch it.
  if (/\.json$/i.test(file.name)) return reading(rowsOfJson(JSON.parse(await file.text())))
  if (/\.xlsx?$/i.test(file.name)) {
    const { rows, others } = await readFirstSheet(file)
    // `unread` can accompany an error as well as rows. It is absent, not empty, when there are no
    // further sheets.
    return { ...rowsOfSheet(rows), ...(others.length > 0 && { unread: others }) }
  }
  const text = await readPlainText(file)
  // No text has this character, and whatever else goes under a table's name does.
  if (text.includes('\0')) return foreign(file)
  const lines = filledLines(text)
  return lines.length < 2 ? { error: TOO_SHORT } : rowsOfLines(lines)
}

/**
 * Gives complete rows and no reasons: a missing sheet, a missing library and an unusable table all
 * come back as an empty list.
 */
export function extractSheetRowsWithSmartHeader(
  sheet?: WorkSheet | null,
  reader: SpreadsheetLibrary | undefined = spreadsheetLibrary(),
): ProductImportRow[] {
  if (!sheet || !reader) return []
  // `header: 1` yields each line as an array of cells instead of an object keyed by the first
  // line, which may be a mere title. `defval` fills the gaps with empty text.
  const found = rowsOfSheet(reader.utils.sheet_to_json<Cells>(sheet, { header: 1, defval: '' }))
  return 'rows' in found ? found.rows.map(completeRow) : []
}

function rowsOfJson(parsed: unknown): ProductImportRow[] {
  return Array.isArray(parsed) ? parsed.flatMap((row) => readRecord(row) ?? []) : []
}

function rowsOfLines(lines: readonly string[]): FileReading {
  // Each line is split by its own delimiter while the header is sought, since a title such as
  // "DAFTAR, CV MAJU" may stand above a table with semicolons. After that, the header's delimiter
  // holds for all lines.
  const header = headerIndex(lines.slice(0, HEADER_SEARCH_LINES).map((line) => parseCSVLine(line, delimiterOf(line))))
  const delimiter = delimiterOf(lines[header] ?? '')
  return rowsOfTable(lines.slice(header).map((line) => parseCSVLine(line, delimiter)))
}

function rowsOfSheet(sheet: readonly Cells[]): FileReading {
  return rowsOfTable(sheet.slice(headerIndex(sheet.slice(0, HEADER_SEARCH_LINES))))
}

function rowsOfTable(table: readonly Cells[]): FileReading {
  if (isNoHeader(table[0] ?? [])) return { error: NO_HEADER }
  const { headers, isSplit, lines } = splitTable(table)
  // Only a header in two rows is refused for lacking a selling price. One in a single row may do
  // without, as in a list of purchase prices.
  if (isSplit && !matchColumns(headers).has('price')) return { error: UNCLEAR_HEADER }
  const begins = tablesBeside(headers)
  if (!begins) return { error: SAME_HEADERS }
  // Each table ends where the next begins: starts at 0 and 4 give [0, 4] and [4, undefined], and
  // slice takes the undefined end as the end of the line.
  const tables = begins.map((begin, index) => [begin, begins[index + 1]] as const)
  return reading(
    tables.flatMap(([begin, end]) => {
      const rows = lines.map((cells) => cells.slice(begin, end))
      const heads = headers.slice(begin, end)
      const columns = withUnnamed(matchColumns(heads), rows)
      const hasRival = rivalFinder(heads, columns)
      return rows.flatMap((cells) => {
        const row = readRow(columns, cells)
        // The row is spread last, so a doubt of its own would replace "rival". A line that gives
        // no row becomes an empty list, which flatMap drops.
        return row && hasRival(cells, row.price) ? { doubt: 'rival', ...row } : (row ?? [])
      })
    }),
  )
}

/**
 * Makes sure that a reading with `rows` has at least one.
 */
function reading(rows: ProductImportRow[]): FileReading {
  return rows.length > 0 ? { rows } : { error: NO_PRODUCTS }
}

function foreign({ name }: File): FileReading {
  return {
    error: `"${name}" bukan tabel yang bisa dibaca. Simpan dulu sebagai Excel (.xlsx) atau CSV, lalu pilih lagi.`,
  }
}
