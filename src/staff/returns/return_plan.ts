/*
 * Works out what a return writes and gives it back as one plan, or as a refusal with the first
 * fault found; the shop's lists aren't changed here. The path goes from the sale and its earlier
 * returns through the checks to the lines, the refund and a record paid wholly in cash. An open
 * debt of the same sale then turns part of that cash into credit. Stock requests and lost points
 * come last, as they need the finished record. The caller must plan before it adds the return to
 * the shop, or the goods would count as already back.
 */
import {
  calculateKasbonBalance,
  creditNote,
  formatDottedTime,
  formatLocalIsoDate,
  generateNumericCode,
  generateScopedDocumentId,
  type MemberRecord,
  normalizeKasbonPaymentRecord,
  normalizeReturnRecord,
  type ProductRecord,
  type ReturnLine,
  type ReturnRecord,
  resolveCurrentStoreId,
  successorOf,
  type TransactionRecord,
} from '../../domain/index.js'
import type { PosLists } from '../../store/disk/collections.js'
import { shiftMark } from '../../store/disk/session_records.js'
import type { Records, Refusal } from '../../store/disk/writing/write_records.js'
import type { POSStore } from '../../store/state/pos_state.js'
import type { StockMutationRequest } from '../../store/stock/move_stock.js'
import {
  faultAgainstSale,
  faultOfItems,
  findTransactionForRetur,
  productOf,
  type ReturnRequest,
  refundOf,
  returnsOfSale,
  toReturnLine,
} from './return_rules.js'

/**
 * Serves both ways: as the lists to read, and as the result of offsetAgainstDebt, which holds just
 * the changed debt and the new payment.
 */
type Debts = Pick<PosLists, 'kasbonRecords' | 'kasbonPayments'>

/** What a return reads of the shop. */
export type ReturnShop = Debts &
  Pick<POSStore, 'transactions' | 'returns' | 'products' | 'members' | 'settings' | 'currentUser' | 'activeShift'>

/** All that one return writes. */
export interface ReturnPlan {
  record: ReturnRecord
  requests: StockMutationRequest[]
  /** The debt that the refund pays off, that payment, and the member who loses points. */
  records: Records
}

export function planReturn(request: ReturnRequest, shop: ReturnShop, slot: string, now: Date): ReturnPlan | Refusal {
  const { items = [] } = request
  // A number that finds no sale isn't a fault: the quantities are still checked, the refund is the
  // sum of the lines, and no points are taken.
  const sale = findTransactionForRetur(request.invoiceNumber, shop.transactions)
  const earlier = sale ? returnsOfSale(sale, shop.returns) : []
  // Quantities are checked first, because NaN is never greater than what remains and would pass
  // faultAgainstSale.
  const error = faultOfItems(items) ?? (sale && faultAgainstSale(items, sale, earlier))
  if (error) return { error }

  const lines = items.map((item) => toReturnLine(item, sale, shop.products))
  const { totalRefund, pointsToReverse } = refundOf(lines, sale, earlier)
  const inCash = normalizeReturnRecord({
    ...originOf(request, sale, shop, slot),
    date: formatLocalIsoDate(now),
    time: formatDottedTime(now),
    createdAt: now.toISOString(),
    timestamp: now.getTime(),
    items: lines,
    totalRefund,
    refundMethod: 'TUNAI',
    reason: request.reason || 'Retur Konsumen',
    restocked: true,
    synced: false,
  })
  // Without a debt to pay, the cash record stands and debt is empty, so records gets no kasbon
  // lists.
  const { record = inCash, ...debt } = (sale && offsetAgainstDebt(inCash, sale, shop)) ?? {}
  // Stays empty when no points are to be taken, so no member is written without a change.
  const members = shop.members.filter(({ id }) => pointsToReverse > 0 && id === sale?.memberId)
  return {
    record,
    requests: record.items.map((line, index) => restockRequest(record, line, index, shop.products)),
    records: { ...debt, members: members.map((member) => withoutPoints(member, pointsToReverse, record.createdAt)) },
  }
}

