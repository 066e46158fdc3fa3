import type { WorkSheet } from '@e965/xlsx'
import { readFirstSheet } from '../../shell/files/spreadsheet.js'
import { type SpreadsheetLibrary, spreadsheetLibrary } from '../../shell/files/spreadsheet_library.js'
import {
  isLikelyProductHeaderRow,
  matchColumns,
  normalizeProductRow,
  type ProductImportRow,
  readRow,
} from './import_row.js'

type Cells = readonly unknown[]

/** A supplier's list often begins with a title and an address. */
const HEADER_SEARCH_LINES = 15

const TOO_SHORT = 'File CSV tidak memiliki data atau baris tidak mencukupi.'
const NO_PRODUCTS =
  'Tidak ditemukan baris produk yang valid dalam file ini. Pastikan nama kolom berisi minimal: Nama Produk, Harga Jual.'

export type FileReading = { rows: ProductImportRow[] } | { error: string }

/** The products of a file, or why there are none. Rejects where the file can't be read at all. */
export async function readProductFile(file: File): Promise<FileReading> {
  if (/\.json$/i.test(file.name)) return reading(rowsOfJson(JSON.parse(await file.text())))
  if (/\.xlsx?$/i.test(file.name)) return reading(rowsOfSheet(await readFirstSheet(file)))
  const lines = filledLines(await file.text())
  return lines.length < 2 ? { error: TOO_SHORT } : reading(rowsOfLines(lines))
}

export function extractSheetRowsWithSmartHeader(
  sheet?: WorkSheet | null,
  reader: SpreadsheetLibrary | undefined = spreadsheetLibrary(),
): ProductImportRow[] {
  return sheet && reader ? rowsOfSheet(reader.utils.sheet_to_json<Cells>(sheet, { header: 1, defval: '' })) : []
}

/** The lines that hold anything. Their tabs stay: without a leading one, every cell would move a column to the left. */
export function filledLines(text: string): string[] {
  return text.split(/\r?\n/).filter((line) => line.trim() !== '')
}

export function parseCSVLine(line: string, delimiter = ','): string[] {
  const cells: string[] = []
  let cell = ''
  let isQuoted = false
  for (let at = 0; at < line.length; at++) {
    const character = line.charAt(at)
    if (isQuoted && line.startsWith('""', at)) cell += line.charAt(at++)
    else if (character === '"') isQuoted = !isQuoted
    else if (character !== delimiter || isQuoted) cell += character
    else {
      cells.push(cell.trim())
      cell = ''
    }
  }
  return [...cells, cell.trim()]
}

function rowsOfJson(parsed: unknown): ProductImportRow[] {
  return Array.isArray(parsed) ? parsed.flatMap((row) => normalizeProductRow(row) ?? []) : []
}

function rowsOfLines(lines: readonly string[]): ProductImportRow[] {
  const header = headerIndex(lines.slice(0, HEADER_SEARCH_LINES).map((line) => parseCSVLine(line, delimiterOf(line))))
  const delimiter = delimiterOf(lines[header] ?? '')
  return rowsOfTable(lines.slice(header).map((line) => parseCSVLine(line, delimiter)))
}

function rowsOfSheet(sheet: readonly Cells[]): ProductImportRow[] {
  return rowsOfTable(sheet.slice(headerIndex(sheet.slice(0, HEADER_SEARCH_LINES))))
}

function rowsOfTable([header = [], ...lines]: readonly Cells[]): ProductImportRow[] {
  const columns = matchColumns(header.map((cell, index) => String(cell).trim() || `col_${index}`))
  return lines.flatMap((cells) => readRow(columns, cells) ?? [])
}

function headerIndex(firstLines: readonly Cells[]): number {
  return Math.max(0, firstLines.findIndex(isLikelyProductHeaderRow))
}

function delimiterOf(line: string): string {
  if (line.trim().includes('\t')) return '\t'
  return line.includes(';') && !line.includes(',') ? ';' : ','
}

function reading(rows: ProductImportRow[]): FileReading {
  return rows.length > 0 ? { rows } : { error: NO_PRODUCTS }
}
