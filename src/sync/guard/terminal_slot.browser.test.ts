import { expect, test } from 'vitest'
import { answerConfirm, click, mountPage, textOf } from '../../../test/support/page.js'
import { cashier, testShop } from '../../../test/support/shop.js'

test.each([
  [null, /^Masih ada 1 transaksi di K1 yang belum di-Klerk/],
  ['KLR-1', /^Perangkat ini memakai slot K1/],
])('with a sale of the closing %s, the question for the slot reads %s', async (klerkId, question) => {
  await testShop({ transactions: [{ id: 'TRX-1', cashierNik: cashier.nik, terminalId: 'K1', klerkId }] })
  mountPage()
  click('header-terminal-slot')
  expect(textOf('.velmoran-confirm-dialog__message')).toMatch(question)
  await answerConfirm('no')
  expect(textOf('header-terminal-slot')).toBe('Kasir K1')
})
