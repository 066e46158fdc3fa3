import type { StockMutationRecord } from '../../domain/index.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { unsentRecords } from '../pending/unsent.js'
import { pushDocuments, selectDocuments, withoutEarlyMovements } from '../push/document_push.js'
import { restoredAt } from '../push/restored_documents.js'
import { timeOf } from '../rows/row_context.js'
import type { Agreement } from './agreement.js'

/**
 * Before their stock, all movements of a parcel, and none that it hasn't in it: who hears of a change has to know what was
 * counted and what was sold.
 */
export async function tellOfMovements(link: SyncLink, { parcel, packedUntil = '9' }: Agreement): Promise<void> {
  const restored = await restoredAt(link)
  const isDue = ({ productId, createdAt }: StockMutationRecord) =>
    parcel?.deltas.has(productId) && timeOf(createdAt) > restored
  const unsent = unsentRecords('mutations')
  const batch = new Set(selectDocuments(link, 'mutations', false, restored))
  const due = unsent.filter((each) => each.createdAt <= packedUntil && (batch.has(each.id) || isDue(each)))
  await pushDocuments(
    link,
    'mutations',
    withoutEarlyMovements(
      link,
      due.map(({ id }) => id),
    ),
  )
  if (link.wasCut) throw new Error('Mutasi stok belum terkirim.')
}
