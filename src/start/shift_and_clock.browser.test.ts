import { afterEach, expect, test, vi } from 'vitest'
import { mountPage } from '../../test/support/page.js'
import { kopi, member, owner, testShop } from '../../test/support/shop.js'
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
])('a clock that jumps %s changes nothing about what a shift hands in', async (_, closedAt) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOON) })
  const debt = { id: 'KBN-1', memberId: member.id, principalAmount: 160_000 }
  const items = [{ ...kopi, productId: kopi.id, qty: 20, price: 5000 }]
  const sale = { id: 'TRX-1', payableAmount: 100_000, cashierNik: owner.nik, klerkId: null, items }
  await testShop({ user: owner, products: [kopi], transactions: [sale], kasbonRecords: [debt] })
  mountPage()

  await processRetur({ invoiceNumber: 'TRX-1', items: [{ id: kopi.id, qty: 2, price: 5000 }] })
  await saveCashDrop(50_000)
  await executeSaveExpense(owner, { amount: 7000, note: 'Kresek' })
  await velKasbonModalWidget.submitPayment({ kasbonId: debt.id, amount: 20_000 })

  vi.setSystemTime(closedAt)
  const figures = { cashRefunds: 10_000, cashDropAmount: 50_000, drawerExpenseAmount: 7000, kasbonCashIn: 20_000 }
  expect(await klerkRepository.saveClosing(53_000)).toMatchObject({ diff: 0, state: figures })

  vi.setSystemTime(NOON)
  expect(klerkRepository.getReconciliationState()).toMatchObject({ expectedCash: 0, cashRefundShortfall: 0 })
  expect(klerkRepository.hasAnythingToClose()).toBe(false)
})
