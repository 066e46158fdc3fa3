/*
 * Builds the record of a cash drop and proposes who receives it. Both functions work from the
 * store data, terminal slot and time they are handed, and save nothing themselves.
 */
import {
  type CashDropRecord,
  formatDottedTime,
  formatLocalIsoDate,
  generateScopedDocumentId,
  normalizeCashDropRecord,
  resolveCurrentStoreId,
  toTrimmedText,
} from '../../domain/index.js'
import { shiftMark } from '../../store/disk/session_records.js'
import type { POSStore } from '../../store/state/pos_state.js'
import { isOfficial } from '../officials.js'

export interface Handover {
  amount: number
  notes?: string | undefined
  /** Who receives the cash, as the slip names them. */
  supervisor?: string | undefined
  /**
   * Stays empty when nobody has approved with a PIN.
   */
  supervisorNik?: string | null | undefined
}

export function newCashDrop(
  handover: Handover,
  { currentUser, activeShift, settings }: Pick<POSStore, 'currentUser' | 'activeShift' | 'settings'>,
  slot: string,
  now: Date,
): CashDropRecord {
  const storeId = resolveCurrentStoreId(settings.storeId)
  // The handover is spread first, so the fields set here win over any of the same name. All times
  // come from the one `now` and thus agree; `timestamp` is in UTC, so near midnight its day can
  // differ from the local one.
  return normalizeCashDropRecord({
    ...handover,
    id: generateScopedDocumentId('CDR', storeId, slot),
    storeId,
    date: formatLocalIsoDate(now),
    time: formatDottedTime(now),
    timestamp: now.toISOString(),
    cashierName: currentUser?.name || 'Kasir',
    cashier: currentUser ? `${currentUser.name} (${currentUser.nik})` : 'Kasir Toko',
    cashierNik: currentUser?.nik,
    terminal: slot,
    shiftOpenedAt: shiftMark(activeShift),
  })
}

/** Who the form proposes as the receiver. */
export function usualReceiver({ employees, settings }: Pick<POSStore, 'employees' | 'settings'>): string {
  // The first active official in list order, not the highest in rank.
  const official = employees.find((each) => each.isActive && isOfficial(each))
  if (official) return `${official.name} (${official.role})`
  // The trimming comes after the choice: a store owner of mere spaces is chosen, trimmed to
  // nothing and replaced by 'Owner'.
  return `${toTrimmedText(settings.storeOwner || settings.clientName || settings.storeName) || 'Owner'} (Kepala Toko)`
}
