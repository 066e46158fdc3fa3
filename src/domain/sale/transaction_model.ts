/*
 * Builds a complete sale from whatever input it gets, checks it, and turns it into its stored form
 * or a backend row. The constructor does nearly all the work: it accepts several spellings of a
 * key and derives missing amounts from those set before them, so the order of its assignments
 * matters. Fields are plain and writable, and nothing is derived again after construction.
 * validate only reports problems; neither toJSON nor toDatabaseRow calls it.
 */
import { DOCUMENT_PREFIXES, PAYMENT_METHODS } from '../base/constants.js'
import { formatDateIso, formatTimeIso } from '../base/dates.js'
import {
  amountOf,
  buildRecord,
  filledText,
  firstPresent,
  positiveAmountOf,
  presentText,
  textAsGiven,
  toFiniteNumber,
  toTrimmedText,
} from '../base/fields.js'
import { generateDocumentId } from '../base/ids.js'
import type { ModelValidationResult } from '../base/model_validation.js'
import { toPlainRecord } from '../base/plain_record.js'
import { resolveCurrentStoreId } from '../base/store_identity.js'
import { sumBy } from '../base/sum_by.js'
import type { TransactionLine } from './transaction_record.js'

export interface TransactionModelLine extends Omit<TransactionLine, 'id' | 'unit' | 'appliedTier'> {
  /**
   * Kept as it arrived, whatever its type; the key is left out when the item has none.
   */
  id?: unknown
  barcode: string
  appliedTier: string
}

/** The stored form of a sale; the record keeps more, such as who sold. */
export type TransactionData = Omit<
  TransactionModel,
  'timestamp' | 'total' | 'discount' | 'tenderAmount' | 'cashierName' | 'validate' | 'toJSON' | 'toDatabaseRow'
>

/** A sale as the till creates, checks and stores it. */
export class TransactionModel {
  id: string
  invoiceNumber: string
  storeId: string
  storeName: string | undefined
  storeTagline: string | undefined
  storeAddress: string | undefined
  storePhone: string | undefined
  receiptFooter: string | undefined
  date: string
  time: string
  cashier: string
  shift: string
  items: TransactionModelLine[]
  subtotal: number
  discountAmount: number
  grandTotal: number
  pointDiscount: number
  payableAmount: number
  profit: number
  paymentMethod: string
  cashTendered: number
  changeAmount: number
  /**
   * Not turned into text here, unlike in the transaction record.
   */
  memberId: unknown
  memberName: string | null
  memberPhone: string | null
  pointsRedeemed: number
  memberPoints: number
  memberTotalPoints: number
  terminalId: string
  createdAt: string
  klerked: boolean
  klerkId: unknown
  synced: boolean

  constructor(input: unknown = {}) {
    const record = toPlainRecord(input)
    // One moment serves the id, date, time and time stamp, so they cannot fall on two sides of
    // midnight.
    const now = new Date()
    // Has to come before the id, which carries the terminal when it is generated, as in
    // TRX-K1-20260705-1234.
    this.terminalId = filledText(record, ['terminalId', 'terminal_id'], 'K1')
    this.id = presentText(record, ['id']) || generateDocumentId('TRANSACTION', this.terminalId, now)
    this.invoiceNumber = presentText(record, ['invoiceNumber', 'invoice_no'], this.id)
    this.storeId = String(firstPresent(record, 'storeId', 'store_id') ?? resolveCurrentStoreId())
    // An empty text becomes undefined, and toJSON then leaves the key out. The shop's texts are
    // taken untrimmed, so a line break at the end of the receipt footer survives.
    this.storeName = textAsGiven(record.storeName) || textAsGiven(record.store_name) || undefined
    this.storeTagline = textAsGiven(record.storeTagline) || undefined
    this.storeAddress = textAsGiven(record.storeAddress) || undefined
    this.storePhone = textAsGiven(record.storePhone) || undefined
    this.receiptFooter = textAsGiven(record.receiptFooter) || undefined
    this.date = presentText(record, ['date'], formatDateIso(now))
    this.time = presentText(record, ['time'], formatTimeIso(now))
    this.createdAt = presentText(record, ['createdAt', 'created_at'], now.toISOString())
    this.cashier = presentText(record, ['cashier', 'cashier_name'], 'Kasir Utama')
    this.shift = presentText(record, ['shift'], 'Shift 1')
    // Anything but an array, such as a list still in JSON text, gives a sale without lines, which
    // validate reports. The subtotal and profit below are summed from these lines.
    this.items = Array.isArray(record.items) ? record.items.map(readLine) : []

    this.subtotal = amountOf(record, ['subtotal'], this._calculateSubtotal())
    this.discountAmount = positiveAmountOf(record, ['discountAmount', 'discount_amount', 'discount'])
    this.grandTotal = positiveAmountOf(
      record,
      ['grandTotal', 'grand_total', 'total'],
      this.subtotal - this.discountAmount,
    )
    this.pointDiscount = positiveAmountOf(record, ['pointDiscount', 'point_discount'])
    // Only a missing payableAmount is derived, and then never below 0: a grand total of 10,000
    // with 12,000 in points gives 0. A given one does not pass through that floor.
    this.payableAmount =
      record.payableAmount === undefined
        ? Math.max(0, this.grandTotal - this.pointDiscount)
        : toFiniteNumber(record.payableAmount)
    // Without a tender, the customer is taken to have paid the exact amount, which makes the
    // derived change 0.
    this.cashTendered = positiveAmountOf(
      record,
      ['cashTendered', 'cash_tendered', 'cash_amount', 'tender'],
      this.payableAmount,
    )
    this.changeAmount = positiveAmountOf(
      record,
      ['changeAmount', 'change_amount', 'change'],
      this.cashTendered - this.payableAmount,
    )
    // A given profit is kept even when negative; only the derived one stops at 0.
    this.profit = amountOf(record, ['profit'], this._calculateProfit())
    // Upper case, because validate compares it exactly with the constant for cash.
    this.paymentMethod = presentText(record, ['paymentMethod', 'payment_method'], 'CASH').toUpperCase()

    this.memberId = firstPresent(record, 'memberId', 'member_id') ?? null
    this.memberName = toTrimmedText(record.memberName || record.member_name) || null
    this.memberPhone = toTrimmedText(record.memberPhone || record.member_phone) || null
    this.pointsRedeemed = positiveAmountOf(record, ['pointsRedeemed', 'points_redeemed'])
    this.memberPoints = positiveAmountOf(record, ['memberPoints', 'member_points', 'member_points_earned'])
    this.memberTotalPoints = amountOf(record, ['memberTotalPoints', 'member_total_points'])
    this.klerked = Boolean(record.klerked)
    this.klerkId = firstPresent(record, 'klerkId', 'klerk_id') ?? null
    this.synced = Boolean(firstPresent(record, 'synced', 'isSynced'))
  }

