/*
 * Clicks the slot chip in the header as a cashier would, and checks which slot the till ends up
 * on. What the running shift has in the drawer decides which dialog comes: one leads to the
 * closing, the other offers the free slot. Both are answered with the same yes, so their texts
 * tell them apart.
 */
import { expect, test } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import { answerConfirm, click, isVisible, mountPage, press, textOf } from '../../../test/support/page.js'
import { cashier, testShop, withPowerCut } from '../../../test/support/shop.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { BETWEEN_SHIFTS } from '../../store/disk/session_records.js'
import { getTerminalSlot } from './terminal_slot.js'

const made = { id: 'X-1', cashierNik: cashier.nik, terminalId: 'K1', terminalSlot: 'K1' }
/**
 * The shift's stamp is what the second test's sales on K1 lack, which is why those don't hold the
 * till back.
 */
const here = { ...made, shiftOpenedAt: '2026-07-05T01:00:00.000Z' }

test.each<[string, ShopOptions]>([
  ['an open sale', { transactions: [{ ...here, klerkId: null }] }],
  ['an open refund', { returns: [here] }],
  ['an instalment that an owner has taken', { kasbonPayments: [{ ...here, shiftOpenedAt: BETWEEN_SHIFTS }] }],
  [
    "a supplier's cash",
    { supplierReturns: [{ ...made, status: 'COMPLETED', compensationType: 'CASH_DRAWER', totalClaim: 5000 }] },
  ],
])('a till with %s keeps its slot, and is led to the closing', async (_, records) => {
  await testShop(records)
  mountPage()
  click('header-terminal-slot')
  expect(await answerConfirm('yes')).toBe(
    'Masih ada 1 transaksi di laci K1. Selesaikan Klerk [F8] dahulu, baru pindah slot.',
  )
  await expect.poll(() => isVisible('vel-modal-klerk')).toBe(true)
  // Without a saved closing, the next click would lead to the closing again instead of offering
  // K2.
  await klerkRepository.saveClosing(5000)
  press('Escape')
  click('header-terminal-slot')
  await answerConfirm('yes')
  await expect.poll(() => textOf('header-terminal-slot')).toBe('Kasir K2')
})

test('a second till that was left on K1 by mistake becomes K2, whatever the real K1 has sold', async () => {
  await testShop({ transactions: [{ ...made, klerkId: null }], returns: [made] })
  mountPage()
  click('header-terminal-slot')
  expect(await answerConfirm('yes')).toMatch(/^Perangkat ini memakai slot K1/)
  await expect.poll(getTerminalSlot).toBe('K2')
})

test('a till that has moved to the other slot stays there after a power cut, and what it closed there is closed', async () => {
  await testShop()
  mountPage()
  const { pos } = await withPowerCut(async () => {
    click('header-terminal-slot')
    await answerConfirm('yes')
    await klerkRepository.saveClosing(0)
  })
  // The device's own key outranks the settings, so getTerminalSlot alone wouldn't show that the
  // settings had lost the slot.
  expect([getTerminalSlot(), pos.settings.terminalSlot, pos.activeShift]).toEqual(['K2', 'K2', null])
  expect(textOf('header-terminal-slot')).toBe('Kasir K2')
})
