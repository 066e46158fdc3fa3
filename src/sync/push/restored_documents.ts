import { inChunks } from '../../domain/index.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import type { SettingsEntry } from '../../store/disk/schema.js'
import { pos } from '../../store/state/pos.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { DOCUMENT_FIELDS, type DocumentField, listOf } from '../pending/unsent.js'
import { readPages, trusted } from '../pull/read_pages.js'
import { getErrorMessage, isMissingTableError } from '../rows/backend_errors.js'
import { knownBaseline } from '../stock/agreement.js'
import { documentTables } from './document_tables.js'

/*
 * A backup says of its documents that they were sent, but not to which backend. Sending them all again would put old
 * copies over voids and settlements, so the primary is asked once which of them it lacks.
 */

const MOST_PAGES = 1_000
const RECORDS_A_WRITE = 500

/** To be stored in the restore's own transaction, so that no power cut can keep the documents and lose the note. */
export function restoredDocumentsNote(storeId: string): SettingsEntry {
  return { key: noteKey(storeId), value: true }
}

/** Marks as unsent what a restore has brought and the primary lacks. After a failure the next cycle asks again. */
export async function findUnsentAfterRestore(link: SyncLink): Promise<void> {
  const { storeId } = link
  if (link.isMirror || !(await indexedDbHelper.get('settings', noteKey(storeId)))) return
  try {
    // Unsent movements would count as this till's own change of a stock that has no baseline yet.
    const fields = DOCUMENT_FIELDS.filter((field) => field !== 'mutations' || hasAgreedStock(link))
    for (const field of fields) await markLacking(link, field)
    if (fields.length === DOCUMENT_FIELDS.length) await indexedDbHelper.delete('settings', noteKey(storeId))
  } catch (error) {
    link.fail('restore', getErrorMessage(error))
  }
}

async function markLacking<Field extends DocumentField>(link: SyncLink, field: Field): Promise<void> {
  const sentIds = listOf(field).flatMap(({ id, synced }) => (synced ? id : []))
  if (sentIds.length === 0) return
  const { table } = documentTables[field]
  const pulled = await readPages(link, table, { select: 'id', pageLimit: MOST_PAGES })
  if (pulled.error && isMissingTableError(pulled.error)) return
  if (trusted(pulled).truncated || pulled.isMirror) throw new Error(`Jawaban ${table} tidak lengkap.`)
  const rowIds = new Set(pulled.rows.map(({ id }) => id))
  const lacking = sentIds.filter((id) => !rowIds.has(id))
  for (const ids of inChunks(lacking, RECORDS_A_WRITE)) {
    await link.write([field], async (stored) => {
      const records = [...(await stored.getMany(field, ids)).values()]
      return { [field]: records.map((record) => ({ ...record, synced: false, cloudSynced: false })) }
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
