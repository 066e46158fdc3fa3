/*
 * Reads a sale from a backend row, an older record or its own earlier output into one fixed shape.
 * Amounts are worked out in a chain, from the lines through subtotal, grand total and payable
 * amount to change and profit, and a value in the row takes precedence over the derived one at
 * each step. Unlike TransactionModel, it neither generates an id nor takes the current time, so
 * what a row does not say stays empty or missing. normalizeDetailedSale adds the further details
 * on top.
 */
import { normalizeRecordDate } from '../base/dates.js'
import {
  amountOf,
  buildRecord,
  firstPresent,
  normalizePriceTier,
  optionalAmount,
  optionalText,
  type PriceTier,
  positiveAmountOf,
  presentText,
  readCloudSynced,
  readExisting,
  readSyncedFlag,
  storeIdOf,
  textAsGiven,
  textOrNull,
} from '../base/fields.js'
import { toPlainRecord } from '../base/plain_record.js'
import { resolveRecordTerminalSlot } from '../base/terminal.js'
import { costOfLines } from './line_cost.js'
import { readSaleDetails, type SaleDetails } from './sale_details.js'

export interface TransactionLine {
  id: string
  productId: string
  barcode?: string
  name: string
  unit?: string
  price: number
  costPrice: number
  qty: number
  subtotal: number
  /**
   * Missing when the row's tier is not a known one.
   */
  appliedTier?: PriceTier
}

export interface TransactionRecord extends SaleDetails {
  id: string
  invoiceNumber: string
  storeId: string
  storeName?: string
  storeTagline?: string
  storeAddress?: string
  storePhone?: string
  receiptFooter?: string
  date: string
  time: string
  cashier: string
  shift: string
  terminalId: string
  items: TransactionLine[]
  subtotal: number
  discountAmount: number
  /** After the cart discount, with the tax that the store adds. */
  grandTotal: number
  pointDiscount: number
  /** What the customer pays: the grand total less the point discount. */
  payableAmount: number
  /**
   * Can be negative, when the goods cost more than the customer pays.
   */
  profit: number
  paymentMethod: string
  cashTendered: number
  changeAmount: number
  memberId: string | null
  memberName: string | null
  memberPhone: string | null
  /** Earned by this sale. */
  memberPoints: number
  /** The member's balance after this sale. */
  memberTotalPoints?: number
  pointsRedeemed: number
  createdAt: string
  /**
   * Missing when the row holds no real boolean, which is not the same as false.
   */
  klerked?: boolean
  /** The shift closing that counted this sale; null while it is open. */
  klerkId?: string | null
  synced: boolean
  cloudSynced?: boolean
}

/**
 * The details that normalizeTransactionRecord does not fill in. Its buildRecord call leaves them
 * out of its type; only cashierNik and totalCost are read there. A field added to SaleDetails
 * lands here by itself.
 */
type DroppedDetail = Exclude<keyof SaleDetails, 'cashierNik' | 'totalCost'>

/** A sale as this device keeps it: the record with the details that a backend's row lacks. */
export function normalizeDetailedSale(row: unknown, storeId?: unknown): TransactionRecord {
  // Both readers get the same row. The details are written last, so they win where both set a key,
  // and they go into the new record, not into the row.
  return Object.assign(normalizeTransactionRecord(row, storeId), readSaleDetails(row))
}

