import { expect, test } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import { answerConfirm, click, mountPage, textOf } from '../../../test/support/page.js'
import { cashier, testShop, withPowerCut } from '../../../test/support/shop.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { getTerminalSlot } from './terminal_slot.js'

const own = { cashierNik: cashier.nik, terminalId: 'K1' }

test.each<[string, ShopOptions, RegExp]>([
  [
    'an open sale',
    { transactions: [{ ...own, id: 'TRX-1', klerkId: null }] },
    /^Masih ada transaksi di K1 yang belum di-Klerk/,
  ],
  ['an open refund', { returns: [{ ...own, id: 'RTR-1', shiftOpenedAt: 'now' }] }, /^Masih ada transaksi di K1/],
  ['a closed sale', { transactions: [{ ...own, id: 'TRX-1', klerkId: 'KLR-1' }] }, /^Perangkat ini memakai slot K1/],
])('with %s, the question for the slot says so', async (_, records, question) => {
  await testShop(records)
  mountPage()
  click('header-terminal-slot')
  expect(textOf('.velmoran-confirm-dialog__message')).toMatch(question)
  await answerConfirm('no')
  expect(textOf('header-terminal-slot')).toBe('Kasir K1')
})

test('a till that has moved to the other slot stays there after a power cut, and what it closed there is closed', async () => {
  await testShop()
  mountPage()
  const { pos } = await withPowerCut(async () => {
    click('header-terminal-slot')
    await answerConfirm('yes')
    await klerkRepository.saveClosing(0)
  })
  expect([getTerminalSlot(), pos.settings.terminalSlot, pos.activeShift]).toEqual(['K2', 'K2', null])
  expect(textOf('header-terminal-slot')).toBe('Kasir K2')
})
