import {
  type CashDropRecord,
  formatDottedTime,
  formatLocalIsoDate,
  generateScopedDocumentId,
  kindOfPayment,
  normalizeCashDropRecord,
  normalizeRecordDate,
  resolveCurrentStoreId,
  sumBy,
  summarizeExpenses,
  toTrimmedText,
} from '../../domain/index.js'
import { isOfOtherTerminal } from '../../store/closing/klerk_ownership.js'
import { refundedCash } from '../../store/closing/shift_reconciliation.js'
import type { ClosingDays } from '../../store/disk/session_records.js'
import type { POSStore } from '../../store/state/pos_state.js'
import { isOfficial } from '../officials.js'

export interface Handover {
  amount: number
  notes?: string | undefined
  /** Who receives the cash, as the slip names them. */
  supervisor?: string | undefined
  supervisorNik?: string | null | undefined
}

type Drawer = Pick<POSStore, 'transactions' | 'returns' | 'cashDrops' | 'expenses'>

type Dated = { id: string; date: string; createdAt?: string; klerkId?: string | null }

export function newCashDrop(
  handover: Handover,
  { currentUser, activeShift, settings }: Pick<POSStore, 'currentUser' | 'activeShift' | 'settings'>,
  slot: string,
  now: Date,
): CashDropRecord {
  const storeId = resolveCurrentStoreId(settings.storeId)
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
    shiftOpenedAt: activeShift?.openedAt,
  })
}

/**
 * An estimate over the whole device and day, with the opening cash in it. After midnight, what the running shift did
 * before still counts. A closing has its own target.
 */
export function computeExpectedDrawerCash(
  drawer: Drawer,
  openingCash: number,
  { first, last }: ClosingDays,
  slot: string,
): number {
  const counted = <Item extends Dated>(records: readonly Item[]) =>
    records.filter((record) => {
      // The sync brings the other till's sales, but not its money.
      if (isOfOtherTerminal(record, slot)) return false
      const { date, createdAt, klerkId } = record
      const day = normalizeRecordDate(date, createdAt)
      return day === last || (!klerkId && day >= first && day < last)
    })
  const cashSales = counted(drawer.transactions).filter(({ paymentMethod }) => kindOfPayment(paymentMethod) === 'cash')
  const paidOut =
    sumBy(counted(drawer.returns), refundedCash) +
    sumBy(counted(drawer.cashDrops), ({ amount }) => amount) +
    summarizeExpenses(counted(drawer.expenses)).drawerTotal
  return Math.max(0, openingCash + sumBy(cashSales, ({ payableAmount }) => payableAmount) - paidOut)
}

/** Who the form proposes as the receiver. */
export function usualReceiver({ employees, settings }: Pick<POSStore, 'employees' | 'settings'>): string {
  const official = employees.find((each) => each.isActive && isOfficial(each))
  if (official) return `${official.name} (${official.role})`
  return `${toTrimmedText(settings.storeOwner || settings.clientName || settings.storeName) || 'Owner'} (Kepala Toko)`
}
