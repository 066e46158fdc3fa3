import {
  type Field,
  fieldOf,
  isKnownHeader,
  isLikelyProductHeaderRow,
  isPriceHeader,
  matchColumns,
} from './import_columns.js'

export type Cells = readonly unknown[]

export interface Table {
  headers: string[]
  /** Whether the headers stood in two rows, as "Harga" does above "Beli" and "Jual". */
  isSplit: boolean
  lines: readonly Cells[]
}

/** A supplier's list often begins with a title and an address. */
export const HEADER_SEARCH_LINES = 15

/** The first row that names goods and their price: a title or a line of filters may look like a header, too. */
export function headerIndex(firstLines: readonly Cells[]): number {
  const likely = firstLines.filter(isLikelyProductHeaderRow)
  const known = likely.filter((cells) => cells.some((cell) => isKnownHeader(textOf(cell))))
  const header = known.find(namesPricedGoods) ?? known[0] ?? likely[0]
  const index = header ? firstLines.indexOf(header) : 0
  return isUpperHalf(firstLines[index - 1], header) ? index - 1 : index
}

function namesPricedGoods(cells: Cells): boolean {
  const columns = matchColumns(cells.map(textOf))
  return cells.some((cell) => fieldOf(textOf(cell)) === 'name') && (columns.has('price') || columns.has('cost'))
}

/**
 * "Karton" and "Pcs" may stand above "Beli" and "Jual", beside the header of the names, or "Harga" above "Dus" and "Pcs".
 * A title stands alone in the first column.
 */
function isUpperHalf([, ...above]: Cells = [], header: Cells = []): boolean {
  const columns = matchColumns(header.map(textOf))
  const adds = (...fields: Field[]) =>
    !fields.some((field) => columns.has(field)) && above.some((cell) => fields.some((field) => fieldOf(cell) === field))
  return adds('name') || adds('price', 'cost')
}

export function splitTable([upper = [], ...lines]: readonly Cells[]): Table {
  const [lower = []] = lines
  const isSplit = continuesHeader(upper, lower)
  const headers = isSplit ? joinHeaders(upper, lower) : upper.map(textOf)
  return {
    headers: headers.map((header, index) => header || `col_${index}`),
    isSplit,
    lines: isSplit ? lines.slice(1) : lines,
  }
}

/** A merged cell leaves the next ones empty. What stands below them is a header too, unless the row has figures. */
function continuesHeader(upper: Cells, lower: Cells): boolean {
  return (
    !lower.some(isFigure) &&
    lower.some((cell, index) => index > 0 && textOf(cell) !== '' && textOf(upper[index]) === '')
  )
}

/** Without a header, a title stands in its place, or the first product, whose unit may look like one. */
export function isNoHeader(cells: Cells): boolean {
  const known = cells.filter((cell) => isKnownHeader(textOf(cell))).length
  const isTitle = cells.filter((cell) => textOf(cell) !== '').length === 1
  return (isTitle && known === 0) || (cells.some(isFigure) && known < 2)
}

function isFigure(cell: unknown): boolean {
  return /^(rp\.?|idr)?\s*\d[\d.,\s-]*$/i.test(textOf(cell))
}

function joinHeaders(upper: Cells, lower: Cells): string[] {
  let group = ''
  return Array.from({ length: Math.max(upper.length, lower.length) }, (_, index) => {
    const [own, detail] = [textOf(upper[index]), textOf(lower[index])]
    group = own || group
    return detail ? headerOf(group, detail) : own
  })
}

/** Of several prices under one header, only one with a known name is meant for sure. */
function headerOf(group: string, detail: string): string {
  if (!/harga|hrg/i.test(group) && !isPriceHeader(group)) return `${detail} ${group}`
  const price = `${group.replace(/\(.*\)/, '')} ${detail}`
  return [price, detail].find(isKnownHeader) ?? ''
}

function textOf(cell: unknown): string {
  return String(cell ?? '').trim()
}
