import { type PlainRecord, toPlainRecord } from '../../domain/index.js'
import { terminalSlotFromText } from '../../store/closing/klerk_ownership.js'

interface Flagged {
  id: string
  synced: boolean
  cloudSynced?: boolean
}

export interface BatchRule {
  cap: number
  isFullUpload: boolean
  isMirror: boolean
  /** This device's terminal. */
  slot: string
  /** Ids that the backend has refused. They go last, or enough of them would fill every batch. */
  refused: ReadonlySet<string>
  /** What was made later than this goes first. */
  freshSince: string
}

/** The mirror only stands in: what it alone has stays unsent. */
export function markAcknowledged<Item extends Flagged>(record: Item, isMirror: boolean): Item {
  return { ...record, cloudSynced: true, synced: record.synced || !isMirror }
}

/**
 * The unsent records, oldest first, but fresh ones before all others: the owner looks for them in the evening. A full
 * upload sends them all and fills its cap with sent ones from the list, but with none of another till, which may have
 * changed them since they were pulled.
 */
export function selectPushBatch<Item extends Flagged>(
  unsent: readonly Item[],
  list: readonly Item[],
  { cap, isFullUpload, isMirror, slot, refused, freshSince }: BatchRule,
): Item[] {
  const pending = unsent
    .filter(({ cloudSynced }) => isFullUpload || !isMirror || !cloudSynced)
    .map((record) => {
      const key = creationKey(toPlainRecord(record))
      return { record, key: `${Number(refused.has(record.id))}${Number(key < freshSince)}${key}` }
    })
    .sort((a, b) => Number(a.key > b.key) - Number(a.key < b.key))
    .map(({ record }) => record)
  if (!isFullUpload) return pending.slice(0, cap)
  for (const record of list) {
    if (pending.length >= cap) break
    const terminal = terminalSlotFromText(toPlainRecord(record).terminalId ?? record.id)
    if (record.synced && [slot, ''].includes(terminal)) pending.push(record)
  }
  return pending
}

function creationKey({ createdAt, date, time }: PlainRecord): string {
  return String(createdAt || (date ? `${date}T${time || '00:00:00'}` : ''))
}
