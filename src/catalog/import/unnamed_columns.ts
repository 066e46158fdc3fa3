import type { Columns, Field } from './import_columns.js'
import type { Cells } from './table_header.js'

/** What a column holds that no header tells of. Shorter numbers may be prices. */
const LOOKS = [
  ['name', /^(?=.*\p{L}).{4}/u],
  ['barcode', /^\d{8,14}$/],
] as const

const PRICES: readonly Field[] = ['cost', 'price', 'priceB', 'priceC']

/** Without names, a list means its goods by their codes. */
const NOWHERE = -1

/**
 * A list may call its names "Snack" or "Menu": they are in the column where most of its lines have their first text.
 * Behind the prices stand remarks and sums.
 */
export function withUnnamed(columns: Columns, lines: readonly Cells[]): Columns {
  if (columns.has('name')) return columns
  const found = new Map(columns)
  const end = Math.min(...PRICES.map((field) => columns.get(field) ?? Number.POSITIVE_INFINITY))
  const goods = lines.filter((cells) => !isTitle(cells)).map((cells) => cells.slice(0, end))
  for (const [field, look] of LOOKS) {
    const taken = new Set(found.values())
    const places = new Map<number, number>()
    for (const cells of goods) {
      const place = cells.findIndex((cell, index) => !taken.has(index) && look.test(String(cell).trim()))
      if (place >= 0) places.set(place, (places.get(place) ?? 0) + 1)
    }
    const [[most] = [NOWHERE]] = [...places].sort(([, a], [, b]) => b - a)
    if (!found.has(field)) found.set(field, most)
  }
  return found
}

/** Of a group of goods, or a remark: it stands alone in its line. */
function isTitle(cells: Cells): boolean {
  return cells.filter((cell) => String(cell).trim() !== '').length < 2
}
