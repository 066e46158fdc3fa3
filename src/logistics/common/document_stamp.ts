import {
  type EmployeeRecord,
  formatDateIso,
  formatDottedTimeWithSeconds,
  formatTimeIso,
  resolveCurrentStoreId,
} from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import type { StockMovementOptions } from '../../store/stock/move_stock.js'
import { getEffectiveStoreId } from '../../sync/connection/active_endpoint.js'

/** When, where and by whom: the same on a document and on its movements. */
export type DocumentStamp = Required<StockMovementOptions>

/** Of the menu's dialogs, which name who is signed in, whoever has approved. */
export function newerStamp(storeId?: string): DocumentStamp {
  const now = new Date()
  return {
    now,
    date: formatDateIso(now),
    time: formatDottedTimeWithSeconds(now),
    storeId: resolveCurrentStoreId(storeId || pos.settings.storeId),
    operator: pos.currentUser?.name || 'Kasir',
  }
}

export function olderStamp(approver?: EmployeeRecord | null): DocumentStamp {
  const now = new Date()
  return {
    now,
    date: formatDateIso(now),
    time: formatTimeIso(now),
    storeId: getEffectiveStoreId(),
    operator: approver?.name || pos.currentUser?.name || pos.settings.cashierName || 'Kepala Toko',
  }
}
