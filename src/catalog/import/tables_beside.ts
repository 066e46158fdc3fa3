import { fieldOf } from './import_columns.js'

/**
 * Where the tables begin that a printed list has side by side. Each has names of its own, and prices under the same
 * header. Nothing where a header for names stands there twice without that.
 */
export function tablesBeside(headers: readonly string[]): number[] | undefined {
  const names = headers.flatMap((header, index) => (fieldOf(header) === 'name' ? [index] : []))
  const [first = 0, second] = names
  if (second === undefined) return [0]
  const prices = headers.slice(first, second).filter((header) => ['price', 'cost'].includes(fieldOf(header) ?? ''))
  const tables = names.map((name, index) => headers.slice(name, names[index + 1]))
  if (prices.length > 0 && tables.every((table) => prices.every((header) => table.includes(header)))) {
    return names.map((name) => beginOf(name, headers, headers.slice(0, first)))
  }
  return names.some((name) => headers.indexOf(headers[name] ?? '') !== name) ? undefined : [0]
}

/** Before its names, a table may have the numbers and codes that the first one has there. */
function beginOf(name: number, headers: readonly string[], leading: readonly string[]): number {
  let begin = name
  while (begin > 0 && leading.includes(headers[begin - 1] ?? '')) begin--
  return begin
}
