import { isClosingId, type KlerkRecord, type TransactionRecord, toPlainRecord } from '../../domain/index.js'
import type { SaveResult } from '../disk/save_result.js'
import type { ClosingDays } from '../disk/session_records.js'
import { type ClosedShift, closedShiftKey } from '../disk/shift_entries.js'
import type { Records, StoredRecords, WritePlan } from '../disk/writing/write_records.js'
import type { POSStore } from '../state/pos_state.js'
import { clockOutOf } from './clock_out.js'
import { type CashLists, countedUntil, type Drawers, hasNone, openRecords, unlinkedCashDrops } from './open_records.js'

const CLOSED_ELSEWHERE = 'Shift ini sudah ditutup di tab lain. Muat ulang halaman ini.'

/** Whatever a closing counts is marked as counted, or the next one would count it too. */
const LINKED: Record<keyof CashLists, true> = {
  transactions: true,
  returns: true,
  cashDrops: true,
  expenses: true,
  kasbonPayments: true,
  supplierReturns: true,
}

export type LinkedField = keyof CashLists

const LINKED_FIELDS = Object.keys(LINKED).filter((field): field is LinkedField => Object.hasOwn(LINKED, field))

/** What a closing writes into a record that it has counted. The backend has to learn of it, whatever it knew before. */
export function closingMark(field: LinkedField, klerkId: string, closedAt: string): object {
  const mark = { klerkId, synced: false, cloudSynced: false }
  if (field === 'cashDrops') return { ...mark, klerked: true, updatedAt: closedAt }
  return field === 'transactions' || field === 'supplierReturns' ? { ...mark, klerked: true } : mark
}

/** What a closing is linked to: all that it counts, and the drops that some other closing has counted without a link. */
export function recordsToLink(drawers: Drawers, countedSales: TransactionRecord[], terminalSlot: string): CashLists {
  const scope = { activeUser: null, terminalSlot }
  return {
    ...openRecords(drawers, scope),
    transactions: countedSales,
    cashDrops: unlinkedCashDrops(drawers.cashDrops, scope, countedUntil(drawers, terminalSlot)),
  }
}

/**
 * Writes the closing, its clock-out and the links to it in one strict transaction. The lists show all of it at once,
 * so that nothing is counted twice meanwhile, and lose it again when the write fails.
 */
export function writeClosing(
  pos: POSStore,
  closing: KlerkRecord,
  counted: CashLists,
  days: ClosingDays,
): Promise<SaveResult> {
  const clockOut = clockOutOf(closing, pos.attendance, pos.currentUser, days.first)
  const withLinks = (lists: { field: LinkedField; records: readonly object[] }[]): Records =>
    Object.assign(
      { klerkHistory: [closing], attendance: clockOut ? [clockOut] : [] },
      ...lists.map(({ field, records }) => {
        const mark = closingMark(field, closing.id, closing.createdAt)
        return { [field]: records.map((record) => ({ ...record, ...mark })) }
      }),
    )
  const note = closedShiftNote(closing, pos.activeShift?.openedAt)
  const plan: WritePlan = async (stored) => {
    const lists = await Promise.all(LINKED_FIELDS.map((field) => readCounted(stored, field, counted)))
    const isRepeat = hasNone(counted) && isSameShift(note.value, await stored.setting(note.key))
    if (isRepeat || lists.some(({ isClosed }) => isClosed)) return { error: CLOSED_ELSEWHERE }
    return { ...withLinks(lists), settings: [note] }
  }
  const preview = withLinks(LINKED_FIELDS.map((field) => ({ field, records: counted[field] })))
  return pos.updateRecords(['klerkHistory', 'attendance', 'settings', ...LINKED_FIELDS], plan, { preview })
}

/** A shift that moved no cash leaves no link that another tab could find, so each terminal notes what it closed last. */
function closedShiftNote({ terminalSlot, cashierNik, date }: KlerkRecord, openedAt: string | undefined) {
  const value: ClosedShift = { openedAt, cashierNik, date }
  return { key: closedShiftKey(terminalSlot), value }
}

function isSameShift({ openedAt, cashierNik, date }: ClosedShift, noted: unknown): boolean {
  const last = toPlainRecord(noted)
  return openedAt ? last.openedAt === openedAt : last.cashierNik === cashierNik && last.date === date
}

/** The counted records of one list as they are stored, and whether another tab has closed one of them. */
async function readCounted<Field extends LinkedField>(stored: StoredRecords, field: Field, counted: CashLists) {
  const listed = counted[field]
  const copies = await stored.getMany(
    field,
    listed.map(({ id }) => id),
  )
  return {
    field,
    records: listed.map((record) => copies.get(record.id) ?? record),
    isClosed: [...copies.values()].some(({ klerkId }) => isClosingId(klerkId)),
  }
}
