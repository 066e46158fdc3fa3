/*
 * Settles this till's unsent receipt voids against the primary. For each one it sends its own
 * stock movements, reads those that other tills have sent for the same receipt, and then either
 * sends the receipt or books the goods back in. Movements are tied to a receipt only by the start
 * of their note, so the text from receiptVoidNote has to stay the same on all tills.
 */
import {
  isVoidedRecord,
  type LpbRecord,
  receiptVoidNote,
  resolveCurrentStoreId,
  type StockMutationRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { inFilter } from '../connection/rest_request.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { unsentRecords } from '../pending/unsent.js'
import { readEveryRow } from '../pull/read_pages.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { pushDocuments, withoutEarlyMovements } from './document_push.js'

/**
 * Two tills may void one receipt before either hears of it. The one that sends its void second puts the goods back, and
 * does so before it sends its stock.
 */
export async function settleReceiptVoids(link: SyncLink): Promise<void> {
  const voids = unsentRecords('lpbRecords').filter((receipt) => isVoidedRecord(receipt) && link.owns(receipt))
  if (link.isMirror || voids.length === 0) return
  // With movements still loading, some of this till's own would be missing from ownIds and be
  // taken for another till's.
  await pos.loaded.all
  try {
    for (const receipt of voids) await settle(link, receipt)
  } catch (error) {
    link.fail('lpb_records', getErrorMessage(error))
  }
}

async function settle(link: SyncLink, { id }: LpbRecord): Promise<void> {
  const mark = receiptVoidNote(id)
  const own = pos.mutations.filter(({ note }) => note.startsWith(mark))
  const ownIds = own.map((movement) => movement.id)
  // Shown before the other till's are looked for, or two that send at once would both find none.
  await pushDocuments(link, 'mutations', withoutEarlyMovements(link, ownIds))
  const movements = await readEveryRow(link, 'stock_mutations', { filters: { note: `like.${receiptVoidNote('*')}*` } })
  const others = (movements ?? [])
    .map((row) => ({ id: toTrimmedText(row.id), note: toTrimmedText(row.note) }))
    .filter((other) => other.note.startsWith(mark) && !ownIds.includes(other.id))
  const [row] = (await readEveryRow(link, 'lpb_records', { filters: { id: inFilter([id]) } })) ?? []
  // Comparing ids settles it when neither till's receipt row has arrived yet: the one whose first
  // movement has the higher id gives way.
  const isSecond = isVoidedRecord(row) || others.some((other) => other.id < (ownIds[0] ?? ''))
  const putBackThere = others.filter(({ note }) => note.startsWith(`${mark}+`))
  // A till that has put its goods back has two movements a product. For 3 products, 3 from others
  // and none put back means off twice (3 > 0); 6 with 3 put back cancel out (6 > 6 is false).
  const isOffTwice = others.length > 2 * putBackThere.length
  if (isSecond && isOffTwice) await putBack(id, own)
  else await pushDocuments(link, 'lpbRecords', [id])
}

async function putBack(receiptId: string, movements: readonly StockMutationRecord[]): Promise<void> {
  const saved = await saveStockDocument(() => {
    const receipt = pos.lpbRecords.find(({ id }) => id === receiptId)
    if (!receipt) return { error: `LPB ${receiptId} tidak ditemukan.` }
    // A void of -5 becomes a movement of 5 with "+5)" after the mark, and that plus sign is what
    // settle looks for in putBackThere.
    return {
      requests: movements.map((movement) => ({
        ...movement,
        id: '',
        qty: -movement.qty,
        countedAt: movement.timestamp,
        allowNegative: true,
        note: `${receiptVoidNote(receiptId)}+${-movement.qty}) sudah dilakukan di kasir lain`,
      })),
      document: { list: 'lpbRecords', record: { ...receipt, synced: true }, isSaved: ({ synced }) => synced },
      storeId: resolveCurrentStoreId(receipt.storeId),
      allowUnknownProducts: true,
      skipCloudSync: true,
    }
  })
  if (!saved.success && !saved.alreadySaved) throw new Error(saved.error)
}
