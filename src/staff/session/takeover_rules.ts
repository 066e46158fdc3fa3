import type { EmployeeRecord, TransactionRecord } from '../../domain/index.js'
import type { Cashier } from '../../store/closing/klerk_ownership.js'
import {
  type LeftRecord,
  openCashDrops,
  openDrawerExpenses,
  openInstalments,
  openReturns,
} from '../../store/closing/open_records.js'
import type { PosLists } from '../../store/disk/collections.js'
import type { ClosingDays } from '../../store/disk/session_records.js'
import type { Records } from '../../store/disk/writing/write_records.js'

export interface Takeover {
  heir: Pick<EmployeeRecord, 'nik' | 'name'>
  /** Whose drawer it was. */
  leavers: readonly Cashier[]
  sales: readonly TransactionRecord[]
  terminalSlot: string
  days: ClosingDays
}

type DrawerLists = Pick<PosLists, 'returns' | 'cashDrops' | 'expenses' | 'kasbonPayments'>

/** All that the leavers' closing would have counted in this drawer, as copies in the heir's name. */
export function adoptedRecords(lists: DrawerLists, { heir, leavers, sales, terminalSlot, days }: Takeover): Records {
  const scopes = leavers.map((activeUser) => ({ activeUser, terminalSlot }))
  const left = <Item>(openOf: (scope: (typeof scopes)[number]) => Item[]) => [...new Set(scopes.flatMap(openOf))]
  // Unsent again, so that the backend's copy doesn't bring the former cashier back.
  const adopted = { cashierNik: heir.nik, cashier: heir.name, synced: false, cloudSynced: false }
  return {
    transactions: sales.map((sale) => ({
      ...(sale.cashierNik && { previousCashierNik: sale.cashierNik }),
      previousCashier: sale.cashier,
      ...sale,
      ...adopted,
    })),
    returns: left((scope) => openReturns(lists.returns, scope, days)).map((record) => ({
      ...record,
      ...(record.cashierNik && { previousCashierNik: record.cashierNik }),
      ...adopted,
    })),
    cashDrops: left((scope) => openCashDrops(lists.cashDrops, scope, days)).map((drop) => ({
      ...drop,
      ...adopted,
      cashier: `${heir.name} (${heir.nik})`,
      cashierName: heir.name,
      updatedAt: new Date().toISOString(),
    })),
    expenses: left((scope) => openDrawerExpenses(lists.expenses, scope, days)).map((expense) => ({
      ...expense,
      ...adopted,
    })),
    kasbonPayments: left((scope) => openInstalments(lists.kasbonPayments, scope)).map((payment) => ({
      ...payment,
      ...adopted,
    })),
  }
}

/** Whose records stand in the way, as the questions and refusals name them. */
export function describeHolder([first]: readonly LeftRecord[]): string {
  // Cash drops have the NIK in the cashier's text.
  const name = first?.cashierName || first?.cashier
  const nik = first?.cashierNik || name || 'Sebelumnya'
  return `${name || nik} (NIK: ${nik})`
}
