import { DOCUMENT_PREFIXES } from '../base/constants.js'
import { resolveRecordTimestamps } from '../base/dates.js'
import {
  amountOf,
  buildRecord,
  filledText,
  firstPresent,
  nonBlankText,
  optionalAmount,
  optionalPositiveAmount,
  optionalText,
  parseJsonText,
  presentText,
  readCloudSynced,
  readSyncedFlag,
  storeIdOf,
  toTrimmedText,
} from '../base/fields.js'
import { generateScopedDocumentId } from '../base/ids.js'
import { isPlainObject, type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import { resolveRecordTerminalSlot } from '../base/terminal.js'
import { calculateExpectedCash, determineCashStatus } from './shift_cash.js'

export interface KlerkRecord {
  id: string
  storeId: string
  storeName?: string
  date: string
  time: string
  cashierNik: string
  cashierName: string
  cashierRole?: string
  shift: string
  terminal: string
  terminalSlot: string
  posNumber: string
  initialCash: number
  /** What the opening cash should have been, where somebody has typed another one. */
  recordedCash?: number
  cashSales: number
  cashRefunds: number
  /** How far more left the drawer than came in: so much is missing from the opening cash. */
  cashRefundShortfall?: number
  /** What the sums below hold of cash that lay in the drawer before the shift, and so is a part of its opening cash. */
  cashInFloat?: number
  /** Counts the closings of a terminal, since their times may come from a clock that was wrong. */
  closingNumber?: number
  cashDropAmount: number
  /** Debts paid off during the shift, in cash and by QRIS, card or transfer. */
  kasbonCashIn?: number
  kasbonBankIn?: number
  /** Paid by suppliers into the drawer. */
  supplierReturnCashIn?: number
  drawerExpenseAmount?: number
  qrisSales: number
  edcSales: number
  transferSales?: number
  kasbonSales?: number
  totalSales?: number
  totalTrxCount?: number
  expectedCash: number
  /** The cash counted in the drawer. */
  physicalCash: number
  variance: number
  /** A `ShiftCashStatus`, or what an older version wrote. */
  status: string
  notes: string
  authorizedBy?: string
  supervisor: string
  /** The counted notes and coins. */
  denominations?: PlainRecord
  /** Counted without seeing the expected cash. */
  isBlindClose?: boolean
  transactionIds?: string[]
  returnIds?: string[]
  createdAt: string
  /** When it was closed by the server's clock, where the till's was wrong. */
  serverTime?: string
  synced: boolean
  cloudSynced?: boolean
}

export function normalizeKlerkRecord(row: unknown, storeId?: unknown): KlerkRecord {
  const record = toPlainRecord(row)
  const { date, time, createdAt } = resolveRecordTimestamps(record)
  const ownStoreId = storeIdOf(record, storeId)
  const terminalSlot = resolveRecordTerminalSlot(record)
  const terminal = filledText(record, ['terminal', 'posNumber', 'pos_number', 'terminalSlot'], terminalSlot)

  const cashSales = amountOf(record, ['cashSales', 'cash_sales'])
  const cashRefunds = amountOf(record, ['cashRefunds', 'cash_refunds'])
  const cashDropAmount = amountOf(record, ['cashDropAmount', 'cash_drop_amount', 'cashDrop'])
  const drawerExpenseAmount = optionalAmount(record, 'drawerExpenseAmount', 'drawer_expense_amount')
  const expectedCash =
    optionalAmount(record, 'expectedCash', 'expected_cash') ??
    calculateExpectedCash(cashSales, cashRefunds, cashDropAmount, drawerExpenseAmount)
  const physicalCash = amountOf(record, ['physicalCash', 'physical_cash', 'physicalTotal', 'actualCash', 'actual_cash'])
  const variance =
    optionalAmount(record, 'variance', 'cashDifference', 'cash_difference', 'diff', 'discrepancy') ??
    physicalCash - expectedCash

  const trxCount = optionalPositiveAmount(record, 'totalTrxCount', 'total_trx_count', 'trxCount')
  const authorizedBy = optionalText(record, 'authorizedBy', 'authorized_by', 'supervisor', 'authorizer')
  const denominations = parseJsonText(record.denominations)
  // The backend's row has no columns for these, which travel beside the notes and coins.
  const besideCoins = { ...toPlainRecord(denominations), ...record }
  const isBlindClose = firstPresent(record, 'isBlindClose', 'is_blind_close')

  return buildRecord<KlerkRecord>({
    id:
      presentText(record, ['id']) || generateScopedDocumentId(DOCUMENT_PREFIXES.KLERK_SHIFT, ownStoreId, terminalSlot),
    storeId: ownStoreId,
    storeName: optionalText(record, 'storeName', 'store_name'),
    date,
    time,
    cashierNik: filledText(record, ['cashierNik', 'cashier_nik'], '1001'),
    cashierName: filledText(record, ['cashierName', 'cashier_name', 'cashier'], 'Kasir'),
    cashierRole: optionalText(record, 'cashierRole', 'cashier_role'),
    shift: filledText(record, ['shift'], 'Shift 1'),
    terminal,
    terminalSlot,
    posNumber: filledText(record, ['posNumber', 'pos_number'], terminal),
    initialCash: amountOf(record, ['initialCash', 'initial_cash', 'openingCash', 'opening_cash']),
    recordedCash: optionalAmount(besideCoins, 'recordedCash'),
    cashSales,
    cashRefunds,
    cashRefundShortfall: optionalPositiveAmount(besideCoins, 'cashRefundShortfall') || undefined,
    cashInFloat: optionalAmount(besideCoins, 'cashInFloat') || undefined,
    closingNumber: optionalPositiveAmount(record, 'closingNumber'),
    cashDropAmount,
    kasbonCashIn: optionalAmount(record, 'kasbonCashIn', 'kasbon_cash_in'),
    kasbonBankIn: optionalAmount(record, 'kasbonBankIn', 'kasbon_bank_in'),
    supplierReturnCashIn: optionalAmount(record, 'supplierReturnCashIn', 'supplier_return_cash_in'),
    drawerExpenseAmount,
    qrisSales: amountOf(record, ['qrisSales', 'qris_sales']),
    edcSales: amountOf(record, ['edcSales', 'edc_sales']),
    transferSales: optionalAmount(record, 'transferSales', 'transfer_sales'),
    kasbonSales: optionalAmount(record, 'kasbonSales', 'kasbon_sales'),
    totalSales: optionalAmount(record, 'totalSales', 'total_sales'),
    totalTrxCount: trxCount === undefined ? undefined : Math.trunc(trxCount),
    expectedCash,
    physicalCash,
    variance,
    status: filledText(record, ['status'], determineCashStatus(variance)).toUpperCase(),
    notes: presentText(record, ['notes', 'note']),
    authorizedBy,
    supervisor: nonBlankText(record.supervisor) ?? authorizedBy ?? 'Setoran Mandiri',
    denominations: isPlainObject(denominations) ? denominations : undefined,
    isBlindClose: isBlindClose === undefined ? undefined : Boolean(isBlindClose),
    transactionIds: readIds(record, 'transactionIds', 'transaction_ids'),
    returnIds: readIds(record, 'returnIds', 'return_ids'),
    createdAt,
    serverTime: nonBlankText(record.serverTime),
    synced: readSyncedFlag(record),
    cloudSynced: readCloudSynced(record),
  })
}

function readIds(record: PlainRecord, ...keys: string[]): string[] | undefined {
  const ids = parseJsonText(firstPresent(record, ...keys))
  return Array.isArray(ids) ? ids.map(toTrimmedText).filter(Boolean) : undefined
}