  /**
   * Needs no mapping of its own, since the constructor reads the column names as well. What the
   * row lacks gets the usual fallbacks: without an invoice number, the sale's id takes its place.
   */
  static fromDatabaseRow(row: unknown): TransactionModel {
    return new TransactionModel(row)
  }

  get timestamp(): string {
    return this.createdAt || `${this.date}T${this.time}`
  }

  /**
   * This and the other getters give a field a second name. They have no setter, so assigning to
   * one throws; write to the field itself.
   */
  get total(): number {
    return this.grandTotal
  }

  get discount(): number {
    return this.discountAmount
  }

  get tenderAmount(): number {
    return this.cashTendered
  }

  get cashierName(): string {
    return this.cashier
  }

  /**
   * Collects all problems instead of stopping at the first, with texts meant for the till's user.
   * It looks at the current fields, so it can be called again after a change.
   */
  validate(): ModelValidationResult {
    const errors: string[] = []
    if (!this.id.startsWith(DOCUMENT_PREFIXES.TRANSACTION)) {
      errors.push('Format ID transaksi tidak valid (wajib diawali TRX)')
    }
    if (this.items.length === 0) errors.push('Daftar item belanja tidak boleh kosong')
    // Only cash can fall short; other methods may carry a tender of 0.
    if (this.paymentMethod === PAYMENT_METHODS.CASH && this.cashTendered < this.payableAmount) {
      errors.push('Uang tunai yang diterima (tender) kurang dari total tagihan')
    }
    return { isValid: errors.length === 0, errors }
  }

  /**
   * A line whose subtotal is 0 counts with its price times its quantity. Needs the items to be
   * set.
   */
  _calculateSubtotal(): number {
    return sumBy(this.items, (line) => line.subtotal || line.price * line.qty)
  }

  /**
   * Grand total less the cost of the goods, with the point discount left out of account: 10,000 -
   * 2 × 4500 = 1000. A sale below cost gives 0, not a loss. Needs the grand total and the items to
   * be set.
   */
  _calculateProfit(): number {
    return Math.max(0, this.grandTotal - sumBy(this.items, (line) => line.costPrice * line.qty))
  }

  /**
   * JSON.stringify calls this by itself. The spread copies only the object's own fields, so
   * getters and methods stay out, as TransactionData says.
   */
  toJSON(): TransactionData {
    // The keys come in the order in which the fields are declared.
    return buildRecord<TransactionData>({ ...this })
  }

  toDatabaseRow() {
    return {
      id: this.id,
      store_id: this.storeId,
      date: this.date,
      time: this.time,
      cashier: this.cashier,
      shift: this.shift,
      items: this.items,
      subtotal: this.subtotal,
      discount_amount: this.discountAmount,
      grand_total: this.grandTotal,
      profit: this.profit,
      payment_method: this.paymentMethod,
      cash_tendered: this.cashTendered,
      change_amount: this.changeAmount,
      member_id: this.memberId,
      terminal_id: this.terminalId,
      created_at: this.createdAt,
    }
  }
}

/**
 * Gives barcode and tier a value even when the item has none, '' and 'A', so they can be required
 * in the type. The product falls back to the line's own id.
 */
function readLine(item: unknown): TransactionModelLine {
  const line = toPlainRecord(item)
  const price = amountOf(line, ['price'])
  const qty = amountOf(line, ['qty'], 1)
  return buildRecord<TransactionModelLine>({
    id: line.id,
    productId: presentText(line, ['productId', 'product_id', 'id']),
    barcode: presentText(line, ['barcode']),
    name: presentText(line, ['name'], 'Barang'),
    price,
    costPrice: amountOf(line, ['costPrice', 'cost_price']),
    qty: Math.max(1, qty),
    subtotal: amountOf(line, ['subtotal'], price * qty),
    appliedTier: presentText(line, ['appliedTier', 'tier'], 'A'),
  })
}
