import type { EmployeeRecord } from '../../domain/index.js'
import type { CashLists, LeftRecord } from '../../store/closing/open_records.js'
import type { Records } from '../../store/disk/writing/write_records.js'

/** All that other cashiers have left in a drawer, as copies in the heir's name. */
export function adoptedRecords(heir: Pick<EmployeeRecord, 'nik' | 'name'>, left: CashLists): Records {
  // Unsent again, so that the backend's copy doesn't bring the former cashier back.
  const adopted = { cashierNik: heir.nik, cashier: heir.name, synced: false, cloudSynced: false }
  return {
    transactions: left.transactions.map((sale) => ({
      ...(sale.cashierNik && { previousCashierNik: sale.cashierNik }),
      previousCashier: sale.cashier,
      ...sale,
      ...adopted,
    })),
    returns: left.returns.map((record) => ({
      ...record,
      ...(record.cashierNik && { previousCashierNik: record.cashierNik }),
      ...adopted,
    })),
    cashDrops: left.cashDrops.map((drop) => ({
      ...drop,
      ...adopted,
      cashier: `${heir.name} (${heir.nik})`,
      cashierName: heir.name,
      updatedAt: new Date().toISOString(),
    })),
    expenses: left.expenses.map((expense) => ({
      ...expense,
      ...adopted,
    })),
    kasbonPayments: left.kasbonPayments.map((payment) => ({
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
