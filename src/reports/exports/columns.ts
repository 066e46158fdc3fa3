import { csvEscape } from '../../domain/index.js'
import type { SheetCell } from '../../shell/files/spreadsheet.js'

const HIDDEN_MONEY = '***'

/** A text is quoted in a CSV, the other kinds stand as they are; money needs the right to see it. */
export type Column<Row> = readonly [head: string, kind: 'text' | 'plain' | 'money', cell: (row: Row) => string | number]

/** The head line and a line for each row. */
export function csvLines<Row>(columns: readonly Column<Row>[], rows: readonly Row[], showsMoney: boolean): string[] {
  const line = (row: Row) =>
    columns
      .map((column) => (column[1] === 'text' ? csvEscape(column[2](row)) : cellOf(column, row, showsMoney)))
      .join(',')
  return [columns.map(([head]) => head).join(','), ...rows.map(line)]
}

export function workbookRows<Row>(
  columns: readonly Column<Row>[],
  rows: readonly Row[],
  showsMoney: boolean,
): Record<string, SheetCell>[] {
  return rows.map((row) => Object.fromEntries(columns.map((column) => [column[0], cellOf(column, row, showsMoney)])))
}

function cellOf<Row>([, kind, cell]: Column<Row>, row: Row, showsMoney: boolean): string | number {
  return kind === 'money' && !showsMoney ? HIDDEN_MONEY : cell(row)
}
