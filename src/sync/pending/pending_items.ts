import { toTrimmedText } from '../../domain/index.js'
import type { ListRecord } from '../../store/disk/collections.js'
import { pos } from '../../store/state/pos.js'
import { type DocumentField, unsentRecords } from './unsent.js'

export interface PendingSyncItem {
  category: string
  id: string
  cashierName: string
  cashierNik: string
  amount?: number
  time?: string
  detail?: string
}

interface Facts extends Pick<PendingSyncItem, 'amount' | 'time' | 'detail'> {
  by: string
  nik?: string | null | undefined
}

/** One item for each unsent document, kind after kind. */
export function listPendingItems(): PendingSyncItem[] {
  return [
    ...itemsOf('transactions', 'Transaksi', (sale) => ({
      ...atTill(sale.cashier, sale.cashierNik),
      amount: sale.grandTotal,
      time: momentOf(sale) || sale.createdAt,
    })),
    ...itemsOf('klerkHistory', 'Tutup Shift', (closing) => ({
      ...atTill(closing.cashierName, closing.cashierNik),
      amount: closing.totalSales ?? 0,
      time: momentOf(closing),
    })),
    ...itemsOf('returns', 'Retur', (record) => ({
      ...atTill(record.cashier, record.cashierNik),
      amount: record.totalRefund,
      time: record.date,
    })),
    ...itemsOf('mutations', 'Mutasi Stok', (mutation) => ({
      by: toTrimmedText(mutation.operator) || 'Admin',
      detail: mutation.productName || mutation.note,
    })),
    ...itemsOf('lpbRecords', 'LPB Masuk', (receipt) => ({ ...inStockroom(receipt), amount: receipt.totalValue })),
    ...itemsOf('wasteRecords', 'Waste', (waste) => ({
      ...inStockroom(waste),
      amount: waste.totalLoss,
      detail: waste.productName,
    })),
    ...itemsOf('expenses', 'Pengeluaran', (expense) => ({
      ...atTill(expense.cashier, expense.cashierNik),
      amount: expense.amount,
      detail: expense.category,
    })),
    ...itemsOf('cashDrops', 'Cash Drop', (drop) => ({
      ...atTill(drop.cashierName || drop.cashier, drop.cashierNik),
      amount: drop.amount,
      time: momentOf(drop),
    })),
    ...itemsOf('supplierReturns', 'Retur Supplier', (claim) => ({ ...inStockroom(claim), amount: claim.totalClaim })),
    ...itemsOf('repackLogs', 'Repack', inStockroom),
  ]
}

function itemsOf<Field extends DocumentField>(
  field: Field,
  category: string,
  describe: (record: ListRecord<Field>) => Facts,
): PendingSyncItem[] {
  return unsentRecords(field).map((record) => {
    const { by, nik, ...facts } = describe(record)
    return { category, id: record.id, cashierName: by, cashierNik: nik || findEmployeeNikByName(by), ...facts }
  })
}

function atTill(name: string, nik: Facts['nik']): Facts {
  return { by: toTrimmedText(name) || 'Kasir', nik }
}

function inStockroom({ operator }: { operator?: string }): Facts {
  return { by: toTrimmedText(operator) || 'Logistik' }
}

function momentOf({ date, time }: { date: string; time: string }): string {
  return `${date} ${time}`.trim()
}

function findEmployeeNikByName(name: string): string {
  const isWanted = (text: string) => text.trim().toLowerCase() === name.toLowerCase()
  return pos.employees.find((employee) => isWanted(employee.name) || isWanted(employee.nik))?.nik ?? '-'
}
