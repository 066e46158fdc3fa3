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

/** The stamp of the menu's dialogs. It names who is signed in, whoever has approved. */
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

/** The stamp of the older dialogs. It names who has approved. */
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
