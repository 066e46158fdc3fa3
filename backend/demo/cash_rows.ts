/*
 * Builds the rows for credit, repayments, expenses, cash drops, shift closings and attendance out
 * of shifts, sales and returns made beforehand. Debts lead to instalments, and shifts to expenses
 * and drops; the closings come after these because they add them up. An instalment, expense or
 * drop belongs to a closing through klerk_id, which is compared with the shift's closingId, while
 * sales and returns are matched by their time. Nothing is saved here: the tables go back to the
 * caller by name.
 */
import { dayAt, dayDigits, documentId, localDate, moment, TILL, upTo } from './calendar.js'
import type { Sale } from './sales.js'
import { closingAt, isDuring, type Shift } from './shifts.js'
import { CASHIER, OWNER, SHOP, STORE_HEAD } from './shop.js'
import type { StockDocument } from './stock_rows.js'

/* What goes into and out of the drawer besides the sales, and the closings that count it all. */

type Return = StockDocument<{ total_refund: number }>

const OPENING_CASH = 200_000
/** A shift whose cash sales exceed `from` takes `amount` to the safe. */
const DROP = { amount: 300_000, from: 450_000 }
/**
 * With a week to pay, a debt made 12 days ago has been due for 5.
 */
const CREDIT_DAYS = 7
/** Of the debts, oldest first: the share that has been paid back. The first one is overdue. */
const PAID_SHARES = [0, 1, 0.5, 0]
/** The drawer is mostly right. */
const VARIANCES = [0, 0, 0, -2000, 0, 0, 0, 0, 500]

export function cashTables(shifts: Shift[], sales: Sale[], returns: Return[], now: Date) {
  const debts = sales.filter(({ paymentMethod }) => paymentMethod === 'KASBON')
  // The index pairs a debt with its share, which works because the sales come in order of time. A
  // debt beyond the end of the shares counts as unpaid.
  const instalments = debts.flatMap((sale, index) => instalmentRows(sale, PAID_SHARES[index] ?? 0, shifts))
  const expenses = expenseRows(shifts, now)
  // A running shift has no closingId yet, so it gets neither a drop nor a closing.
  const closed = shifts.filter(({ closingId }) => closingId)
  const drops = closed.filter((shift) => takings(shift, sales, 'CASH') > DROP.from).map(dropRow)
  const closings = closed.map((shift, index) => {
    // A null klerk_id matches nothing here, since the closed shifts have an id; money that never
    // touched the drawer stays out of the count.
    const counted = (rows: { klerk_id: string | null; amount: number }[]) =>
      sum(rows.filter((row) => row.klerk_id === shift.closingId).map(({ amount }) => amount))
    const drawer = { paidIn: counted(instalments), spent: counted(expenses), dropped: counted(drops) }
    // The variances start again after nine closings: the fourth is 2000 short, the ninth 500 over.
    return closingRow(shift, sales, returns, drawer, VARIANCES[index % VARIANCES.length] ?? 0)
  })
  return {
    kasbon_records: debts.map((sale) => debtRow(sale, instalments.find((row) => row.trx_id === sale.id)?.amount)),
    kasbon_payments: instalments,
    expenses,
    cash_drops: drops,
    klerk_records: closings,
    attendance: shifts.flatMap(attendanceRows),
  }
}

/**
 * Without an instalment, paid falls back to 0. Of a debt of 60,000, nothing paid gives OPEN,
 * 30,000 gives PARTIAL and 60,000 gives PAID.
 */
function debtRow(sale: Sale, paid = 0) {
  const { at, clerk, total } = sale
  const paidStatus = paid < total ? 'PARTIAL' : 'PAID'
  return {
    id: documentId('KBN', at),
    ...moment(at),
    ...debtorColumns(sale),
    principal_amount: total,
    dp_amount: 0,
    due_date: localDate(dayAt(at, -CREDIT_DAYS)),
    status: paid > 0 ? paidStatus : 'OPEN',
    cashier: clerk.name,
    shift: clerk.shift,
  }
}

/**
 * The amount is rounded up to a multiple of 5000, but held at the debt itself. Half of 63,500 is
 * 31,750 and becomes 35,000; the full share would become 65,000 and stays 63,500, so that debtRow
 * finds it paid exactly.
 */
function instalmentRows(sale: Sale, share: number, shifts: Shift[]) {
  if (share === 0) return []
  // A negative number of days counts forward from the sale. Ten o'clock lies in the morning shift,
  // so the cashier named in the row is the one whose closing counts the money.
  const at = dayAt(sale.at, -2, 10)
  const row = {
    id: documentId('KBP', at),
    ...moment(at),
    ...debtorColumns(sale),
    kasbon_id: documentId('KBN', sale.at),
    amount: Math.min(sale.total, Math.ceil((sale.total * share) / 5000) * 5000),
    payment_method: 'cash',
    is_dp: false,
    cashier: CASHIER.name,
    cashier_nik: CASHIER.nik,
    shift: CASHIER.shift,
    klerk_id: closingAt(shifts, at),
  }
  return [row]
}

function debtorColumns({ id, member }: Sale) {
  const debtor = { member_id: member?.id, member_name: member?.name, member_phone: member?.phone }
  return { trx_id: id, ...debtor, terminal_id: TILL, note: '' }
}

