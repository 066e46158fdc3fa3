/*
 * Decides whether a payment can be taken and what it comes to, without touching the page or the
 * store. A request is settled against a bill in a fixed order: points first, then the payable and
 * the recorded code, then either the credit rules or the cash. The result is a complete payment or
 * a refusal with the message for the cashier. The same credit checks also name the fields to
 * correct, so the message and the marked fields agree.
 */
import {
  formatRupiah,
  groupThousands,
  isKasbonPaymentMethod,
  type PointsRules,
  toLocalPhone,
  toPositiveAmount,
  toTrimmedText,
} from '../../domain/index.js'
import { type Refusal, refusal } from '../refusal.js'

/** What the pay button hands to the commit. */
export interface PaymentRequest {
  cashTendered?: number
  paymentMethod?: string
  pointsRedeemed?: number
  /**
   * Wins over points times their value when given, but counts for nothing without redeemed points.
   */
  pointDiscount?: number | undefined
  kasbonName?: string
  kasbonPhone?: string
  kasbonDp?: number
  kasbonDueDate?: string | null
  kasbonNote?: string
  cashierName?: string
}

export interface Bill {
  grandTotal: number
  pointsRules: PointsRules
  mayGiveCredit: boolean
}

/** Who owes what a sale on store credit leaves unpaid. */
export interface Credit {
  name: string
  phone: string
  dp: number
  dueDate: string | null
  note: string
}

export type CreditField = 'name' | 'phone' | 'dp'

export interface Payment {
  /** The code that the sale records, such as "QRIS+POIN". */
  paymentMethod: string
  pointsRedeemed: number
  pointDiscount: number
  payableAmount: number
  /**
   * For a sale on credit this is the down payment, and the change is then 0.
   */
  cashTendered: number
  changeAmount: number
  credit?: Credit
}

export const PAYMENT_UNDER_WAY = 'Pembayaran sedang diproses. Harap tunggu.'
const NO_CREDIT_RIGHT = 'Akses Kasbon ditolak. Aktifkan izin Kasbon di Menu Karyawan atau gunakan PIN Pejabat.'

export function tooFewPoints({ minRedeemPoints }: PointsRules): string {
  return `Minimal penukaran poin adalah ${groupThousands(minRedeemPoints)} poin.`
}

/** No coin is smaller. */
const SMALLEST_COIN = 50

/** Nobody hands over more than the bill in a sum that no notes and coins make: a scanner has typed it. */
export function isPayableInCash(tendered: number, payableAmount: number): boolean {
  // A sum up to the bill passes whatever its digits, so an odd bill of 45,017 can be paid exactly.
  // Above the bill it must divide by 50: 50,000 for 45,000 passes, 50,017 leaves 17 and fails.
  return tendered <= payableAmount || tendered % SMALLEST_COIN === 0
}

