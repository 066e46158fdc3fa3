/*
 * Turns a settled payment and the state of the till into the records of one sale; storing them is
 * left to the caller. The members are settled before the sale is put together, because the buyer's
 * points go into it. A debt is drawn up last, since it copies its id, shop, shift and times from
 * the finished sale. Sale and records are handed back together and belong in one save.
 */
import {
  type CartItemModel,
  formatLocalIsoDate,
  formatTimeIso,
  normalizeKasbonPaymentRecord,
  normalizeKasbonRecord,
  type ProductRecord,
  type SaleDetails,
  sumBy,
  type TransactionLine,
  type TransactionRecord,
} from '../../domain/index.js'
import type { ReceiptProfile } from '../../printing/receipt_profile.js'
import type { CartTotals } from '../../store/live/cart_store.js'
import type { ActingCashier } from '../../store/state/acting_cashier.js'
import type { SaleRecords } from '../../store/stock/save_sale.js'
import { productOfRow } from '../cart/product_lookup.js'
import type { Credit, Payment } from './payment_rules.js'
import { generateTransactionId } from './sale_id.js'
import { type Membership, phoneOfMember, settleMembers } from './sale_members.js'

/** All that a sale is made of, besides its payment. */
export interface Till extends Membership {
  rows: readonly CartItemModel[]
  totals: CartTotals
  products: readonly ProductRecord[]
  profile: ReceiptProfile
  cashier: ActingCashier
  now: Date
}

export interface SaleDraft {
  sale: TransactionRecord
  /** What stands and falls with the sale. */
  records: SaleRecords
}

export function draftSale(payment: Payment, till: Till): SaleDraft {
  const { totals, profile, cashier, now } = till
  // The credit is split off because the rest of the payment is spread over the sale. Its parts
  // enter by name, through detailsOf and debtOf.
  const { credit, ...money } = payment
  // Id, date, time and createdAt all come from one `now`, so a sale at midnight cannot fall on two
  // days.
  const id = generateTransactionId(cashier.slot, now)
  const createdAt = now.toISOString()
  const occasion = { storeId: profile.storeId, slot: cashier.slot, createdAt }
  const { buyer, pointsEarned, changed } = settleMembers(payment, till, occasion)
  // Each row is matched once, so that the total cost and the sale's lines rest on the same
  // product, which may be undefined.
  const goods = till.rows.map((row) => ({ row, product: productOfRow(row, till.products) }))
  // Goods without a cost price earn nothing rather than their whole price.
  const totalCost = sumBy(goods, ({ row, product }) => (product?.costPrice || product?.priceA || 0) * row.qty)

  // Example for the profit: 111,000 payable, a grand total of 111,000 with a dpp of 100,000 and
  // goods that cost 70,000 leave 111,000 - 11,000 - 70,000 = 30,000. If 5,000 less is payable, the
  // profit falls to 25,000.
  const sale: TransactionRecord = {
    id,
    invoiceNumber: id,
    ...profile,
    date: formatLocalIsoDate(now),
    time: formatTimeIso(now).slice(0, 5),
    cashier: cashier.name,
    cashierNik: cashier.nik,
    shift: cashier.shift,
    shiftOpenedAt: cashier.shiftOpenedAt,
    terminalId: cashier.slot,
    items: goods.map(({ row, product }) => lineOf(row, product)),
    subtotal: totals.subtotal,
    discountAmount: totals.discountAmount,
    grandTotal: totals.grandTotal,
    ...money,
    totalCost,
    // Tax on top of the prices is paid for the customer, and never the shop's.
    profit: payment.payableAmount - (totals.grandTotal - totals.dpp) - totalCost,
    ...detailsOf(totals, credit),
    memberId: buyer?.id ?? null,
    memberName: buyer?.name ?? null,
    memberPhone: buyer ? phoneOfMember(buyer) : null,
    memberPoints: pointsEarned,
    memberTotalPoints: buyer?.points ?? 0,
    createdAt,
    synced: false,
  }
  // Without a credit nothing is spread here, and the records hold just the changed members, an
  // empty list for a sale without a member.
  return { sale, records: { members: changed, ...(credit && debtOf(sale, credit)) } }
}

function lineOf(row: CartItemModel, product: ProductRecord | undefined): TransactionLine {
  return {
    id: row.id,
    productId: product?.id ?? (row.productId || row.id),
    barcode: row.barcode,
    name: row.name,
    price: row.appliedPrice,
    costPrice: product?.costPrice ?? 0,
    qty: row.qty,
    subtotal: row.subtotal,
    appliedTier: row.tier,
  }
}

/**
 * A spread of false, undefined or an empty text adds no key, so details that do not apply are left
 * out of the sale. The tax amount itself is kept even when it is 0.
 */
function detailsOf(totals: CartTotals, credit: Credit | undefined): SaleDetails {
  const { discountLabel, taxAmount, taxPercent, taxMode, taxLabel } = totals
  return {
    ...(discountLabel && { discountLabel }),
    tax: taxAmount,
    ...(taxAmount > 0 && { taxPercent, taxMode, taxLabel: taxLabel || 'PPN' }),
    ...(credit && { kasbonDp: credit.dp, kasbonNote: credit.note }),
    ...(credit?.dueDate && { kasbonDueDate: credit.dueDate }),
  }
}

/**
 * The principal is the whole payable amount, and the down payment is a payment against it. With
 * 100,000 payable and a dp of 30,000 the debt is PARTIAL, with one cash payment of 30,000; with a
 * dp of 0 it is OPEN and has none.
 */
function debtOf(sale: TransactionRecord, { name, phone, dp, dueDate, note }: Credit): SaleRecords {
  const { storeId, memberId, cashier, cashierNik, shift, terminalId, date, time, createdAt } = sale
  const customer = { trxId: sale.id, memberId, memberName: name, memberPhone: phone }
  const common = { ...customer, storeId, cashier, cashierNik, shift, terminalId, date, time, createdAt }
  const status = dp > 0 ? 'PARTIAL' : 'OPEN'
  const debt = normalizeKasbonRecord({
    ...common,
    principalAmount: sale.payableAmount,
    dpAmount: dp,
    dueDate,
    note,
    status,
  })
  // Needs the id of the normalized debt, so the debt has to be made first.
  const downPayment = {
    ...common,
    kasbonId: debt.id,
    amount: dp,
    paymentMethod: 'cash',
    isDp: true,
    note: 'DP awal kasbon',
  }
  return { kasbonRecords: [debt], kasbonPayments: dp > 0 ? [normalizeKasbonPaymentRecord(downPayment)] : [] }
}
