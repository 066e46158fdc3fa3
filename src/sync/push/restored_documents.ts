import { inChunks } from '../../domain/index.js'
import type { ListRecord } from '../../store/disk/collections.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import type { SettingsEntry } from '../../store/disk/schema.js'
import { pos } from '../../store/state/pos.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { DOCUMENT_FIELDS, type DocumentField, listOf } from '../pending/unsent.js'
import { readPages, trusted } from '../pull/read_pages.js'
import { getErrorMessage, isMissingTableError } from '../rows/backend_errors.js'
import { timeOf } from '../rows/row_context.js'
import { knownBaseline } from '../stock/agreement.js'
import { documentTables } from './document_tables.js'
import { type LaterSteps, laterSteps } from './later_steps.js'

/*
 * A backup says of its documents whether they were sent, but neither to which backend nor what has become of them since.
 * So the primary is asked once which of them it lacks, and which it has voided, closed or settled.
 */

const MOST_PAGES = 1_000
const RECORDS_A_WRITE = 500

/** To be stored in the restore's own transaction, so that no power cut can keep the documents and lose the note. */
export function restoredDocumentsNote(storeId: string): SettingsEntry {
  return { key: noteKey(storeId), value: new Date().toISOString() }
}

/**
 * Brings what a restore has brought up to the primary's rows, and marks as unsent what has none. After a failure it
 * answers the time of the restore: what is older must wait for the next cycle, which asks again.
 */
export async function compareRestoredDocuments(link: SyncLink): Promise<number | undefined> {
  const { storeId } = link
  const note = link.isMirror ? undefined : await indexedDbHelper.get('settings', noteKey(storeId))
  if (!note) return undefined
  try {
    // Unsent movements would count as this till's own change of a stock that has no baseline yet.
    const fields = DOCUMENT_FIELDS.filter((field) => field !== 'mutations' || hasAgreedStock(link))
    for (const field of fields) await compareWithRows(link, field)
    if (fields.length === DOCUMENT_FIELDS.length) await indexedDbHelper.delete('settings', noteKey(storeId))
    return undefined
  } catch (error) {
    link.fail('restore', getErrorMessage(error))
    return timeOf(note.value)
  }
}

async function compareWithRows<Field extends DocumentField>(link: SyncLink, field: Field): Promise<void> {
  const steps: LaterSteps<ListRecord<Field>> | undefined = laterSteps[field]
  const documents = listOf(field).filter(({ synced }) => synced || steps)
  if (documents.length === 0) return
  // Before asking: what is sent while the rows are on their way isn't among them.
  const sentIds = new Set(documents.flatMap(({ id, synced }) => (synced ? id : [])))
  const { table } = documentTables[field]
  const pulled = await readPages(link, table, { select: steps?.select ?? 'id', pageLimit: MOST_PAGES })
  if (pulled.error && isMissingTableError(pulled.error)) return
  if (trusted(pulled).truncated || pulled.isMirror) throw new Error(`Jawaban ${table} tidak lengkap.`)
  const rows = new Map(pulled.rows.map((row) => [row.id, row]))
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

function hasAgreedStock({ storeId }: SyncLink): boolean {
  const baseline = knownBaseline(storeId)
  return pos.products.every(({ id }) => baseline?.has(id))
}

function noteKey(storeId: string): string {
  return `restored_documents_${storeId}`
}