export function normalizeTransactionRecord(row: unknown, storeId?: unknown): TransactionRecord {
  const record = toPlainRecord(row)
  // The invoice number stands in for a missing id, and further down the id for a missing invoice
  // number. A row with neither has '' for both.
  const id = presentText(record, ['id', 'invoiceNumber', 'invoice_no'])
  const time = presentText(record, ['time'])
  const stamp = optionalText(record, 'createdAt', 'created_at')
  // The stamp helps out when the row has no date: 17:30 UTC on 4 July gives 5 July in a shop seven
  // hours ahead.
  const date = normalizeRecordDate(record.date, stamp)
  // A list that is not an array counts as no lines, so a missing subtotal becomes 0.
  const items = Array.isArray(record.items) ? record.items.map(normalizeLine) : []

  const subtotal = amountOf(
    record,
    ['subtotal'],
    items.reduce((sum, line) => sum + line.subtotal, 0),
  )
  const discountAmount = positiveAmountOf(record, ['discountAmount', 'discount_amount', 'discount'])
  // From here each fallback builds on the amount before it: a subtotal of 10,000 less a discount
  // of 500 gives 9500, and 2000 in points leaves 7500 to pay. Moving a step up would break the
  // chain.
  const grandTotal = positiveAmountOf(record, ['grandTotal', 'grand_total', 'total'], subtotal - discountAmount)
  const pointDiscount = positiveAmountOf(record, ['pointDiscount', 'point_discount', 'pointsDiscount'])
  const payableAmount = positiveAmountOf(record, ['payableAmount', 'payable_amount'], grandTotal - pointDiscount)
  // With no tender in the row, the exact amount counts as paid and the derived change is 0.
  const cashTendered = positiveAmountOf(
    record,
    ['cashTendered', 'cash_tendered', 'cash_amount', 'tender'],
    payableAmount,
  )

  // Keys whose value is undefined are left out of the result. That keeps a null klerkId, a sale
  // known to be open, apart from a row that says nothing about its closing.
  return buildRecord<Omit<TransactionRecord, DroppedDetail>>({
    id,
    invoiceNumber: presentText(record, ['invoiceNumber', 'invoice_no'], id),
    storeId: storeIdOf(record, storeId),
    storeName: textAsGiven(record.storeName) ?? textAsGiven(record.store_name),
    storeTagline: textAsGiven(record.storeTagline) ?? textAsGiven(record.store_tagline),
    storeAddress: textAsGiven(record.storeAddress),
    storePhone: textAsGiven(record.storePhone),
    receiptFooter: textAsGiven(record.receiptFooter),
    date,
    time,
    cashier: presentText(record, ['cashier', 'cashierName', 'cashier_name'], 'Kasir Utama'),
    cashierNik: textAsGiven(record.cashierNik) ?? textAsGiven(record.cashier_nik),
    shift: presentText(record, ['shift'], 'Shift 1'),
    terminalId: resolveRecordTerminalSlot(record),
    items,
    subtotal,
    discountAmount,
    grandTotal,
    pointDiscount,
    payableAmount,
    profit: amountOf(record, ['profit'], payableAmount - costOfLines(items)),
    totalCost: optionalAmount(record, 'totalCost', 'total_cost'),
    paymentMethod: presentText(record, ['paymentMethod', 'payment_method'], 'CASH').toUpperCase(),
    cashTendered,
    changeAmount: positiveAmountOf(record, ['changeAmount', 'change_amount', 'change'], cashTendered - payableAmount),
    memberId: presentText(record, ['memberId', 'member_id']) || null,
    memberName: presentText(record, ['memberName', 'member_name']) || null,
    memberPhone: presentText(record, ['memberPhone', 'member_phone']) || null,
    memberPoints: positiveAmountOf(record, ['memberPoints', 'member_points', 'member_points_earned']),
    memberTotalPoints: optionalAmount(record, 'memberTotalPoints', 'member_total_points'),
    pointsRedeemed: positiveAmountOf(record, ['pointsRedeemed', 'points_redeemed']),
    createdAt: stamp ?? (date && `${date}T${time || '00:00:00'}`),
    klerked: typeof record.klerked === 'boolean' ? record.klerked : undefined,
    klerkId: readExisting(record, 'klerkId' in record ? 'klerkId' : 'klerk_id', textOrNull),
    synced: readSyncedFlag(record),
    cloudSynced: readCloudSynced(record),
  })
}

/**
 * Makes a line of any entry, even null, so the list keeps its length and order.
 */
function normalizeLine(item: unknown): TransactionLine {
  const line = toPlainRecord(item)
  const price = amountOf(line, ['price'])
  // A missing quantity counts as 1, a negative one as 0. The derived subtotal uses the repaired
  // value, so -2 at 500 gives 0 and not -1000.
  const qty = positiveAmountOf(line, ['qty'], 1)
  // The two ids stand in for each other, each preferring its own key, and numbers become text: a
  // product_id of 7 alone gives '7' for both.
  return buildRecord<TransactionLine>({
    id: String(firstPresent(line, 'id', 'productId', 'product_id') ?? ''),
    productId: String(firstPresent(line, 'productId', 'product_id', 'id') ?? ''),
    barcode: textAsGiven(line.barcode),
    name: String(line.name ?? 'Barang'),
    unit: textAsGiven(line.unit),
    price,
    costPrice: amountOf(line, ['costPrice', 'cost_price']),
    qty,
    subtotal: amountOf(line, ['subtotal'], price * qty),
    appliedTier: normalizePriceTier(firstPresent(line, 'appliedTier', 'tier')),
  })
}
