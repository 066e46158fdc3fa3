import { type Columns, isPiecePrice, priceRank, wordsOf } from './import_columns.js'
import { numbersIn } from './indonesian_number.js'
import type { Cells } from './table_header.js'

/** Says something of a price, as "Selisih Harga" does, or is a sum. */
const NO_PRICE = /. (harga|total)$/

/**
 * Tells of a line whether its price may be that of another column: one whose header says as much, as "Harga Des" does
 * beside "Harga Nov", or a far cheaper one, where the chosen header may mean a pack, as "Harga Ikat" does.
 */
export function rivalFinder(headers: readonly string[], columns: Columns): (cells: Cells, price: number) => boolean {
  const chosen = columns.get('price')
  const header = headers[chosen ?? -1]
  if (chosen === undefined || header === undefined) return () => false
  const others = headers.flatMap((other, index) => {
    const isPrice = ![chosen, columns.get('cost')].includes(index) && !NO_PRICE.test(wordsOf(other))
    const rank = isPrice ? priceRank(other) : undefined
    return rank === undefined && index !== columns.get('priceB') ? [] : [{ index, isEqual: rank === priceRank(header) }]
  })
  const isSure = isPiecePrice(header)
  return (cells, price) =>
    others.some(({ index, isEqual }) => {
      const other = Math.round(Math.max(0, ...numbersIn(cells[index])))
      return other > 0 && other !== price && (isEqual || (!isSure && other * 2 <= price))
    })
}
