/*
 * Keeps the books of sales on store credit: what was owed, what was paid and what is left. The
 * normalize functions turn app records and database rows alike into complete records, and the row
 * functions run them again before renaming the fields for the backend. calculateKasbonBalance
 * works on such records and derives the status from the amounts, so a stored status matters to it
 * only when it is VOID. Ids, dates and store names fall back on the current store and the local
 * day. Nothing is saved here, and no argument is changed.
 */
import { formatLocalIsoDate, formatTimeIso, readDateKey } from '../base/dates.js'
import {
  amountOf,
  buildRecord,
  filledText,
  firstNonBlankText,
  firstPresent,
  optionalText,
  presentText,
  readCloudSynced,
  storeIdOf,
  toFiniteNumber,
  toTrimmedText,
} from '../base/fields.js'
import { generateRandomToken } from '../base/ids.js'
import { toLocalPhone } from '../base/phone.js'
import { fieldsOf, type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import { normalizeStoreId, resolveCurrentStoreId } from '../base/store_identity.js'

/**
 * OPEN means nothing is paid yet, PARTIAL that a rest is owed. VOID can't be worked out from
 * amounts and has to be stored.
 */
export type KasbonStatus = 'OPEN' | 'PARTIAL' | 'PAID' | 'VOID'

/** The debt of one sale on store credit. */
export interface KasbonRecord {
  id: string
  storeId: string
  trxId: string
  memberId: string
  memberName: string
  memberPhone: string
  principalAmount: number
  /**
   * In a normalized record never more than principalAmount.
   */
  dpAmount: number
  /**
   * A date as YYYY-MM-DD, which can be compared as text, or null for a debt without a term.
   */
  dueDate: string | null
  note: string
  status: KasbonStatus
  cashier: string
  shift: string
  /**
   * "K" and a number; whatever else was given has become K1.
   */
  terminalId: string
  date: string
  time: string
  createdAt: string
  updatedAt: string
  synced: boolean
  cloudSynced?: boolean
}

/**
 * One payment towards a debt. It belongs to the account named by kasbonId; trxId plays no part in
 * matching them.
 */
export interface KasbonPaymentRecord {
  id: string
  storeId: string
  kasbonId: string
  trxId: string
  memberId: string
  memberName: string
  memberPhone: string
  /**
   * Whole rupiah, never negative once normalized.
   */
  amount: number
  /** "cash", "qris", "transfer", or "retur_credit" when returned goods pay. */
  paymentMethod: string
  /** The down payment taken with the sale. */
  isDp: boolean
  cashier: string
  cashierNik: string
  shift: string
  /** Names the shift whose closing has to count it. Missing on older records. */
  shiftOpenedAt?: string
  terminalId: string
  klerkId: string | null
  date: string
  time: string
  note: string
  createdAt: string
  synced: boolean
  cloudSynced?: boolean
}

export interface KasbonDownPayment {
  payable: number
  dp: number
  remaining: number
}

/**
 * The state of a debt after its payments. paidTotal and remaining always add up to principal,
 * because a surplus is cut off.
 */
export interface KasbonBalance {
  principal: number
  dpAmount: number
  paidTotal: number
  remaining: number
  status: KasbonStatus
  isOverdue: boolean
  /**
   * Counts payment records, so a down payment known only from the account is in paidTotal but not
   * in here.
   */
  paymentsCount: number
}

/**
 * Reads each field by its app name or its database name, so one function serves both directions. A
 * row without an id gets a random one, and two calls on it give two different accounts.
 */
export function normalizeKasbonRecord(row: unknown, storeId?: unknown): KasbonRecord {
  const record = toPlainRecord(row)
  const common = readCommonFields(record, storeId)
  // Worked out first because it is the upper limit of the down payment.
  const principalAmount = wholeRupiah(firstPresent(record, 'principalAmount', 'principal_amount'))
  return buildRecord<KasbonRecord>({
    id: toTrimmedText(record.id) || generateKasbonId(common.storeId, common.terminalId, common.date),
    storeId: common.storeId,
    trxId: common.trxId,
    memberId: common.memberId,
    memberName: common.memberName,
    memberPhone: common.memberPhone,
    principalAmount,
    dpAmount: Math.min(principalAmount, wholeRupiah(firstPresent(record, 'dpAmount', 'dp_amount'))),
    dueDate: readDateKey(firstPresent(record, 'dueDate', 'due_date')) ?? null,
    note: common.note,
    status: normalizeKasbonStatus(record.status),
    cashier: common.cashier,
    shift: common.shift,
    terminalId: common.terminalId,
    date: common.date,
    time: common.time,
    createdAt: common.createdAt,
    updatedAt: firstNonBlankText(record, 'updatedAt', 'updated_at') ?? common.createdAt,
    synced: common.synced,
    cloudSynced: common.cloudSynced,
  })
}

/**
 * A payment without a method counts as cash, and one without a date as made today. An amount below
 * zero becomes 0.
 */
export function normalizeKasbonPaymentRecord(row: unknown, storeId?: unknown): KasbonPaymentRecord {
  const record = toPlainRecord(row)
  const common = readCommonFields(record, storeId)
  return buildRecord<KasbonPaymentRecord>({
    id: toTrimmedText(record.id) || generateKasbonPaymentId(common.storeId, common.terminalId, common.date),
    storeId: common.storeId,
    kasbonId: presentText(record, ['kasbonId', 'kasbon_id']),
    trxId: common.trxId,
    memberId: common.memberId,
    memberName: common.memberName,
    memberPhone: common.memberPhone,
    amount: wholeRupiah(record.amount),
    paymentMethod: filledText(record, ['paymentMethod', 'payment_method'], 'cash').toLowerCase(),
    isDp: Boolean(firstPresent(record, 'isDp', 'is_dp')),
    cashier: common.cashier,
    cashierNik: presentText(record, ['cashierNik', 'cashier_nik']),
    shift: common.shift,
    shiftOpenedAt: optionalText(record, 'shiftOpenedAt'),
    terminalId: common.terminalId,
    klerkId: optionalText(record, 'klerkId', 'klerk_id') ?? null,
    date: common.date,
    time: common.time,
    note: common.note,
    createdAt: common.createdAt,
    synced: common.synced,
    cloudSynced: common.cloudSynced,
  })
}

export function generateKasbonId(storeId?: string, slot?: string, date?: string): string {
  return generateId('KBN', storeId, slot, date)
}

export function generateKasbonPaymentId(storeId?: string, slot?: string, date?: string): string {
  return generateId('KBP', storeId, slot, date)
}

/** Credit rows that strayed among the stock movements. */
export function isKasbonMutation(row: unknown): boolean {
  // Spaces and case of the type don't matter; a row without a type is no credit row.
  return ['KASBON_RECORD', 'KASBON_PAYMENT'].includes(toTrimmedText(fieldsOf(row).type).toUpperCase())
}

/** How a credit sale divides into money taken at once and debt; the accounts help where the sale itself doesn't say. */
export function resolveKasbonDownPayment(
  sale: unknown,
  accounts: readonly Pick<KasbonRecord, 'trxId' | 'dpAmount'>[] = [],
): KasbonDownPayment {
  const record = toPlainRecord(sale)
  const total = amountOf(record, ['grandTotal', 'grand_total', 'total'])
  const pointDiscount = amountOf(record, ['pointDiscount', 'point_discount', 'pointsDiscount'])
  // A payable amount in the sale is taken as it stands. Only without one are the points
  // subtracted: 110,000 - 10,000 = 100,000.
  const payable = Math.max(0, firstNumber(record, 'payableAmount', 'payable_amount') ?? total - pointDiscount)

  const saleId = toTrimmedText(record.id)
  // The first readable number wins, even a zero. A sale that says 0 therefore never looks at the
  // accounts. The check for an empty id keeps a sale without one from matching an account without
  // a trxId.
  const paid =
    firstNumber(record, 'kasbonDp', 'kasbon_dp', 'cashTendered', 'cash_tendered', 'cash_amount') ??
    accounts.find((account) => saleId !== '' && account.trxId === saleId)?.dpAmount ??
    0
  // Money that covers the whole sale is no down payment.
  const dp = paid > 0 && paid < payable ? Math.round(paid) : 0
  // With 100,000 payable and 30,000 paid, 70,000 remain. If 100,000 were paid, dp is 0 and the
  // full 100,000 remain.
  return { payable, dp, remaining: Math.max(0, payable - dp) }
}

/**
 * Returns a new array, so a caller may sort it without disturbing the list passed in.
 */
export function paymentsOf(account: KasbonRecord, payments: readonly KasbonPaymentRecord[]): KasbonPaymentRecord[] {
  return payments.filter((payment) => payment.kasbonId === account.id)
}

/**
 * The day can be passed in; otherwise it is today by the local calendar.
 */
export function calculateKasbonBalance(
  account: KasbonRecord,
  payments: readonly KasbonPaymentRecord[] = [],
  today = formatLocalIsoDate(),
): KasbonBalance {
  const principal = wholeRupiah(account.principalAmount)
  // Rounds and limits again, so an account that didn't come from normalizeKasbonRecord gives whole
  // amounts too.
  const dpAmount = Math.min(principal, wholeRupiah(account.dpAmount))
  const own = paymentsOf(account, payments)
  // The down payment counts once: by its payment record where there is one, else by the account.
  const unrecordedDp = own.some((payment) => payment.isDp) ? 0 : dpAmount
  // The sum starts from the unrecorded down payment. With 30,000 on the account and one instalment
  // of 20,000 it is 50,000; if a down payment record of 30,000 is there as well, it starts from 0
  // and comes to the same.
  const paid = own.reduce((sum, payment) => sum + wholeRupiah(payment.amount), unrecordedDp)
  // An overpaid debt counts as exactly paid, which keeps remaining from going below zero.
  const paidTotal = Math.min(principal, paid)
  const remaining = principal - paidTotal
  const status = account.status === 'VOID' ? 'VOID' : statusOf(paidTotal, remaining)
  // A paid or voided account can't be overdue. An open one is late from the day after its due
  // date, as the comparison is strict.
  const isOwed = status === 'OPEN' || status === 'PARTIAL'
  return {
    principal,
    dpAmount,
    paidTotal,
    remaining,
    status,
    isOverdue: isOwed && account.dueDate !== null && account.dueDate < today,
    paymentsCount: own.length,
  }
}

/**
 * Fills in a partial account first, so a missing id or date is made up here. Callers that need to
 * know the id should normalize beforehand. synced and cloudSynced stay on the device.
 */
export function toKasbonDatabaseRow(account: Partial<KasbonRecord>, storeId?: string) {
  const record = normalizeKasbonRecord(account, storeId)
  return {
    id: record.id,
    store_id: normalizeStoreId(storeId) || record.storeId,
    trx_id: record.trxId,
    member_id: record.memberId,
    member_name: record.memberName,
    member_phone: record.memberPhone,
    principal_amount: record.principalAmount,
    dp_amount: record.dpAmount,
    due_date: record.dueDate,
    note: record.note,
    status: record.status,
    cashier: record.cashier,
    shift: record.shift,
    terminal_id: record.terminalId,
    date: record.date,
    time: record.time,
    created_at: record.createdAt,
    updated_at: record.updatedAt,
  }
}

/**
 * Completes the payment as above and leaves out the sync marks and shiftOpenedAt, so these don't
 * come back from a row. An empty cashierNik is sent as null.
 */
export function toKasbonPaymentDatabaseRow(payment: Partial<KasbonPaymentRecord>, storeId?: string) {
  const record = normalizeKasbonPaymentRecord(payment, storeId)
  return {
    id: record.id,
    store_id: normalizeStoreId(storeId) || record.storeId,
    kasbon_id: record.kasbonId,
    trx_id: record.trxId,
    member_id: record.memberId,
    member_name: record.memberName,
    member_phone: record.memberPhone,
    amount: record.amount,
    payment_method: record.paymentMethod,
    is_dp: record.isDp,
    cashier: record.cashier,
    cashier_nik: record.cashierNik || null,
    shift: record.shift,
    terminal_id: record.terminalId,
    klerk_id: record.klerkId,
    date: record.date,
    time: record.time,
    note: record.note,
    created_at: record.createdAt,
  }
}

/**
 * The part that accounts and payments share. The date is local while createdAt is in UTC, so early
 * in the morning the two can name different days: 02:15 on 5 July in UTC+7 is 19:15 on the 4th.
 */
function readCommonFields(record: PlainRecord, storeId: unknown) {
  return {
    storeId: storeIdOf(record, storeId) || resolveCurrentStoreId(),
    trxId: presentText(record, ['trxId', 'trx_id']),
    memberId: presentText(record, ['memberId', 'member_id']),
    memberName: filledText(record, ['memberName', 'member_name'], 'Pelanggan'),
    memberPhone: toLocalPhone(firstPresent(record, 'memberPhone', 'member_phone')),
    note: presentText(record, ['note']),
    cashier: filledText(record, ['cashier'], 'Kasir'),
    shift: filledText(record, ['shift'], 'Shift 1'),
    terminalId: normalizeKasbonSlot(firstPresent(record, 'terminalId', 'terminal_id')),
    date: readDateKey(record.date) ?? formatLocalIsoDate(),
    time: filledText(record, ['time'], formatTimeIso()),
    createdAt: firstNonBlankText(record, 'createdAt', 'created_at') ?? new Date().toISOString(),
    synced: Boolean(record.synced),
    cloudSynced: readCloudSynced(record),
  }
}

function generateId(prefix: string, storeId?: string, slot?: string, date?: string): string {
  // The store id is in capitals by now, which the pattern needs: it would delete small letters.
  const store = (normalizeStoreId(storeId) || resolveCurrentStoreId()).replace(/[^A-Z0-9_-]/g, '')
  // A date that can't be read gives today's. The random end keeps apart ids of the same store,
  // slot and day.
  const day = (readDateKey(date) ?? formatLocalIsoDate()).replaceAll('-', '')
  return `${prefix}-${store}-${normalizeKasbonSlot(slot)}-${day}-${generateRandomToken(8)}`
}

/**
 * "k2" becomes K2, while "kasir" or nothing becomes K1.
 */
function normalizeKasbonSlot(value: unknown): string {
  const slot = toTrimmedText(value).toUpperCase()
  return /^K\d+$/.test(slot) ? slot : 'K1'
}

/**
 * Accepts the Indonesian words as well. An unknown or missing status counts as OPEN.
 */
function normalizeKasbonStatus(value: unknown): KasbonStatus {
  const status = toTrimmedText(value).toUpperCase()
  if (status === 'PAID' || status === 'LUNAS') return 'PAID'
  if (status === 'PARTIAL' || status === 'CICIL') return 'PARTIAL'
  if (status === 'VOID' || status === 'BATAL') return 'VOID'
  return 'OPEN'
}

function statusOf(paid: number, remaining: number): KasbonStatus {
  // Asked first, so a debt of 0 counts as paid though no money came in.
  if (remaining === 0) return 'PAID'
  return paid > 0 ? 'PARTIAL' : 'OPEN'
}

/**
 * "100000.4" becomes 100,000, and -500 becomes 0.
 */
function wholeRupiah(value: unknown): number {
  return Math.max(0, Math.round(toFiniteNumber(value)))
}

/**
 * NaN marks what can't be read as a number, so that a real zero still counts as found. Without a
 * number under one of the keys the result is undefined, and the caller's next choice applies.
 */
function firstNumber(record: PlainRecord, ...keys: string[]): number | undefined {
  return keys.map((key) => toFiniteNumber(record[key], Number.NaN)).find((number) => !Number.isNaN(number))
}
