import type { ProductRecord } from '../../domain/index.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { type Count, type StockOpnameLine, withStockOf } from './count_rules.js'

export interface CountedLines {
  lines: readonly StockOpnameLine[]
  /** As it is at the moment of asking. */
  productOf: (line: StockOpnameLine) => ProductRecord | undefined
}

/** Reckons typed counts with what the other till has sold by now, or they would take it off once more. */
export async function settleCounts(counted: CountedLines): Promise<void> {
  if (!counted.lines.some(({ isTyped }) => isTyped)) return
  await freshStock()
  settleNow(counted)
}

/** In place: a line is another one only when its count is. */
export function settleNow({ lines, productOf }: CountedLines): void {
  for (const line of lines.filter(({ isTyped }) => isTyped)) {
    line.sysStock = productOf(line)?.stock ?? line.sysStock
    line.isTyped = false
  }
}

export function countsOf({ lines, productOf }: CountedLines): Count[] {
  return lines.flatMap((line) => {
    const product = productOf(line)
    return product ? { product, count: withStockOf(product, line).physStock } : []
  })
}
