import type { ProductRecord } from '../../domain/index.js'
import { wholeStock } from '../rows/product_rows.js'
import { peekAgreement } from './agreement.js'

/** What the stock of this device has beyond the primary's, by the primary's id of each product. */
export async function unsentStockOf(
  storeId: string,
  products: readonly ProductRecord[],
): Promise<ReadonlyMap<string, number>> {
  const { baseline, rowIds } = await peekAgreement(storeId)
  const changes = products.map((product): [string, number] => {
    const { id } = product
    return [rowIds.get(id) ?? id, wholeStock(product) - (baseline.get(id) ?? wholeStock(product))]
  })
  return new Map(changes.filter(([, change]) => change !== 0))
}
