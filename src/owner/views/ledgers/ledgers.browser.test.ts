/*
 * Checks the debt and expense ledgers in a real browser page, from the records put in to the text
 * on screen. Each test loads its own dashboard, then clicks and types as an owner would. The debt
 * tests share the records of showDebts, so a change to an amount there shifts the expected sums in
 * several of them.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import {
  chooseFilters,
  click,
  daysAgo,
  debtOf,
  fill,
  isVisible,
  kopi,
  paymentOf,
  rowsOf,
  saleOf,
  showDashboard,
  textOf,
} from '../../../../test/support/owner_page.js'
import { normalizeExpenseRecord } from '../../../domain/index.js'
import { rememberStoreName } from '../../access/store_identity.js'
import { dashboardData } from '../../data/state.js'
import { renderAllMetrics } from '../summary/summary.js'

const DEBTS = 'owner-kasbon-modal-list'

/**
 * Each debt is 100.000. 'late' owes all of it, and 'A' owes 50.000 after 20.000 down, 25.000 paid
 * and 5.000 for returned goods. 'paid' and 'voided' add nothing, which leaves 150.000 owed in two
 * open accounts.
 */
function showDebts(): void {
  showDashboard({
    settings: { storeName: 'Toko Maju' },
    transactions: [saleOf(kopi, 20, { id: 'TRX-A' })],
    kasbonRecords: [
      debtOf('late', { memberName: 'Pak Eko', memberPhone: '0812', dueDate: daysAgo(1), createdAt: '2026-01-01' }),
      debtOf('A', { dpAmount: 20_000, createdAt: '2026-01-02' }),
      debtOf('paid', { dueDate: daysAgo(1) }),
      debtOf('voided', { status: 'VOID' }),
    ],
    kasbonPayments: [
      paymentOf('A', 20_000, { isDp: true }),
      paymentOf('A', 25_000),
      paymentOf('A', 5000, { paymentMethod: 'retur_credit' }),
      paymentOf('paid', 100_000, { date: daysAgo(3) }),
    ],
  })
}

beforeEach(() => page.viewport(1366, 768))

test('the period changes what came in, never what is owed; returned goods are no money', () => {
  showDebts()
  const strip = () => ['total', 'overdue-badge', 'meta'].map((part) => textOf(`#owner-ring-kasbon-${part}`))
  expect(strip()).toEqual([
    'Rp 150.000',
    '1 jatuh tempo',
    '2 akun aktif · DP periode Rp 20.000 · Cicilan masuk Rp 25.000',
  ])
  chooseFilters('#filter-btn-7days')
  // The wider period takes in the 100.000 paid three days ago, so 25.000 becomes 125.000. The
  // 5.000 for returned goods stays out of both, though it lowers the debt.
  expect(strip()).toEqual([
    'Rp 150.000',
    '1 jatuh tempo',
    '2 akun aktif · DP periode Rp 20.000 · Cicilan masuk Rp 125.000',
  ])
})

test('the debts are filtered and searched, and follow a payment while they are open', () => {
  showDebts()
  click('#section-owner-kasbon-strip button')
  expect(textOf('#owner-kasbon-modal-summary')).toBe(
    'Sisa Piutang Rp 150.000 Jatuh Tempo 1 akun Masuk (Periode) Rp 45.000',
  )
  // 'A' was created a day after 'late' and so comes first. On the card the instalments are 30.000,
  // because here the returned goods count with the 25.000.
  expect(rowsOf(DEBTS)[0]).toMatch(
    /^Bu Ani CICIL .* Rp 50\.000 Sisa piutang Tagihan Rp 100\.000 DP Tunai Rp 20\.000 Cicilan Rp 30\.000/,
  )
  expect(rowsOf(DEBTS)[0]).toMatch(/· TUNAI \+Rp 25\.000 .*· POTONGAN RETUR \+Rp 5\.000/)

  const countUnder = (filter: string) => {
    click(`#owner-kasbon-filter-${filter}`)
    return rowsOf(DEBTS).length
  }
  // The last click leaves 'active' chosen. The voided debt makes the fourth under 'all', and
  // 'late' counts as both overdue and active.
  expect(['all', 'paid', 'overdue', 'active'].map(countUnder)).toEqual([4, 1, 1, 2])
  countUnder('all')
  // A settled debt keeps its reminder button, a voided one has none.
  expect(['paid', 'voided'].map((id) => document.querySelector(`[data-kasbon-id="${id}"]`) !== null)).toEqual([
    true,
    false,
  ])
  countUnder('active')
  fill('#owner-kasbon-search', 'EKO')
  // Capitals in the search don't matter, and a phone as short as 0812 gets no reminder button.
  expect(rowsOf(DEBTS)).toEqual([expect.stringMatching(/^Pak Eko JATUH TEMPO (?!.*Kirim WA)/)])

  // Settles the debt in full, so it drops out of the active list, where the search for EKO then
  // finds nothing.
  dashboardData.kasbonPayments.push(paymentOf('late', 100_000))
  renderAllMetrics()
  expect(rowsOf(DEBTS)[0]).toContain('Tidak ada data kasbon pada filter ini')
  expect(isVisible('#owner-ring-kasbon-overdue-badge')).toBe(false)
})

test('the reminder goes to the customer, with the goods and what is left to pay', () => {
  // Keeps a real window from opening and records the link for the checks below.
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  showDebts()
  click('#section-owner-kasbon-strip button')
  click('[data-kasbon-id="A"]')
  const link = new URL(String(open.mock.calls[0]?.[0]))
  expect(link.pathname).toBe('/6281234567890')
  // The s flag lets the dots run across the line breaks of the message.
  expect(link.searchParams.get('text')).toMatch(/^\*TOKO MAJU\*.*\(20 x Rp 5\.000\).*Sisa Piutang : Rp 50\.000/s)

  // At home, where only the sign-in has told the name.
  dashboardData.settings = {}
  // With the settings emptied, sender falls back to the name known for the debt's storeId.
  rememberStoreName(debtOf('A').storeId, 'Warung Sari')
  click('[data-kasbon-id="A"]')
  expect(new URL(String(open.mock.calls[1]?.[0])).searchParams.get('text')).toMatch(/^\*WARUNG SARI\*/)
})

test('a voided expense is listed but not counted, and the category narrows only the cards', () => {
  const expense = (category: string, amount: number, fields = {}) =>
    normalizeExpenseRecord({ category, amount, ...fields })
  showDashboard({
    expenses: [
      expense('Listrik & Air', 10_000),
      expense('Sumbangan', 30_000, { source: 'OWNER' }),
      expense('Listrik & Air', 99_000, { status: 'VOID' }),
    ],
  })
  // An expense without a source counts as drawer money, and the voided 99.000 is in neither the
  // count nor the sums.
  expect(textOf('#owner-ring-expense-meta')).toBe('2 transaksi · Laci Kasir Rp 10.000 · Kas Owner Rp 30.000')
  click('#section-owner-expenses-strip button')
  fill('#owner-expense-category-filter', 'Listrik & Air')
  // Sorted because the order of the two cards is not what is tested, only that one of them is
  // voided.
  expect(
    rowsOf('owner-expenses-modal-list')
      .map((row) => row.includes('DIBATALKAN'))
      .sort(),
  ).toEqual([false, true])
  expect(textOf('#owner-expenses-modal-summary')).toBe('Total OPEX Rp 40.000 Laci Kasir Rp 10.000 Kas Owner Rp 30.000')
  expect(textOf('#owner-expenses-modal-categories')).toBe('Sumbangan Rp 30.000 Listrik & Air Rp 10.000')
})