/** What the customer pays and gets back, or why the payment can't be taken. */
export function settlePayment(request: PaymentRequest, bill: Bill): { success: true; payment: Payment } | Refusal {
  const { grandTotal, pointsRules } = bill
  const pointsRedeemed = toPositiveAmount(request.pointsRedeemed)
  // No points at all is fine; only a count between zero and the minimum is refused.
  if (pointsRedeemed > 0 && pointsRedeemed < pointsRules.minRedeemPoints) return refusal(tooFewPoints(pointsRules))

  const worth = toPositiveAmount(request.pointDiscount ?? pointsRedeemed * pointsRules.pointValueRupiah)
  // The discount stops at the total, so the payable can't go below zero: 9,000 points worth 90,000
  // take just 45,000 off a bill of 45,000.
  const pointDiscount = pointsRedeemed > 0 ? Math.min(worth, grandTotal) : 0
  const payableAmount = grandTotal - pointDiscount
  const method = toTrimmedText(request.paymentMethod).toUpperCase() || 'CASH'
  const paymentMethod = paymentCode(method, pointsRedeemed, payableAmount)
  const settled = (money: Pick<Payment, 'cashTendered' | 'changeAmount' | 'credit'>) => ({
    success: true as const,
    payment: { paymentMethod, pointsRedeemed, pointDiscount, payableAmount, ...money },
  })

  if (isKasbonPaymentMethod(method)) {
    const credit = readCredit(request)
    // The right is checked before the debtor's details, so a cashier without it isn't sent to
    // correct fields first.
    const problem = bill.mayGiveCredit ? problemOfCredit(credit, payableAmount) : NO_CREDIT_RIGHT
    return problem ? refusal(problem) : settled({ cashTendered: credit.dp, changeAmount: 0, credit })
  }
  // Once points have paid everything, cash handed in is ignored: 10,000 typed on a payable of 0 is
  // recorded as 0, with no change.
  const takesCash = (method === 'CASH' || method === 'TUNAI') && payableAmount > 0
  // Other methods settle at exactly the payable, whatever tender the request carries.
  const cashTendered = takesCash ? toPositiveAmount(request.cashTendered) : payableAmount
  if (cashTendered < payableAmount) return refusal(`Uang bayar kurang ${formatRupiah(payableAmount - cashTendered)}`)
  return settled({ cashTendered, changeAmount: cashTendered - payableAmount })
}

/** The fields of the debtor that have to be corrected, all at once. */
export function faultyCreditFields(request: PaymentRequest, payableAmount: number): CreditField[] {
  return isKasbonPaymentMethod(request.paymentMethod) ? faultsOfCredit(readCredit(request), payableAmount) : []
}

/**
 * Credit keeps its name even when points leave nothing to pay. Otherwise points alone give "POIN",
 * and a method that already names them isn't given the ending twice.
 */
function paymentCode(method: string, pointsRedeemed: number, payableAmount: number): string {
  if (isKasbonPaymentMethod(method)) return pointsRedeemed > 0 ? 'KASBON+POIN' : 'KASBON'
  if (pointsRedeemed === 0) return method
  if (payableAmount === 0) return 'POIN'
  return method.includes('POIN') ? method : `${method}+POIN`
}

/**
 * Tidies before anything is judged, so spaces don't count towards a name's length and the down
 * payment is compared in whole rupiah.
 */
function readCredit(request: PaymentRequest): Credit {
  const dueDate = toTrimmedText(request.kasbonDueDate)
  return {
    name: toTrimmedText(request.kasbonName),
    phone: toLocalPhone(request.kasbonPhone),
    dp: Math.round(toPositiveAmount(request.kasbonDp)),
    dueDate: /^\d{4}-\d{2}-\d{2}$/.test(dueDate) ? dueDate : null,
    note: toTrimmedText(request.kasbonNote),
  }
}

function problemOfCredit(credit: Credit, payableAmount: number): string | undefined {
  const [field] = faultsOfCredit(credit, payableAmount)
  if (field === 'name') return 'Nama pelanggan wajib diisi untuk transaksi Kasbon.'
  if (field === 'phone') return 'Nomor WhatsApp pelanggan minimal 8 digit untuk Kasbon.'
  // A bill of zero is no fault of any field, as the down payment is only judged above zero.
  // Without this line it would go through as credit with nothing owed.
  if (payableAmount === 0) return 'Sisa tagihan Rp 0 tidak perlu menggunakan Kasbon.'
  if (field === 'dp') return 'DP sama dengan atau melebihi tagihan. Gunakan pembayaran Tunai.'
  return undefined
}

/**
 * The order is that of the messages, since problemOfCredit speaks of the first fault only. A down
 * payment equal to the bill is a fault too, because it leaves no debt.
 */
function faultsOfCredit({ name, phone, dp }: Credit, payableAmount: number): CreditField[] {
  const faults: [CreditField, boolean][] = [
    ['name', name.length < 2],
    ['phone', phone.length < 8],
    ['dp', payableAmount > 0 && dp >= payableAmount],
  ]
  return faults.filter(([, isFault]) => isFault).map(([field]) => field)
}
