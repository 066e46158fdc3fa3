import {
  findProduct,
  type PlainRecord,
  resolveActiveTerminalSlot,
  toAttendanceDatabaseRow,
  toCashDropDatabaseRow,
  toCashDropMutationRow,
  toExpenseMutationRow,
  toKasbonDatabaseRow,
  toKasbonPaymentDatabaseRow,
} from '../../domain/index.js'
import type { DocumentField, ListRecord } from '../../store/disk/collections.js'
import { pos } from '../../store/state/pos.js'
import { lpbRow, mutationRow, repackRow, supplierReturnRow, wasteRow } from '../rows/goods_rows.js'
import type { RowContext } from '../rows/row_context.js'
import { expenseRow, klerkRow, returnRow, transactionRow } from '../rows/sale_rows.js'
import { knownRowId } from '../stock/agreement.js'
import {
  cashDropSteps,
  claimSteps,
  debtSteps,
  expenseSteps,
  type LaterSteps,
  paymentSteps,
  receiptSteps,
  saleSteps,
} from './later_steps.js'

export interface DocumentTable<Item> {
  table: string
  row(record: Item, context: RowContext): PlainRecord
  /** How many records a silent cycle sends. */
  cap: number
  /** How many go in one request; all of them when it is missing. */
  chunkSize?: number
  /** Where the table is missing, the records travel as rows of `stock_mutations`. */
  asMutation?(record: Item, storeId: string, isMirror: boolean): PlainRecord
  warnsIfMissing?: true
  /**
   * What a till without them asks for: its own of the last month, or all of its own. Or nothing, where a pull brings
   * those of the whole store.
   */
  comesBack: 'lately' | 'always' | 'by a pull'
  /** What may become of one after it was sent. */
  later: LaterSteps<Item> | 'nothing'
}

/** Where each kind of document goes, and how it comes back: first what a drawer is counted by. */
export const documentTables: { readonly [Field in DocumentField]: DocumentTable<ListRecord<Field>> } = {
  klerkHistory: {
    table: 'klerk_records',
    row: (closing, context) =>
      klerkRow(closing, context, { terminalSlot: resolveActiveTerminalSlot(pos), storeName: pos.settings.storeName }),
    cap: 50,
    warnsIfMissing: true,
    comesBack: 'lately',
    later: 'nothing',
  },
  transactions: {
    table: 'transactions',
    row: transactionRow,
    cap: 100,
    chunkSize: 50,
    comesBack: 'lately',
    later: saleSteps,
  },
  returns: { table: 'returns', row: returnRow, cap: 50, comesBack: 'lately', later: 'nothing' },
  cashDrops: {
    table: 'cash_drops',
    row: (drop, { storeId }) => toCashDropDatabaseRow(drop, storeId),
    cap: 50,
    asMutation: toCashDropMutationRow,
    comesBack: 'lately',
    later: cashDropSteps,
  },
  expenses: {
    table: 'expenses',
    row: expenseRow,
    cap: 50,
    asMutation: toExpenseMutationRow,
    comesBack: 'lately',
    later: expenseSteps,
  },
  // A supplier may take months.
  supplierReturns: {
    table: 'supplier_returns',
    row: supplierReturnRow,
    cap: 50,
    comesBack: 'always',
    later: claimSteps,
  },
  wasteRecords: { table: 'waste_records', row: wasteRow, cap: 50, comesBack: 'lately', later: 'nothing' },
  lpbRecords: { table: 'lpb_records', row: lpbRow, cap: 50, comesBack: 'lately', later: receiptSteps },
  repackLogs: {
    table: 'repack_logs',
    row: repackRow,
    cap: 50,
    warnsIfMissing: true,
    comesBack: 'lately',
    later: 'nothing',
  },
  mutations: {
    table: 'stock_mutations',
    row(mutation, context) {
      const product = findProduct(pos.products, mutation.productId, mutation.barcode)
      const productId = knownRowId(context.storeId, mutation.productId)
      return mutationRow({ ...mutation, productId }, context, product)
    },
    cap: 150,
    chunkSize: 50,
    comesBack: 'lately',
    later: 'nothing',
  },
  attendance: {
    table: 'attendance',
    row: (record, { storeId }) => toAttendanceDatabaseRow(record, storeId),
    cap: 50,
    comesBack: 'by a pull',
    later: 'nothing',
  },
  kasbonRecords: {
    table: 'kasbon_records',
    row: (debt, { storeId }) => toKasbonDatabaseRow(debt, storeId),
    cap: 50,
    comesBack: 'by a pull',
    later: debtSteps,
  },
  kasbonPayments: {
    table: 'kasbon_payments',
    row: (payment, { storeId }) => toKasbonPaymentDatabaseRow(payment, storeId),
    cap: 100,
    comesBack: 'by a pull',
    later: paymentSteps,
  },
}
