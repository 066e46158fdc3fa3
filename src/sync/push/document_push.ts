import {
  inChunks,
  resolveActiveTerminalSlot,
  type StockMutationRecord,
  Turns,
  toPlainRecord,
} from '../../domain/index.js'
import { collections, type DocumentField, type ListRecord } from '../../store/disk/collections.js'
import { haveSameContent } from '../../store/disk/writing/record_change.js'
import type { WritePlan } from '../../store/disk/writing/write_records.js'
import { pos } from '../../store/state/pos.js'
import { keptForSignIn, type SyncLink } from '../cycle/sync_link.js'
import { findRecords, listOf, unsentRecords } from '../pending/unsent.js'
import { daysAgo } from '../pull/late_rows.js'
import { getErrorMessage, isRowRefusal } from '../rows/backend_errors.js'
import { rowContext, timeOf } from '../rows/row_context.js'
import { type Delivery, deliver } from '../rows/upsert.js'
import { knownBaseline } from '../stock/agreement.js'
import { dateClosings } from './closing_dates.js'
import { documentTables } from './document_tables.js'
import { markAcknowledged, selectPushBatch } from './push_batch.js'
import { restoredAt } from './restored_documents.js'

/** Two requests with one record at a time could end with the older copy. What is new takes its turn between two of them. */
const requestTurns = new Turns()

export const refusedIds = keptForSignIn(() => new Set<string>())

/** The ids of the records of one kind that a cycle sends; with `heldUntil`, only unsent ones that were made later. */
export function selectDocuments(link: SyncLink, field: DocumentField, isFullUpload: boolean, heldUntil = 0): string[] {
  const { isMirror } = link
  const slot = resolveActiveTerminalSlot(pos)
  const rule = { isFullUpload, isMirror, slot, refused: refusedIds(), freshSince: daysAgo(1) }
  const isHeld = (record: object) => heldUntil > 0 && createdAtOf(record) <= heldUntil
  const unsent = unsentRecords(field).filter((record) => link.owns(record) && !isHeld(record))
  const batch = selectPushBatch(unsent, heldUntil > 0 ? [] : listOf(field), { ...rule, cap: documentTables[field].cap })
  return batch.map(({ id }) => id)
}

/** Sends the records as they are stored by now, and answers the ids of those that arrived. Failures go to the link's errors. */
export async function pushDocuments<Field extends DocumentField>(
  link: SyncLink,
  field: Field,
  ids: readonly string[],
): Promise<string[]> {
  const { table, chunkSize = ids.length, warnsIfMissing } = documentTables[field]
  if (field === 'klerkHistory') await dateClosings(link, ids)
  const arrived: string[] = []
  const unsent = new Set(pos.unsentKeys(field))
  // Another push may have taken it meanwhile.
  const isDue = (id: string) => !unsent.has(id) || pos.unsentKeys(field).has(id)
  const restored = await restoredAt(link)
  const sendChunk = async (chunk: string[]) => {
    // A restore has put a backup's copies in the place of what was chosen. They are compared first.
    if ((await restoredAt(link)) !== restored) return []
    const deliveries = await send(link, field, chunk.filter(isDue))
    for (const { records, error, isMirror } of deliveries) if (!error) await acknowledge(link, field, records, isMirror)
    return deliveries
  }
  try {
    for (const chunk of inChunks(ids, chunkSize)) {
      const deliveries = await requestTurns.take(() => sendChunk(chunk))
      for (const { records, error, status, isMissingTable } of deliveries) {
        if (!error) {
          arrived.push(...records.map(({ id }) => id))
        } else if (isMissingTable) {
          if (warnsIfMissing)
            console.warn(`[Sync] Tabel ${table} tidak tersedia di target database, dilewati non-fatal.`)
          return arrived
        } else {
          link.fail(table, error.message)
          if (isRowRefusal(error)) for (const { id } of records) refusedIds().add(id)
          // Nobody answers: every further request would only wait its time out.
          link.wasCut ||= status === 0
          if (link.wasCut) return arrived
        }
      }
    }
  } catch (error) {
    link.fail(table, getErrorMessage(error))
    console.warn(`Tabel ${table} gagal sync:`, error)
  }
  return arrived
}

/** The first baseline of a product is worked out from its unsent movements, so until then they stay unsent. */
export function withoutEarlyMovements({ storeId }: SyncLink, ids: readonly string[]): string[] {
  const baseline = knownBaseline(storeId)
  const waiting = new Set(pos.products.filter(({ id }) => !baseline?.has(id)).map(({ id }) => id))
  if (waiting.size === 0) return [...ids]
  const isEarly = ({ productId, synced }: StockMutationRecord) => !synced && waiting.has(productId)
  const early = new Set(
    findRecords('mutations', new Set(ids))
      .filter(isEarly)
      .map(({ id }) => id),
  )
  return ids.filter((id) => !early.has(id))
}

function createdAtOf(record: object): number {
  const { createdAt, timestamp } = toPlainRecord(record)
  return timeOf(createdAt ?? timestamp)
}

async function send<Field extends DocumentField>(
  link: SyncLink,
  field: Field,
  ids: readonly string[],
): Promise<Delivery<ListRecord<Field>>[]> {
  const { client, storeId } = link
  const { table, row, asMutation } = documentTables[field]
  const records = await readStored(link, field, ids)
  const rows = (batch: readonly ListRecord<Field>[], isMirror: boolean) =>
    batch.map((record) => row(record, rowContext(storeId, isMirror)))
  const deliveries = await deliver(client, { table, rows }, records)
  if (!asMutation || !deliveries.every(({ isMissingTable }) => isMissingTable)) return deliveries
  const mutationRows: typeof rows = (batch, isMirror) => batch.map((record) => asMutation(record, storeId, isMirror))
  return deliver(client, { table: 'stock_mutations', rows: mutationRows }, records)
}

/** A record that the object store has refused is sent as the list has it, so that it survives somewhere. */
async function readStored<Field extends DocumentField>(link: SyncLink, field: Field, ids: readonly string[]) {
  let stored = new Map<string, ListRecord<Field>>()
  await link.write([field], async (records) => {
    stored = await records.getMany(field, ids)
    return {}
  })
  const unstored = findRecords(field, new Set(ids.filter((id) => !stored.has(id))))
  return [...stored.values(), ...unstored.map((record) => collections[field].normalize(record))].filter((record) =>
    link.owns(record),
  )
}

/** Marks the records that are still what was sent: a closing or a void may have changed one meanwhile. */
async function acknowledge<Field extends DocumentField>(
  link: SyncLink,
  field: Field,
  sent: readonly ListRecord<Field>[],
  isMirror: boolean,
): Promise<void> {
  const { normalize } = collections[field]
  const news = sent.filter((record) => pos.unsentKeys(field).has(record.id) || !record.synced)
  if (news.length === 0) return
  const contentOf = (record: ListRecord<Field>) => normalize(markAcknowledged(record, false))
  const contents = new Map(news.map((record) => [record.id, contentOf(record)]))
  const mark = (records: readonly ListRecord<Field>[]) =>
    records
      .filter((record) => haveSameContent(contents.get(record.id), contentOf(record)))
      .map((record) => markAcknowledged(record, isMirror))

  const listed = findRecords(field, new Set(contents.keys()))
  const plan: WritePlan = async (stored) => ({
    [field]: mark(await Promise.all(listed.map(async (record) => (await stored.get(field, record.id)) ?? record))),
  })
  // Shown at once: a change that is saved behind this write must find `synced` true, or it wouldn't write its false.
  await link.write([field], plan, { [field]: mark(listed) })
}
