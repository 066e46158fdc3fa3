/*
 * Makes one uniform item out of each unsent document, whatever its kind. A table holds a category
 * and a describer for each kind; the describer picks the person, the amount, the time and the
 * detail from the record's own fields. The shared step then adds the id and looks up a missing NIK
 * among the employees. Since the table is keyed by document field, a new kind doesn't compile
 * until it is described here.
 */
import { toTrimmedText } from '../../domain/index.js'
import { type DocumentField, isDocumentField, type ListRecord } from '../../store/disk/collections.js'
import { pos } from '../../store/state/pos.js'
import { unsentRecords } from './unsent.js'

export interface PendingSyncItem {
  category: string
  id: string
  cashierName: string
  cashierNik: string
  amount?: number
  time?: string
  detail?: string
}

/**
 * What a describer tells of one record. The person is kept apart from the rest because the NIK may
 * still have to be looked up by that name.
 */
interface Facts extends Pick<PendingSyncItem, 'amount' | 'time' | 'detail'> {
  by: string
  nik?: string | null | undefined
}

interface Kind<Item> {
  category: string
  describe(record: Item): Facts
}

/** How each kind is told of, in the order of the list. */
const KINDS: { readonly [Field in DocumentField]: Kind<ListRecord<Field>> } = {
  transactions: {
    category: 'Transaksi',
    // The creation time stands in when date and time are both empty.
    describe: (sale) => ({
      ...atTill(sale.cashier, sale.cashierNik),
      amount: sale.grandTotal,
      time: momentOf(sale) || sale.createdAt,
    }),
  },
  klerkHistory: {
    category: 'Tutup Shift',
    describe: (closing) => ({
      ...atTill(closing.cashierName, closing.cashierNik),
      amount: closing.totalSales ?? 0,
      time: momentOf(closing),
    }),
  },
  returns: {
    category: 'Retur',
    describe: (record) => ({
      ...atTill(record.cashier, record.cashierNik),
      amount: record.totalRefund,
      time: record.date,
    }),
  },
  mutations: {
    category: 'Mutasi Stok',
    // A mutation passes on no NIK, so it is looked up by the operator's name. The note is shown
    // only when no product is named.
    describe: (mutation) => ({
      by: toTrimmedText(mutation.operator) || 'Admin',
      detail: mutation.productName || mutation.note,
    }),
  },
  lpbRecords: {
    category: 'LPB Masuk',
    describe: (receipt) => ({ ...inStockroom(receipt), amount: receipt.totalValue }),
  },
  wasteRecords: {
    category: 'Waste',
    describe: (waste) => ({ ...inStockroom(waste), amount: waste.totalLoss, detail: waste.productName }),
  },
  expenses: {
    category: 'Pengeluaran',
    describe: (expense) => ({
      ...atTill(expense.cashier, expense.cashierNik),
      amount: expense.amount,
      detail: expense.category,
    }),
  },
  cashDrops: {
    category: 'Cash Drop',
    // The name of the cashier is preferred, and the other field is used when that name is empty.
    describe: (drop) => ({
      ...atTill(drop.cashierName || drop.cashier, drop.cashierNik),
      amount: drop.amount,
      time: momentOf(drop),
    }),
  },
  supplierReturns: {
    category: 'Retur Supplier',
    describe: (claim) => ({ ...inStockroom(claim), amount: claim.totalClaim }),
  },
  repackLogs: { category: 'Repack', describe: inStockroom },
  attendance: {
    category: 'Absensi',
    describe: (record) => ({ ...atTill(record.name, record.nik), time: momentOf(record) }),
  },
  kasbonRecords: {
    category: 'Kasbon',
    // No NIK is passed here, so it comes from the employee list by the cashier's name.
    describe: (debt) => ({
      ...atTill(debt.cashier),
      amount: debt.principalAmount,
      time: momentOf(debt),
      detail: debt.memberName,
    }),
  },
  kasbonPayments: {
    category: 'Pembayaran Kasbon',
    describe: (payment) => ({
      ...atTill(payment.cashier, payment.cashierNik),
      amount: payment.amount,
      time: momentOf(payment),
      detail: payment.memberName,
    }),
  },
}

/** One item for each unsent document, kind after kind. */
export function listPendingItems(): PendingSyncItem[] {
  // The keys come in the order in which the table is written, so moving an entry there moves it in
  // the list too. The filter narrows the plain strings back to document fields.
  return Object.keys(KINDS).filter(isDocumentField).flatMap(itemsOf)
}

function itemsOf<Field extends DocumentField>(field: Field): PendingSyncItem[] {
  // The annotation ties the describer to the records of this same field, so that it accepts what
  // the list returns.
  const { category, describe }: Kind<ListRecord<Field>> = KINDS[field]
  return unsentRecords(field).map((record) => {
    const { by, nik, ...facts } = describe(record)
    // An empty or null NIK is looked up as well, not just an absent one.
    return { category, id: record.id, cashierName: by, cashierNik: nik || findEmployeeNikByName(by), ...facts }
  })
}

/**
 * A name of blanks counts as none and becomes "Kasir". The trimmed name matters for the lookup
 * too, which trims the employee's side only.
 */
function atTill(name: string, nik?: Facts['nik']): Facts {
  return { by: toTrimmedText(name) || 'Kasir', nik }
}

function inStockroom({ operator }: { operator?: string }): Facts {
  return { by: toTrimmedText(operator) || 'Logistik' }
}

function momentOf({ date, time }: { date: string; time: string }): string {
  return `${date} ${time}`.trim()
}

/**
 * The text may be a name or a NIK, as both are compared, without regard to case. Of several
 * employees with one name the first wins, and no match gives a dash.
 */
function findEmployeeNikByName(name: string): string {
  const isWanted = (text: string) => text.trim().toLowerCase() === name.toLowerCase()
  return pos.employees.find((employee) => isWanted(employee.name) || isWanted(employee.nik))?.nik ?? '-'
}
