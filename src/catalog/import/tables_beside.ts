import { fieldOf, isPriceHeader, wordsOf } from './import_columns.js'

/**
 * Where the tables begin that a printed list has side by side. Each has names of its own, and prices under the same
 * header. Nothing where names or prices stand there twice under one header without that.
 */
export function tablesBeside(texts: readonly string[]): number[] | undefined {
  const headers = texts.map(wordsOf)
  const names = headers.flatMap((header, index) => (fieldOf(header) === 'name' ? [index] : []))
  const [first, second] = names
  const prices = headers.slice(first, second).filter(isPriceHeader)
  const tables = names.map((name, index) => headers.slice(name, names[index + 1]))
  if (second && prices.length > 0 && tables.every((table) => prices.every((header) => table.includes(header)))) {
    return names.map((name) => beginOf(name, headers, headers.slice(0, first)))
  }
  const repeated = headers.filter((header, index) => headers.indexOf(header) !== index)
  return repeated.some((header) => fieldOf(header) === 'name' || isPriceHeader(header)) ? undefined : [0]
}

/** Before its names, a table may have the numbers and codes that the first one has there. */
function beginOf(name: number, headers: readonly string[], leading: readonly string[]): number {
  let begin = name
  while (begin > 0 && leading.includes(headers[begin - 1] ?? '')) begin--
  return begin
}
