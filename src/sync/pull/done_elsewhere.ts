import {
  inChunks,
  isClaimSettled,
  type PlainRecord,
  resolveActiveTerminalSlot,
  toTrimmedText,
} from '../../domain/index.js'
import { openRecords } from '../../store/closing/open_records.js'
import type { DocumentField } from '../../store/disk/collections.js'
import { pos } from '../../store/state/pos.js'
import { inFilter } from '../connection/rest_request.js'
import type { Filters } from '../connection/types.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { documentTables } from '../push/document_tables.js'
import { linkCountedRefunds } from '../push/restored_documents.js'
import { addMissing } from './missing_records.js'
import { readPages } from './read_pages.js'
import { IDS_A_REQUEST, readUnknownRows, terminalOf } from './unknown_rows.js'

/* What may happen at another device to documents of this till. Each must count once. */

/** Older claims don't say whose they are, so two tills may have one. Its goods or its money must come once. */
export async function pullSettledClaims(link: SyncLink): Promise<void> {
  const open = pos.supplierReturns.filter((claim) => !isClaimSettled(claim))
  await takeSteps(link, 'supplierReturns', open, { status: 'neq.PENDING' })
}

/**
 * A new tablet has the open sales of the one that it replaces, and both may still be in use. What the first closing of the
 * slot has counted is closed for the other. The payments of debts come with their own pull.
 */
export async function pullClosings(link: SyncLink): Promise<void> {
  if (link.isMirror) return
  await pos.loaded.sales
  const terminalSlot = resolveActiveTerminalSlot(pos)
  const open = openRecords(pos, { activeUser: null, terminalSlot })
  const [oldest] = Object.values(open)
    .flatMap((records) => records.flatMap(({ synced, date }) => (synced ? date : [])))
    .sort()
  if (!oldest) return
  const isOfSlot = (row: PlainRecord) => terminalOf(row) === terminalSlot
  const made = { select: 'id,terminal_id', filters: { date: `gte.${oldest}` } }
  const closings = await readUnknownRows(link, 'klerkHistory', made, isOfSlot)
  if (closings.length === 0) return
  for (const field of ['transactions', 'cashDrops', 'expenses'] as const) await takeSteps(link, field, open[field])
  await addMissing(link, 'klerkHistory', closings)
  await linkCountedRefunds(link)
}

async function takeSteps<Field extends DocumentField>(
  link: SyncLink,
  field: Field,
  documents: readonly { id: string; synced: boolean }[],
  filters: Filters = {},
): Promise<void> {
  const { table, later } = documentTables[field]
  if (later === 'nothing') return
  const sent = documents.filter(({ synced }) => synced).map(({ id }) => id)
  for (const ids of inChunks(sent, IDS_A_REQUEST)) {
    const { rows } = await readPages(link, table, { select: later.select, filters: { id: inFilter(ids), ...filters } })
    if (rows.length === 0) continue
    await link.write([field], async (stored) => {
      const current = await stored.getMany(field, ids)
      const behind = rows.flatMap((row) => {
        const document = current.get(toTrimmedText(row.id))
        const steps = document && later.missedBy(document, row)
        return steps ? [{ ...document, ...steps }] : []
      })
      return { [field]: behind }
    })
  }
}
