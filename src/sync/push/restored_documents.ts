import { inChunks, normalizeKlerkRecord, type PlainRecord } from '../../domain/index.js'
import { type DocumentField, documentFields, type ListRecord } from '../../store/disk/collections.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import type { SettingsEntry } from '../../store/disk/schema.js'
import { pos } from '../../store/state/pos.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { listOf } from '../pending/unsent.js'
import { readEveryRow } from '../pull/read_pages.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { timeOf } from '../rows/row_context.js'
import { knownBaseline } from '../stock/agreement.js'
import { documentTables } from './document_tables.js'
import type { LaterSteps } from './later_steps.js'

/*
 * A backup says of its documents whether they were sent, but neither to which backend nor what has become of them since.
 * So the primary is asked once which of them it lacks, and which it has voided, closed or settled.
 */

const RECORDS_A_WRITE = 500

/** To be stored in the restore's own transaction, so that no power cut can keep the documents and lose the note. */
export function restoredDocumentsNote(storeId: string): SettingsEntry {
  return { key: noteKey(storeId), value: new Date().toISOString() }
}

/**
 * Brings what a restore has brought up to the primary's rows, and marks as unsent what has none. Answers the kinds that
 * it has compared; after a failure the next cycle asks again.
 */
export async function compareRestoredDocuments(link: SyncLink): Promise<DocumentField[]> {
  const key = noteKey(link.storeId)
  if (link.isMirror || !(await indexedDbHelper.get('settings', key))) return []
  const compared: DocumentField[] = []
  for (const field of documentFields) {
    if (link.isMirror) break
    // Unsent movements would count as this till's own change of a stock that has no baseline yet.
    if (field === 'mutations' && !hasAgreedStock(link)) continue
    try {
      await compareWithRows(link, field)
      if (field === 'returns') await linkCountedRefunds(link)
      compared.push(field)
    } catch (error) {
      link.fail('restore', getErrorMessage(error))
    }
  }
  if (compared.length === documentFields.length) await indexedDbHelper.delete('settings', key)
  return compared
}

/** For a kind that wasn't compared: up to when its documents may be a backup's, and behind their rows. Else 0. */
export async function restoredUntil(link: SyncLink, field: DocumentField): Promise<number> {
  return laterSteps(field) ? restoredAt(link) : 0
}

/** When the documents came that are still to be compared; 0 when there are none. */
export async function restoredAt(link: SyncLink): Promise<number> {
  const note = !link.isMirror && (await indexedDbHelper.get('settings', noteKey(link.storeId)))
  return note ? timeOf(note.value) : 0
}

async function compareWithRows<Field extends DocumentField>(link: SyncLink, field: Field): Promise<void> {
  const steps = laterSteps(field)
  const documents = listOf(field).filter(({ synced }) => synced || steps)
  if (documents.length === 0) return
  // Before asking: what is sent while the rows are on their way isn't among them.
  const sentIds = new Set(documents.flatMap(({ id, synced }) => (synced ? id : [])))
  // An older backend may lack a column, and says so in the words for a missing table.
  const pulled = (steps && (await readRows(link, field, steps.select))) ?? (await readRows(link, field, 'id'))
  if (!pulled) return
  const rows = new Map(pulled.map((row) => [row.id, row]))
  const changeOf = (document: ListRecord<Field>) => {
    const row = rows.get(document.id)
    if (row) return steps?.missedBy(document, row)
    return sentIds.has(document.id) ? { synced: false, cloudSynced: false } : undefined
  }
  const behind = documents.filter(changeOf).map(({ id }) => id)
  for (const ids of inChunks(behind, RECORDS_A_WRITE)) {
    await link.write([field], async (stored) => {
      const records = [...(await stored.getMany(field, ids)).values()]
      return { [field]: records.map((record) => ({ ...record, ...changeOf(record) })) }
    })
  }
}

/** A refund's row doesn't say which closing has counted it, but that closing's row names its refunds. */
export async function linkCountedRefunds(link: SyncLink): Promise<void> {
  if (pos.returns.every(({ klerkId }) => klerkId)) return
  const closings = (await readRows(link, 'klerkHistory', 'id,return_ids')) ?? []
  const counted = new Map(
    closings.flatMap((row) => {
      const { id, returnIds = [] } = normalizeKlerkRecord(row)
      return returnIds.map((returnId) => [returnId, id])
    }),
  )
  const open = pos.returns.filter(({ id, klerkId }) => !klerkId && counted.has(id)).map(({ id }) => id)
  if (open.length === 0) return
  await link.write(['returns'], async (stored) => {
    const refunds = [...(await stored.getMany('returns', open)).values()]
    return { returns: refunds.map((refund) => ({ ...refund, klerkId: counted.get(refund.id) ?? '' })) }
  })
}

function laterSteps<Field extends DocumentField>(field: Field): LaterSteps<ListRecord<Field>> | undefined {
  const { later } = documentTables[field]
  return later === 'nothing' ? undefined : later
}

function readRows(link: SyncLink, field: DocumentField, select: string): Promise<PlainRecord[] | undefined> {
  return readEveryRow(link, documentTables[field].table, { select })
}

function hasAgreedStock({ storeId }: SyncLink): boolean {
  const baseline = knownBaseline(storeId)
  return pos.products.every(({ id }) => baseline?.has(id))
}

function noteKey(storeId: string): string {
  return `restored_documents_${storeId}`
}