/** Which sale the goods come from, and who takes them back where. */
function originOf(request: ReturnRequest, sale: TransactionRecord | undefined, shop: ReturnShop, slot: string) {
  const { currentUser, activeShift, settings } = shop
  const storeId = resolveCurrentStoreId(settings.storeId)
  const id = generateScopedDocumentId('RET', storeId, slot)
  // The number of the sale found wins over the typed text, which may be just a part of it. With
  // neither, the return refers to itself.
  const invoiceNumber = sale?.invoiceNumber || request.invoiceNumber || id
  return {
    id,
    storeId,
    invoiceNumber,
    originalInvoiceId: invoiceNumber,
    originalTrxId: sale?.id || request.invoiceNumber || id,
    originalPaymentMethod: request.originalPaymentMethod || sale?.paymentMethod || 'CASH',
    shift: activeShift?.shift || settings.shiftName || '1',
    shiftOpenedAt: shiftMark(activeShift),
    cashier: currentUser?.name || 'Kasir Toko',
    cashierNik: currentUser?.nik || settings.cashierNik || '1001',
    authorizedBy: request.authorizedBy || currentUser?.name,
    terminal: slot,
  }
}

/** A refund first pays off what the customer still owes for that sale; only the rest leaves the drawer. */
function offsetAgainstDebt(
  record: ReturnRecord,
  sale: TransactionRecord,
  { kasbonRecords, kasbonPayments }: Debts,
): (Debts & { record: ReturnRecord }) | undefined {
  // The debt is tied to the id of the sale, not to its invoice number. The first one still open is
  // taken.
  const debt = kasbonRecords.find(({ trxId, status }) => trxId === sale.id && status !== 'PAID' && status !== 'VOID')
  if (!debt) return undefined
  // The smaller of debt and refund: of 30.000 with 10.000 owed, 10.000 is credited and 20.000
  // stays cash.
  const credited = Math.min(calculateKasbonBalance(debt, kasbonPayments).remaining, Math.round(record.totalRefund))
  if (credited <= 0) return undefined

  // The payment takes over store, cashier, shift and time of the return, so both tell of the same
  // moment.
  const { storeId, cashier, cashierNik, shift, date, time, createdAt } = record
  const { memberId, memberName, memberPhone } = debt
  const payment = normalizeKasbonPaymentRecord({
    ...{ storeId, cashier, cashierNik, shift, date, time, createdAt, memberId, memberName, memberPhone },
    kasbonId: debt.id,
    trxId: sale.id,
    amount: credited,
    paymentMethod: 'retur_credit',
    terminalId: record.terminal,
    note: creditNote(record.id),
  })
  // Computed again with the new payment included; the stored payments alone would give the status
  // from before the return.
  const { status } = calculateKasbonBalance(debt, [payment, ...kasbonPayments])
  const cashRefundAmount = Math.max(0, record.totalRefund - credited)
  // One Rupiah in cash is enough to keep the cash method, and refundRoad relies on that to tell a
  // mixed refund from a pure credit.
  const refundMethod = cashRefundAmount === 0 ? 'KASBON_CREDIT' : record.refundMethod
  // Spreads into new objects, so the cash record and the shop's debt stay as they were.
  return {
    record: { ...record, cashRefundAmount, kasbonCreditAmount: credited, refundMethod },
    kasbonRecords: [{ ...debt, status, updatedAt: createdAt, synced: false, cloudSynced: false }],
    kasbonPayments: [payment],
  }
}

/** Points that paid for the sale aren't given back, and what the member has spent stays. */
function withoutPoints(member: MemberRecord, points: number, updatedAt: string): MemberRecord {
  // A member who holds 3 points and should lose 4 ends at zero.
  return { ...member, points: Math.max(0, member.points - points), updatedAt }
}

function restockRequest(
  record: ReturnRecord,
  line: ReturnLine,
  index: number,
  products: readonly ProductRecord[],
): StockMutationRequest {
  // In two steps: the product that was sold, then the one that replaced it. If the product isn't
  // found, the request keeps the product id of the line.
  const sold = productOf(line, products)
  const product = sold && successorOf(sold, products)
  // The lines of one return share the timestamp, so the index tells them apart. The tail has three
  // digits from 100 to 999: 12345 % 900 is 645, which gives 745.
  return {
    id: `MUT-RET-${record.timestamp}-${index}-${100 + (Number(generateNumericCode()) % 900)}`,
    type: 'RETURN_SALE',
    productId: product?.id ?? line.productId,
    productName: line.name,
    barcode: line.barcode,
    qty: line.qty,
    costPrice: line.costPrice ?? 0,
    sellPrice: line.price || product?.price || 0,
    invoiceNo: record.invoiceNumber ?? '',
    note: `Retur Konsumen #${record.invoiceNumber} (${record.originalPaymentMethod} -> TUNAI)`,
    reason: record.reason,
    operator: record.cashier,
    // A stock below zero rises by what came back, and doesn't jump to zero.
    allowNegative: true,
  }
}
