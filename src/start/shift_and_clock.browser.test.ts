/*
 * Records a sale, a return, a cash drop, an expense and a debt payment while the clock is wrong,
 * then closes the shift at the right time and expects the amounts to add up. A second jump of the
 * clock after the closing must bring none of it back. The steps share one shop and run in order,
 * as the return needs the invoice of the sale.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { fill, mountPage } from '../../test/support/page.js'
import { scan } from '../../test/support/selling.js'
import { kopi, member, owner, reloadShop, testShop } from '../../test/support/shop.js'
import { openCheckoutModal, processPayment } from '../cashier/checkout/pay.js'
import { velKasbonModalWidget } from '../cashier/kasbon/kasbon_dialog.js'
import { saveCashDrop } from '../staff/cash_drops/cash_drop_save.js'
import { executeSaveExpense } from '../staff/expenses/expense_dialog.js'
import { processRetur } from '../staff/returns/return_save.js'
import { klerkRepository } from '../store/closing/klerk_repository.js'

const NOON = '2026-07-05T12:00:00+07:00'

afterEach(() => void vi.useRealTimers())

test.each([
  ['a day back', '2026-07-04T12:00:00+07:00'],
  ['a month ahead', '2026-08-05T12:00:00+07:00'],
])('a clock that is %s for a while changes nothing about what a shift hands in', async (_, wrongTime) => {
  // Faking Date alone leaves the timers running, so awaited saves can still finish.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOON) })
  const debt = { id: 'KBN-1', memberId: member.id, principalAmount: 160_000 }
  const { pos } = await testShop({ user: owner, products: [kopi], kasbonRecords: [debt] })
  mountPage()

  vi.setSystemTime(wrongTime)
  scan(kopi, kopi)
  openCheckoutModal()
  fill('cash-received-input', 10_000)
  await processPayment()
  await processRetur({ invoiceNumber: pos.transactions[0]?.id, items: [{ id: kopi.id, qty: 1, price: 5000 }] })
  await saveCashDrop(2000)
  await executeSaveExpense(owner, { amount: 1000, note: 'Kresek' })
  await velKasbonModalWidget.submitPayment({ kasbonId: debt.id, amount: 20_000 })

  vi.setSystemTime(NOON)
  await reloadShop()
  const figures = { cashSales: 10_000, cashRefunds: 5000, cashDropAmount: 2000, drawerExpenseAmount: 1000 }
  // The count is 10,000 from the sale, less 5000 refunded, 2000 dropped and 1000 spent, plus
  // 20,000 paid off the debt: 22,000, so diff is 0.
  expect(await klerkRepository.saveClosing(22_000)).toMatchObject({ diff: 0, state: figures })

  vi.setSystemTime(wrongTime)
  await reloadShop()
  expect(klerkRepository.getReconciliationState()).toMatchObject({ expectedCash: 0, cashRefundShortfall: 0 })
  expect(klerkRepository.hasAnythingToClose()).toBe(false)
})
