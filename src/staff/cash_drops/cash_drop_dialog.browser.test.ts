/*
 * Follows cash drops from the form through approval, storing and printing to the history and the
 * shift closing. The tests click and type as a cashier would, then compare the page, the records
 * in storage and the slips of a simulated printer. Who is signed in decides the path: the default
 * cashier needs an official's PIN, while the owner's drops go through without one. The last test
 * calls the function for embedders directly, without the form.
 */
import { expect, test } from 'vitest'
import {
  answerConfirm,
  approveAs,
  click,
  element,
  fieldValue,
  fill,
  mountPage,
  press,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import { failNextWrite, owner, STORE_ID, stored, storeHead, testShop } from '../../../test/support/shop.js'
import { normalizeCashDropRecord, STORAGE_KEYS } from '../../domain/index.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { openCashDropModal, saveVelCashDrop } from './cash_drop_dialog.js'
import { loadCashDropHistory } from './cash_drop_history.js'

const SUBMIT = '[data-pos-action="save-vel-cashdrop"]'

test('the official who approves a drop receives it, and less lies in the drawer', async () => {
  // What the sales below share: the same cashier, and no closing that has taken them up yet. Later
  // rows change one trait each, such as the payment method, the closing or the terminal.
  const open = { cashierNik: '1001', klerkId: null }
  await testShop({
    shift: { shift: '2' },
    transactions: [
      { ...open, id: 'TRX-1', payableAmount: 600_000, paymentMethod: 'CASH+POIN' },
      { ...open, id: 'TRX-2', payableAmount: 40_000, paymentMethod: 'QRIS' },
      { ...open, id: 'TRX-3', payableAmount: 70_000, klerkId: 'KLR-1' },
      { ...open, id: 'TRX-4', payableAmount: 90_000, terminalId: 'K2' },
    ],
    returns: [{ id: 'RET-1', totalRefund: 30_000, cashRefundAmount: 10_000 }],
    expenses: [
      { id: 'EXP-1', amount: 5000 },
      { id: 'EXP-2', amount: 9000, source: 'OWNER' },
    ],
  })
  mountPage()
  const printer = await plugInPrinter()
  openCashDropModal()
  expect([textOf('vel-cashdrop-drawer-cash'), fieldValue('vel-cashdrop-supervisor')]).toEqual([
    'Rp 685.000',
    'Budi (OWNER)',
  ])
  // The amount is empty after opening, so the press is refused before an official is asked for.
  click(SUBMIT)
  expect(toastText()).toContain('nominal setoran kas yang valid')

  click('#vel-modal-cashdrop [data-amount="500000"]')
  click(SUBMIT)
  expect(await approveAs(storeHead)).toContain('Tarik Kas Laci Rp 500.000')
  expect(flat(await printer.nextSlip())).toMatch(/Shift: 2.*Rp 500.000/)
  // The receiver is Dewi, who typed the PIN, and not Budi, whom the form had proposed.
  expect(await stored('cashDrops')).toMatchObject([
    { amount: 500_000, cashier: 'Sari (1001)', supervisor: 'Dewi (KEPALA TOKO)', supervisorNik: '1002', synced: false },
  ])
  // 685,000 less the 500,000 just dropped.
  expect(textOf('vel-cashdrop-drawer-cash')).toBe('Rp 185.000')
  // Polled because the message comes in two steps: first that the drop is recorded, then, once the
  // slip has gone out, that it is printed too.
  await expect.poll(toastText).toContain('Rp 500.000 Berhasil Dicatat & Dicetak! (Disahkan: Dewi (KEPALA TOKO))')

  // The reprint comes after a closing, and the slip still has to name shift 2.
  await klerkRepository.saveClosing(0)
  click('[data-pos-action="reprint-cash-drop"]')
  expect(flat(await printer.nextSlip())).toMatch(/Shift: 2.*Rp 500.000/)
})

test('a drop of more than the drawer holds is asked about, and never closes as KLOP', async () => {
  const sale = { id: 'TRX-1', cashierNik: owner.nik, payableAmount: 60_000, klerkId: null }
  const { pos } = await testShop({ user: owner, shift: { initialCash: 200_000 }, transactions: [sale] })
  mountPage()
  openCashDropModal()
  fill('vel-cashdrop-amount', 50_000_000)
  click(SUBMIT)
  // The drawer holds 200,000 of opening cash and 60,000 from the sale, thus 260,000.
  expect(await answerConfirm('no')).toContain('Setoran Rp 50.000.000 melebihi uang tunai di laci, yaitu Rp 260.000')
  expect(pos.cashDrops).toEqual([])

  // The amount is still in the field, since answering no merely puts the focus back there.
  click(SUBMIT)
  await answerConfirm('yes')
  await expect.poll(() => pos.cashDrops.length).toBe(1)
  const closing = await klerkRepository.saveClosing(0)
  // 260,000 less 50,000,000 gives -49,740,000. The target stops at 0, which equals the counted 0,
  // so a status taken from the target alone would call this closing even.
  expect(closing).toMatchObject({ diff: -49_740_000, targetCash: 0, record: { status: 'KURANG' } })
})

test('without a printer a drop is recorded, and not called printed', async () => {
  await testShop({ user: owner })
  mountPage()
  openCashDropModal()
  fill('vel-cashdrop-amount', 50_000)
  element('vel-cashdrop-amount').focus()
  press('Enter')
  // The owner needs no approval, so the question answered here is the one about the missing
  // printer.
  expect(await answerConfirm('no')).toContain('belum tersambung')
  expect(document.activeElement?.id).toBe('cashdrop-tab-btn-history')
  expect(toastText()).toBe('📥 Setoran Cash Drop Rp 50.000 Berhasil Dicatat! (Disahkan: Budi (OWNER))')
})

test('a refused write records nothing, and two presses record one drop', async () => {
  const { pos } = await testShop({ user: owner })
  mountPage()
  const printer = await plugInPrinter()
  openCashDropModal()
  fill('vel-cashdrop-amount', 20_000)
  // Makes the coming write fail. The form keeps its amount after that, and the presses further
  // down use it again.
  failNextWrite('cashDrops')
  click(SUBMIT)
  await expect.poll(toastText).toBe('Gagal menyimpan Cash Drop ke IndexedDB. Data belum dicatat.')
  expect([pos.cashDrops, printer.slips()]).toEqual([[], []])

  // Nothing is awaited between the two presses, so the second arrives while the first is under
  // way. The single record below shows that it added nothing.
  click(SUBMIT)
  click(SUBMIT)
  await printer.nextSlip()
  expect(await stored('cashDrops')).toMatchObject([{ amount: 20_000 }])
})

test("the history takes up another tab's drop, and stores a link that only the mirror has", async () => {
  const { pos, posDB } = await testShop({
    cashDrops: [{ id: 'CDR-1', amount: 1000, timestamp: '2026-07-05T01:00:00Z' }],
  })
  mountPage()
  // The link to the closing is written to the mirror alone; the record in the object store stays
  // without it.
  localStorage.setItem(STORAGE_KEYS.CASH_DROPS, JSON.stringify([{ ...pos.cashDrops[0], klerkId: 'KLR-1' }]))
  const older = normalizeCashDropRecord({ id: 'CDR-2', amount: 2000, timestamp: '2026-07-04T01:00:00Z' }, STORE_ID)
  // Goes straight into the object store, as a write from another tab would, so the list in memory
  // doesn't know of it.
  await posDB.putMany('cashdrops', [older])
  await loadCashDropHistory()
  // Newest first: the drop of 5 July stands before that of 4 July.
  expect(textOf('cashdrop-history-container')).toMatch(/CDR-1.*CDR-2/)
  expect(await stored('cashDrops')).toMatchObject([{ klerkId: 'KLR-1' }, { id: 'CDR-2' }])
})

test("an embedder's drop needs the right itself", async () => {
  const { pos } = await testShop()
  mountPage()
  expect(await saveVelCashDrop(1000)).toMatchObject({
    success: false,
    message: expect.stringMatching(/^Akses ditolak/),
  })
  pos.saveCurrentUser({ ...storeHead })
  // NaN is of type number, so it takes the embedder's path and is refused there as an amount.
  expect(await saveVelCashDrop(Number.NaN)).toMatchObject({ success: false })
  // No receiver was passed, so the record carries the general name instead of the signed-in store
  // head's.
  expect(await saveVelCashDrop(1000)).toMatchObject({ success: true, record: { supervisor: 'Pejabat Toko' } })
})
