import {
  firstPresent,
  type PlainRecord,
  type PriceTier,
  readSaleDetails,
  resolveCurrentStoreId,
  type SaleDetails,
  TERMINAL_SLOTS,
  toFiniteNumber,
  toPlainRecord,
  toTrimmedText,
} from '../../domain/index.js'
import type { ReceiptProfile } from '../../printing/receipt_profile.js'

export interface ReceiptLine {
  name: string
  qty: number
  price: number
  subtotal: number
  tier: string
}

/** A sale as its receipts see it. A text of the store that is empty is taken from the settings when it is shown. */
export interface ReceiptData extends SaleDetails, Omit<ReceiptProfile, 'storeId'> {
  invoiceNumber: string
  date: string
  time: string
  cashierName: string
  terminalSlot: string
  items: ReceiptLine[]
  subtotal: number
  discountAmount: number
  pointDiscount: number
  payableAmount: number
  grandTotal: number
  profit: number
  cashTendered: number
  changeAmount: number
  paymentMethod: string
  memberId: string | null
  memberName: string | null
  memberPhone: string | null
  pointsRedeemed: number
  /** Earned by this sale. */
  memberPoints: number
  /** The balance after this sale. */
  memberTotalPoints: number
}

/** Tells receipt data from a stored sale, which has `cashier` in place of `cashierName`. */
export function isReceiptData(value: unknown): value is ReceiptData {
  const { invoiceNumber, cashierName } = toPlainRecord(value)
  return typeof invoiceNumber === 'string' && typeof cashierName === 'string'
}

export function toTransactionReceiptData(sale: object): ReceiptData {
  return isReceiptData(sale) ? sale : readReceipt(sale)
}

/** A whole receipt from a stored sale, from receipt data, or from a sample that has only some of their fields. */
export function readReceipt(source: unknown): ReceiptData {
  const sale = toPlainRecord(source)
  const member = toPlainRecord(sale.member)
  const text = (...keys: string[]) => keys.map((key) => toTrimmedText(sale[key])).find(Boolean) ?? ''
  const amount = (...keys: string[]) => toFiniteNumber(firstPresent(sale, ...keys))
  const [grandTotal, pointDiscount] = [amount('grandTotal'), amount('pointDiscount')]
  return {
    invoiceNumber: text('invoiceNumber', 'id'),
    date: text('date'),
    time: text('time'),
    cashierName: text('cashier', 'cashierName'),
    terminalSlot: text('terminalSlot', 'terminalId') || 'K1',
    items: Array.isArray(sale.items) ? sale.items.map(toPlainRecord).map(readLine) : [],
    subtotal: amount('subtotal'),
    discountAmount: amount('discountAmount'),
    pointDiscount,
    payableAmount: Math.max(0, toFiniteNumber(sale.payableAmount ?? grandTotal - pointDiscount)),
    grandTotal,
    profit: amount('profit'),
    cashTendered: amount('cashTendered', 'tender'),
    changeAmount: amount('changeAmount', 'change'),
    paymentMethod: text('paymentMethod') || 'CASH',
    ...readSaleDetails(sale),
    storeName: text('storeName'),
    storeTagline: text('storeTagline'),
    storeAddress: text('storeAddress'),
    storePhone: text('storePhone'),
    receiptFooter: text('receiptFooter'),
    memberId: text('memberId') || null,
    memberName: text('memberName') || toTrimmedText(member.name) || null,
    memberPhone: text('memberPhone') || toTrimmedText(member.phone) || null,
    pointsRedeemed: toFiniteNumber(sale.pointsRedeemed ?? member.pointsRedeemed),
    memberPoints: toFiniteNumber(sale.memberPoints ?? member.pointsEarned),
    memberTotalPoints: toFiniteNumber(sale.memberTotalPoints ?? member.totalPoints),
  }
}

/** The receipt in the shape of a stored sale, for whoever takes it for one. It stays receipt data too. */
export function receiptDataToTransaction(receipt: ReceiptData) {
  return {
    ...receipt,
    id: receipt.invoiceNumber,
    storeId: resolveCurrentStoreId(),
    cashier: receipt.cashierName,
    shift: 'Shift 1',
    items: receipt.items.map((line) => ({ productId: '', ...line, appliedTier: toPriceTier(line.tier) })),
    terminalId: knownSlot(receipt.terminalSlot),
  }
}

export function knownSlot(slot: string): string {
  return Object.values(TERMINAL_SLOTS).find((each) => each === slot) ?? 'K1'
}

function readLine(line: PlainRecord): ReceiptLine {
  const [qty, price] = [toFiniteNumber(line.qty ?? 1), toFiniteNumber(line.price)]
  return {
    name: toTrimmedText(line.name) || 'Produk',
    qty,
    price,
    subtotal: toFiniteNumber(line.subtotal ?? qty * price),
    tier: toTrimmedText(line.tier ?? line.appliedTier) || 'A',
  }
}

function toPriceTier(tier: string): PriceTier {
  return tier === 'B' || tier === 'C' ? tier : 'A'
}
