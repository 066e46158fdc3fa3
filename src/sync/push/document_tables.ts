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
}

/** Where each kind of document goes. */
export const documentTables: { readonly [Field in DocumentField]: DocumentTable<ListRecord<Field>> } = {
  transactions: { table: 'transactions', row: transactionRow, cap: 100, chunkSize: 50 },
  klerkHistory: {
    table: 'klerk_records',
    row: (closing, context) =>
      klerkRow(closing, context, { terminalSlot: resolveActiveTerminalSlot(pos), storeName: pos.settings.storeName }),
    cap: 50,
    warnsIfMissing: true,
  },
  mutations: {
    table: 'stock_mutations',
    row: (mutation, context) =>
      mutationRow(mutation, context, findProduct(pos.products, mutation.productId, mutation.barcode)),
    cap: 150,
    chunkSize: 50,
  },
  returns: { table: 'returns', row: returnRow, cap: 50 },
  lpbRecords: { table: 'lpb_records', row: lpbRow, cap: 50 },
  wasteRecords: { table: 'waste_records', row: wasteRow, cap: 50 },
  supplierReturns: { table: 'supplier_returns', row: supplierReturnRow, cap: 50 },
  repackLogs: { table: 'repack_logs', row: repackRow, cap: 50, warnsIfMissing: true },
  expenses: { table: 'expenses', row: expenseRow, cap: 50, asMutation: toExpenseMutationRow },
  cashDrops: {
    table: 'cash_drops',
    row: (drop, { storeId }) => toCashDropDatabaseRow(drop, storeId),
    cap: 50,
    asMutation: toCashDropMutationRow,
  },
  attendance: { table: 'attendance', row: (record, { storeId }) => toAttendanceDatabaseRow(record, storeId), cap: 50 },
  kasbonRecords: { table: 'kasbon_records', row: (debt, { storeId }) => toKasbonDatabaseRow(debt, storeId), cap: 50 },
  kasbonPayments: {
    table: 'kasbon_payments',
    row: (payment, { storeId }) => toKasbonPaymentDatabaseRow(payment, storeId),
    cap: 100,
  },
}
