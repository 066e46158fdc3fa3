import { type Columns, isPiecePrice, priceRank } from './import_columns.js'
import { numbersIn } from './indonesian_number.js'
import type { Cells } from './table_header.js'

/**
 * Tells of a line whether its price may be that of another column: one whose header says as much, as "Harga Des" does
 * beside "Harga Nov", or a far cheaper one, where the chosen header may mean a pack, as "Harga Ikat" does.
 */
export function rivalFinder(headers: readonly string[], columns: Columns): (cells: Cells, price: number) => boolean {
  const chosen = columns.get('price')
  const header = headers[chosen ?? -1]
  if (chosen === undefined || header === undefined) return () => false
  const others = headers.flatMap((other, index) => {
    const rank = [chosen, columns.get('cost')].includes(index) ? undefined : priceRank(other)
    return rank === undefined && index !== columns.get('priceB') ? [] : [{ index, isEqual: rank === priceRank(header) }]
  })
  const isSure = isPiecePrice(header)
  return (cells, price) =>
    others.some(({ index, isEqual }) => {
      const other = Math.round(Math.max(0, ...numbersIn(cells[index])))
      return other > 0 && other !== price && (isEqual || (!isSure && other * 2 <= price))
    })
}
