import { type PlainRecord, toTrimmedText } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { keptForSignIn, type SyncLink } from '../cycle/sync_link.js'
import { findRecords, unsentRecords } from '../pending/unsent.js'
import { pushDocuments, withoutEarlyMovements } from '../push/document_push.js'
import { wholeStock } from '../rows/product_rows.js'
import type { Agreement } from './agreement.js'
import { othersMovements } from './others_movements.js'
import { countedAlready, isCorrection, netMovements } from './stock_rules.js'
import { ownProducts } from './take_rows.js'

/** Corrections that the primary has, while their stock is on its way. */
const told = keptForSignIn(() => new Set<string>())

/** Before the stock that they change: a till where the same goods are being counted would take them for sales. */
export async function tellOfCorrections(link: SyncLink): Promise<void> {
  const corrections = unsentRecords('mutations').filter((each) => isCorrection(each) && link.owns(each))
  const ids = corrections.map(({ id }) => id)
  for (const id of ids) told().add(id)
  await pushDocuments(link, 'mutations', withoutEarlyMovements(link, ids))
}

export function forgetTold(): void {
  told().clear()
}

/**
 * Two tills that don't hear of each other may sell and count the same goods. By product, what the pulled stock would take
 * off once more, though the last count has it in it already.
 */
export async function heardTwice(
  link: SyncLink,
  { baseline, rowIds, othersHeardAt, unanswered }: Agreement,
  rows: readonly PlainRecord[],
): Promise<ReadonlyMap<string, number>> {
  const unsent = findRecords('mutations', new Set([...pos.unsentKeys('mutations'), ...told()]))
  const sums = netMovements(unsent)
  const rowIdOf = (id: string) => rowIds.get(id) ?? id
  const pulled = new Map(rows.map((row) => [toTrimmedText(row.id), wholeStock(row)]))
  const met = ownProducts(link).filter((product) => {
    const [own, agreed, cloud] = [sums.get(product.id), baseline.get(product.id), pulled.get(rowIdOf(product.id))]
    // A movement may be unsent whose stock has long arrived.
    return own && agreed !== undefined && own === wholeStock(product) - agreed && ![agreed, undefined].includes(cloud)
  })
  // What has become of a batch without an answer is a guess, and nothing to reckon with.
  if (met.length === 0 || !othersHeardAt || unanswered) return new Map()
  const ids = met.map(({ id }) => id)
  const others = await othersMovements(link, ids.map(rowIdOf), othersHeardAt)
  return new Map(
    ids.map((id) => [
      id,
      countedAlready(
        unsent.filter(({ productId }) => productId === id),
        others.filter(({ productId }) => productId === rowIdOf(id)),
      ),
    ]),
  )
}