function expenseRows(shifts: Shift[], now: Date) {
  const expenses = upTo(now, [
    { at: dayAt(now, 12, 11), category: 'Plastik & Kertas Struk', amount: 48_000, source: 'DRAWER', note: 'Kantong' },
    { at: dayAt(now, 8, 10), category: 'Listrik & Air', amount: 350_000, source: 'OWNER', note: 'Token listrik' },
    { at: dayAt(now, 5, 12), category: 'Gaji & Uang Makan', amount: 40_000, source: 'DRAWER', note: 'Makan siang' },
    { at: dayAt(now, 1, 13), category: 'Transport & Parkir', amount: 15_000, source: 'DRAWER', note: 'Antar galon' },
    { at: dayAt(now, 0, 8), category: 'Sewa & Keamanan', amount: 10_000, source: 'OWNER', note: 'Iuran kebersihan' },
  ])
  // The hours above all lie in the cashier's shift. An expense from the OWNER gets no closing, and
  // so doesn't lower the cash expected in the drawer.
  return expenses.map(({ at, ...expense }) => ({
    id: documentId('EXP', at),
    ...moment(at),
    ...expense,
    cashier: CASHIER.name,
    approver: expense.source === 'OWNER' ? OWNER.name : STORE_HEAD.name,
    shift: CASHIER.shift,
    klerk_id: expense.source === 'DRAWER' ? closingAt(shifts, at) : null,
    status: 'ACTIVE',
  }))
}

function dropRow({ clerk, ends, closingId }: Shift) {
  // Ten minutes before the end is still inside the shift: 13:50 for one that ends at 14:00.
  const at = new Date(ends.getTime() - 10 * 60_000)
  return {
    id: documentId('CDR', at),
    ...moment(at),
    cashier_name: clerk.name,
    cashier_nik: clerk.nik,
    supervisor: OWNER.name,
    supervisor_nik: OWNER.nik,
    terminal_id: TILL,
    amount: DROP.amount,
    notes: 'Setor ke brankas',
    klerk_id: closingId,
    klerked: true,
  }
}

function closingRow(
  shift: Shift,
  sales: Sale[],
  returns: Return[],
  drawer: { paidIn: number; spent: number; dropped: number },
  variance: number,
) {
  const { clerk, ends, closingId } = shift
  const sold = sales.filter(({ at }) => isDuring(shift, at))
  const returned = returns.filter(({ at }) => isDuring(shift, at))
  const cash = takings(shift, sales, 'CASH')
  const refunds = sum(returned.map(({ row }) => row.total_refund))
  // Sales of 600,000 and 50,000 paid in, less 20,000 refunded, 300,000 dropped and 40,000 spent,
  // leave 290,000. A variance of -2000 then makes the counted cash 288,000 and the status KURANG.
  const expected = cash + drawer.paidIn - refunds - drawer.dropped - drawer.spent
  const wrongStatus = variance > 0 ? 'LEBIH' : 'KURANG'
  return {
    id: closingId,
    ...moment(ends),
    cashier_nik: clerk.nik,
    cashier_name: clerk.name,
    cashier_role: clerk.role,
    shift: clerk.shift,
    terminal_id: TILL,
    pos_number: 'POS 02',
    store_name: SHOP.name,
    initial_cash: OPENING_CASH,
    cash_sales: cash,
    cash_refunds: refunds,
    cash_drop_amount: drawer.dropped,
    expected_cash: expected,
    qris_sales: takings(shift, sales, 'QRIS'),
    edc_sales: takings(shift, sales, 'TRANSFER'),
    total_trx_count: sold.length,
    physical_cash: expected + variance,
    variance,
    status: variance === 0 ? 'KLOP' : wrongStatus,
    supervisor: clerk === CASHIER ? 'Setoran Mandiri' : `${clerk.role} ${clerk.name}`,
    transaction_ids: sold.map(({ id }) => id),
    return_ids: returned.map(({ id }) => id),
    is_active: true,
  }
}

/**
 * Arrival is up to 14 minutes early, by the day of the month: on the 10th, 70 % 15 gives 10
 * minutes. Midnight is the limit, because a pressed morning can open minutes after it, and the row
 * would slip into yesterday.
 */
function attendanceRows({ clerk: { nik, name, role, shift }, at, ends, closingId }: Shift) {
  const entry = (type: string, ending: string, time: Date) => ({
    id: `ABS-${SHOP.id}-${dayDigits(time)}-${nik}-${ending}`,
    ...moment(time),
    ...{ nik, name, role, shift, type },
    terminal_id: TILL,
    updated_at: time,
  })
  // Nobody comes in at the same minute every day.
  const arrival = new Date(Math.max(dayAt(at, 0).getTime(), at.getTime() - ((at.getDate() * 7) % 15) * 60_000))
  return [entry('MASUK', 'IN', arrival), ...(closingId ? [entry('PULANG', 'OUT', ends)] : [])]
}

/**
 * Credit sales have a method of their own, so they count in none of the sums asked for here.
 */
function takings(shift: Shift, sales: Sale[], method: string): number {
  return sum(
    sales.filter((sale) => sale.paymentMethod === method && isDuring(shift, sale.at)).map(({ total }) => total),
  )
}

function sum(amounts: number[]): number {
  return amounts.reduce((total, amount) => total + amount, 0)
}
