import { expect, test } from 'vitest'
import { testShop } from '../../test/support/shop.js'
import { formatLocalIsoDate, type PaymentKind } from '../domain/index.js'
import { splitPayments } from '../owner/figures/payment_mix.js'
import { salesReportTotals } from '../printing/jobs/report_totals.js'
import { computeDailyRecap } from '../reports/today/daily_recap.js'
import { findReceipts } from '../reports/today/receipts_rules.js'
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
  const methods = Object.values(PAID).flatMap((paid) => Object.entries(paid))
  const { pos } = await testShop({
    transactions: methods.map(([paymentMethod, payableAmount]) => ({
      id: `TRX-${paymentMethod}`,
      date: formatLocalIsoDate(),
      ...{ paymentMethod, payableAmount, grandTotal: payableAmount, cashTendered: 0, cashierNik: '1001' },
    })),
  })
  const expected = { cash: 1_000, qris: 300_000, transfer: 654_000_000, kasbon: 20_000 }

  const closing = klerkRepository.getReconciliationState()
  expect([closing.cashSales, closing.qrisSales, closing.edcSales, closing.kasbonSales]).toEqual(Object.values(expected))
  const recap = computeDailyRecap(pos)
  expect([recap.cashSales, recap.qrisSales, recap.transferSales, recap.kasbonSales]).toEqual(Object.values(expected))
  expect(salesReportTotals({ transactions: pos.transactions }, pos)).toMatchObject({
    cashAmount: expected.cash,
    qrisAmount: expected.qris,
    transferAmount: expected.transfer,
    kasbonAmount: expected.kasbon,
  })
  expect(splitPayments(pos.transactions, pos.kasbonRecords).amounts).toEqual(expected)
  expect(findReceipts(pos.transactions, 'transfer', '').map(({ paymentMethod }) => paymentMethod)).toContain('VOUCHER')
})
