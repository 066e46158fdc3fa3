/*
 * Builds the rows for sales, returns, closings and expenses. Each takes its store from the batch's
 * context, not from the record. Sales and returns differ between primary and mirror, while
 * closings and expenses have one shape for both. Optional values mostly become null or a fixed
 * default, so that rows sent together have the same columns.
 */
import {
  CLOSING_STAMPS,
  type ExpenseRecord,
  formatDateIsoLocal,
  formatDottedTime,
  type KlerkRecord,
  type PlainRecord,
  type ReturnRecord,
  type TransactionRecord,
} from '../../domain/index.js'
import type { RowContext } from './row_context.js'

export function transactionRow(sale: TransactionRecord, { storeId, isMirror, now }: RowContext): PlainRecord {
  // What both dialects name alike. A klerk_id that is empty or only marks another terminal's
  // closing goes as null, so the column holds nothing but real ids.
  const common = {
    id: sale.id,
    store_id: storeId,
    date: sale.date,
    time: sale.time,
    cashier: sale.cashier || 'Kasir',
    cashier_nik: sale.cashierNik || null,
    shift: sale.shift || 'Shift 1',
    terminal_id: sale.terminalId,
    klerk_id: (sale.klerkId !== CLOSING_STAMPS.OTHER_TERMINAL && sale.klerkId) || null,
    items: sale.items,
    subtotal: sale.subtotal,
    profit: sale.profit,
    payment_method: sale.paymentMethod,
    member_id: sale.memberId,
    member_name: sale.memberName,
    points_redeemed: sale.pointsRedeemed,
    point_discount: sale.pointDiscount,
    payable_amount: sale.payableAmount,
    created_at: sale.createdAt || now,
  }
  // The same amounts under the mirror's names: a grand total of 21,090 is `total` here and
  // `grand_total` on the primary. A new amount needs a name in both branches.
  if (isMirror) {
    return {
      ...common,
      discount: sale.discountAmount,
      total: sale.grandTotal,
      cash_amount: sale.cashTendered,
      change: sale.changeAmount,
      tax: 0,
      customer: sale.memberName,
      member_points_earned: sale.memberPoints,
    }
  }
  return {
    ...common,
    discount_amount: sale.discountAmount,
    grand_total: sale.grandTotal,
    cash_tendered: sale.cashTendered,
    change_amount: sale.changeAmount,
    member_phone: sale.memberPhone,
    member_points: sale.memberPoints,
  }
}

export function returnRow(record: ReturnRecord, { storeId, isMirror, now, today }: RowContext): PlainRecord {
  // The original sale is looked for under three fields, and a return with none of them refers to
  // its own id, so the column is filled. A missing date becomes the local day of the batch.
  return {
    id: record.id,
    store_id: storeId,
    original_trx_id: record.originalTrxId || record.originalInvoiceId || record.invoiceNumber || record.id,
    date: record.date || today,
    time: record.time || '00:00:00',
    cashier: record.cashier || 'Kasir',
    reason: record.reason,
    items: record.items,
    total_refund: record.totalRefund,
    created_at: record.createdAt || now,
    ...(isMirror
      ? { supervisor: record.authorizedBy || null }
      : { shift: record.shift || 'Shift 1', restocked: record.restocked }),
  }
}

export function klerkRow(
  closing: KlerkRecord,
  { storeId, now }: RowContext,
  device: { terminalSlot: string; storeName: string | undefined },
): PlainRecord {
  // These three have no column in the row and travel inside `denominations`. The first two are
  // left out when they are 0, but `recordedCash` is tested against undefined, so a recorded 0 is
  // still sent.
  const { cashRefundShortfall, cashInFloat, recordedCash, serverTime } = closing
  // A server time, when there is one, replaces the date, the time and `created_at` together, so
  // the three can't tell of different moments. Terminal and store name come from the closing
  // first, and from the sending device only when it has none.
  return {
    id: closing.id,
    store_id: storeId,
    date: serverTime ? formatDateIsoLocal(serverTime) : closing.date,
    time: serverTime ? formatDottedTime(serverTime) : closing.time || null,
    cashier_nik: closing.cashierNik || null,
    cashier_name: closing.cashierName || null,
    cashier_role: closing.cashierRole || 'KASIR',
    shift: closing.shift || 'Shift 1',
    terminal_id: closing.terminalSlot || device.terminalSlot,
    pos_number: closing.posNumber || 'POS 01',
    store_name: closing.storeName || device.storeName || 'TOKO MINIMARKET',
    initial_cash: closing.initialCash,
    cash_sales: closing.cashSales,
    cash_refunds: closing.cashRefunds,
    cash_drop_amount: closing.cashDropAmount,
    expected_cash: closing.expectedCash,
    qris_sales: closing.qrisSales,
    edc_sales: closing.edcSales,
    transfer_sales: closing.transferSales ?? 0,
    total_trx_count: closing.totalTrxCount ?? 0,
    denominations: {
      ...closing.denominations,
      ...(cashRefundShortfall && { cashRefundShortfall }),
      ...(cashInFloat && { cashInFloat }),
      ...(recordedCash !== undefined && { recordedCash }),
    },
    physical_cash: closing.physicalCash,
    variance: closing.variance,
    status: closing.status || 'KLOP',
    note: closing.notes || null,
    supervisor: closing.supervisor || null,
    is_blind_close: Boolean(closing.isBlindClose),
    transaction_ids: closing.transactionIds ?? [],
    return_ids: closing.returnIds ?? [],
    created_at: serverTime || closing.createdAt || now,
    updated_at: now,
    is_active: true,
  }
}

export function expenseRow(expense: ExpenseRecord, { storeId }: RowContext): PlainRecord {
  const { id, date, time, category, amount, source, note, cashier, approver, status } = expense
  // These ten fields have the same name in the record and in the table; the columns below are
  // renamed, or need null in place of an empty value.
  return {
    ...{ id, date, time, category, amount, source, note, cashier, approver, status },
    store_id: storeId,
    shift: expense.shift || null,
    klerk_id: expense.klerkId || null,
    created_at: expense.createdAt,
  }
}
