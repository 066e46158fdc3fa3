/*
 * Works out what each debt still owes, what the ledger shows of that, and what one payment
 * changes. `accountsOf` joins debts and payments first; the filters, the totals and
 * `payInstalment` then work on the same computed balances. `problemOfAmount` has to approve an
 * amount before `payInstalment`, which checks nothing itself. Nothing is saved here: the caller
 * gets new records and must store them.
 */
import {
  calculateKasbonBalance,
  formatLocalIsoDate,
  formatRupiah,
  formatTimeIso,
  isInPhone,
  type KasbonBalance,
  type KasbonPaymentRecord,
  type KasbonRecord,
  normalizeKasbonPaymentRecord,
  sumBy,
} from '../../domain/index.js'
import type { ActingCashier } from '../../store/state/acting_cashier.js'

export const NO_KASBON_RIGHT = 'Izin Kasbon belum aktif untuk akun ini. Aktifkan di Menu Karyawan.'

/** A debt with what its payments leave of it; its stored status may be behind. */
export interface Account {
  debt: KasbonRecord
  balance: KasbonBalance
}

export interface LedgerFigures {
  owed: number
  overdueCount: number
  paidToday: number
}

export interface Instalment {
  amount: number
  paymentMethod: string
  note: string
}

export type KasbonFilter = keyof typeof FILTERS

const FILTERS = {
  active: isOwed,
  overdue: ({ balance }: Account) => balance.isOverdue,
  paid: ({ balance }: Account) => balance.status === 'PAID',
  all: () => true,
}

/**
 * `Object.hasOwn` and not `in`, which would also accept inherited names such as `toString`.
 */
export function isKasbonFilter(name: string): name is KasbonFilter {
  return Object.hasOwn(FILTERS, name)
}

export function accountsOf(
  debts: readonly KasbonRecord[],
  payments: readonly KasbonPaymentRecord[],
  today: string,
): Account[] {
  // Each debt starts with an empty list, so one without payments still gets its balance. A payment
  // whose debt is not among `debts` is dropped by the `?.` below.
  const paymentsOf = new Map<string, KasbonPaymentRecord[]>(debts.map(({ id }) => [id, []]))
  for (const payment of payments) paymentsOf.get(payment.kasbonId)?.push(payment)
  return debts.map((debt) => ({ debt, balance: calculateKasbonBalance(debt, paymentsOf.get(debt.id), today) }))
}

/** A down payment belongs to its sale, and returned goods bring no money: neither counts as paid today. */
export function ledgerFigures(
  accounts: readonly Account[],
  payments: readonly KasbonPaymentRecord[],
  today: string,
): LedgerFigures {
  const taken = payments.filter(
    ({ date, isDp, paymentMethod }) => date === today && !isDp && paymentMethod !== 'retur_credit',
  )
  return {
    owed: sumBy(accounts.filter(isOwed), ({ balance }) => balance.remaining),
    overdueCount: accounts.filter(FILTERS.overdue).length,
    paidToday: sumBy(taken, ({ amount }) => amount),
  }
}

/** `query` is in lower case. */
export function filterAccounts(accounts: readonly Account[], filter: KasbonFilter, query: string): Account[] {
  return accounts.filter(FILTERS[filter]).filter(({ debt: { memberName, memberPhone, trxId, id } }) => {
    const words = `${memberName} ${memberPhone} ${trxId} ${id}`.toLowerCase()
    return words.includes(query) || isInPhone(query, memberPhone)
  })
}

export function problemOfAmount(amount: number, remaining: number): string | undefined {
  // Written as a negation so that NaN is refused too; `amount <= 0` would let it through. With
  // 50000 remaining, 50000 passes and 50001 does not.
  if (!(amount > 0)) return 'Nominal pembayaran harus lebih dari Rp 0.'
  return amount > remaining ? `Nominal melebihi sisa piutang (${formatRupiah(remaining)}).` : undefined
}

/** The payment's record, and the debt as the payment leaves it. */
export function payInstalment({ debt, balance }: Account, instalment: Instalment, cashier: ActingCashier, now: Date) {
  const { storeId, trxId, memberId, memberName, memberPhone } = debt
  // Of 100000 remaining, a payment of 40000 leaves 60000: PARTIAL, noted as an instalment. A
  // payment of 100000 leaves 0: PAID, noted as the settlement. Too large an amount would go below
  // 0 and count as PARTIAL.
  const remaining = balance.remaining - instalment.amount
  const payment = normalizeKasbonPaymentRecord({
    ...{ storeId, kasbonId: debt.id, trxId, memberId, memberName, memberPhone },
    ...instalment,
    note: instalment.note || (remaining === 0 ? 'Pelunasan kasbon' : 'Cicilan kasbon'),
    cashier: cashier.name,
    cashierNik: cashier.nik,
    shift: cashier.shift,
    shiftOpenedAt: cashier.shiftOpenedAt,
    terminalId: cashier.slot,
    date: formatLocalIsoDate(now),
    time: formatTimeIso(now),
    createdAt: now.toISOString(),
  })
  const paidStatus = remaining === 0 ? 'PAID' : 'PARTIAL'
  // A payment does not bring a voided debt back to life.
  const status = debt.status === 'VOID' ? 'VOID' : paidStatus
  // A copy, so the account passed in stays as it was. The cleared flags mark the debt as not yet
  // sent.
  const changed: KasbonRecord = { ...debt, status, updatedAt: payment.createdAt, synced: false, cloudSynced: false }
  return { payment, debt: changed, remaining }
}

/**
 * A voided debt thus leaves the `active` filter and the total owed, but still shows under `all`.
 */
function isOwed({ balance }: Account): boolean {
  return balance.status !== 'PAID' && balance.status !== 'VOID'
}
