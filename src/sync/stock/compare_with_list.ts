import { inChunks, type PlainRecord, productFinder } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { wholeStock } from '../rows/product_rows.js'
import type { Agreement } from './agreement.js'
import { isAsAgreed, masterDigest } from './master_digest.js'
import type { Match } from './row_matching.js'
import { asInRow } from './stock_rules.js'

const ROWS_AT_A_TIME = 125

/**
 * Answers a test of whether a row may change anything. Most rows of a full pull don't, and that is found out here, in
 * slices and before the transaction: while that one is open, no sale can be saved.
 */
export async function compareWithList(rows: readonly PlainRecord[]) {
  const listed = productFinder(pos.products)
  const sharedDigests = new Map<string, string>()
  const known = rows.filter(({ id }) => listed(id))
  for (const [index, slice] of inChunks(known, ROWS_AT_A_TIME).entries()) {
    if (index > 0) await letPageAnswer()
    for (const row of slice) {
      const product = listed(row.id)
      if (!product) continue
      const digest = masterDigest(product)
      if (digest === masterDigest(asInRow(product, row))) sharedDigests.set(product.id, digest)
    }
  }
  return ({ id, rowId, row }: Match, { baseline, masters }: Agreement): boolean => {
    const digest = sharedDigests.get(id)
    const isMasterAgreed = id === rowId && digest !== undefined && isAsAgreed(digest, masters.get(id))
    return !isMasterAgreed || baseline.get(id) !== wholeStock(row)
  }
}

/** Not by a timer, which a hidden tab gets only once a minute. */
function letPageAnswer(): Promise<unknown> {
  const { port1, port2 } = new MessageChannel()
  return new Promise((resolve) => {
    port1.onmessage = resolve
    port2.postMessage(null)
  }).finally(() => port1.close())
}
