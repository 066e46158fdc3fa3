/*
 * Checks that the reports agree on the heading under which each way to pay is counted. One shop
 * with a sale for every method in PAID is put through the closing, the daily recap, the sales
 * report, the owner's split, today's figures, the exported sheet and the search for receipts, and
 * each result is held against the same expected amounts.
 */
import { expect, test } from 'vitest'
import { testShop } from '../../test/support/shop.js'
import { formatLocalIsoDate, type PaymentKind, sumBy } from '../domain/index.js'
import { splitPayments } from '../owner/figures/payment_mix.js'
import { salesReportTotals } from '../printing/jobs/report_totals.js'
import { SALES_IN_SHEET } from '../reports/exports/sales_columns.js'
import { recordsOfPeriod } from '../reports/period.js'
import { computeDailyRecap } from '../reports/today/daily_recap.js'
import { findReceipts } from '../reports/today/receipts_rules.js'
import { computeTodayFigures } from '../reports/today/today_figures.js'
import { klerkRepository } from '../store/closing/klerk_repository.js'

/** What the customers paid under each heading; nobody has heard of "VOUCHER". */
const PAID: Record<PaymentKind, Record<string, number>> = {
  cash: { CASH: 1_000 },
  kasbon: { KASBON: 20_000 },
  points: { POIN: 0 },
  qris: { QRIS: 300_000 },
  transfer: { TRANSFER: 4_000_000, 'EDC-BCA': 50_000_000, VOUCHER: 600_000_000 },
}

test('every way to pay stands under one heading, wherever the takings are told', async () => {
  // Flattens PAID into pairs of method and amount, such as 'EDC-BCA' and 50,000,000, one sale for
  // each.
  const methods = Object.values(PAID).flatMap((paid) => Object.entries(paid))
  const { pos } = await testShop({
    transactions: methods.map(([paymentMethod, payableAmount]) => ({
      id: `TRX-${paymentMethod}`,
      date: formatLocalIsoDate(),
      ...{ paymentMethod, payableAmount, grandTotal: payableAmount, cashTendered: 0, cashierNik: '1001' },
    })),
  })
  // The three methods under transfer add up: 4,000,000 + 50,000,000 + 600,000,000 = 654,000,000.
  // Each amount that isn't 0 fills a decimal place of its own, so a wrong sum shows which method
  // went astray.
  const expected = { cash: 1_000, qris: 300_000, transfer: 654_000_000, kasbon: 20_000 }

  const closing = klerkRepository.getReconciliationState()
  // Object.values follows the order in which expected is written, so the fields here must stand in
  // that order: cash, qris, transfer, kasbon.
  expect([closing.cashSales, closing.qrisSales, closing.edcSales, closing.kasbonSales]).toEqual(Object.values(expected))
  const recap = computeDailyRecap(pos)
  expect([recap.cashSales, recap.qrisSales, recap.transferSales, recap.kasbonSales]).toEqual(Object.values(expected))
  expect(salesReportTotals({ transactions: pos.transactions }, pos)).toMatchObject({
    cashAmount: expected.cash,
    qrisAmount: expected.qris,
    transferAmount: expected.transfer,
    kasbonAmount: expected.kasbon,
  })
  // 1,000 + 300,000 + 654,000,000 + 20,000 = 654,321,000; the points add nothing.
  const paid = sumBy(Object.values(expected), (amount) => amount)
  expect(splitPayments(pos.transactions, pos.kasbonRecords)).toMatchObject({ amounts: expected, total: paid })
  const today = computeTodayFigures(recordsOfPeriod(pos, 'today'), pos.products, pos.kasbonRecords)
  expect(today.cash.amount + today.nonCash.amount + today.kasbon.amount).toBe(paid)
  const credit = { dp: 0, remaining: 0, dueDate: '' }
  const headings = pos.transactions.map((sale) => SALES_IN_SHEET.map(([, , cell]) => cell({ sale, credit })))
  // Three rows, for TRANSFER, EDC-BCA and VOUCHER.
  expect(headings.filter((row) => row.includes('EDC / Transfer'))).toHaveLength(3)
  expect(findReceipts(pos.transactions, 'transfer', '').map(({ paymentMethod }) => paymentMethod)).toContain('VOUCHER')
})
