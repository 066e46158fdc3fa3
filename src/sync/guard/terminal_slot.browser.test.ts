import { expect, test, vi } from 'vitest'
import { click, mountPage, textOf } from '../../../test/support/page.js'
import { cashier, testShop } from '../../../test/support/shop.js'

test.each([
  [null, /^Masih ada 1 transaksi di K1 yang belum di-Klerk/],
  ['KLR-1', /^Pilih slot kasir/],
])('with a sale of the closing %s, the question for the slot reads %s', async (klerkId, question) => {
  await testShop({ transactions: [{ id: 'TRX-1', cashierNik: cashier.nik, terminalId: 'K1', klerkId }] })
  mountPage()
  const asked = vi.spyOn(window, 'prompt').mockReturnValue(null)
  click('header-terminal-slot')
  expect([asked.mock.lastCall?.[0], textOf('header-terminal-slot')]).toEqual([
    expect.stringMatching(question),
    'Kasir K1',
  ])
})
