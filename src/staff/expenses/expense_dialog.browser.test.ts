/*
 * Drives the expense dialog in a mounted page, from presses and typed text to toasts and records.
 * Approvals and confirmations are answered through the page helpers. What should last is checked
 * in the stored records or after reloading the shop, and not just in the state the dialog has
 * changed.
 */
import { expect, test } from 'vitest'
import {
  answerConfirm,
  approveAs,
  click,
  fieldValue,
  fill,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { failNextWrite, owner, reloadShop, stored, storeHead, testShop } from '../../../test/support/shop.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { executeVoidExpense, openExpenseModal, voidExpenseFromUI } from './expense_dialog.js'

const SUBMIT = '[data-pos-action="save-vel-expense"]'

test("an expense needs an amount, a note and an official; the owner's money leaves the drawer alone", async () => {
  await testShop({ expenses: [{ id: 'EXP-1', amount: 5000 }] })
  mountPage()
  openExpenseModal()
  click(SUBMIT)
  expect(toastText()).toBe('Masukkan nominal pengeluaran lebih dari Rp 0.')
  // The preset fills in the amount, so the next refusal is about the missing note.
  click('#vel-modal-expense [data-amount="25000"]')
  click(SUBMIT)
  expect(toastText()).toBe('Keterangan pengeluaran wajib diisi untuk audit.')

  fill('vel-expense-notes', 'Token listrik')
  fill('vel-expense-category', 'Listrik & Air')
  click('vel-expense-src-owner')
  click(SUBMIT)
  // The approver is not the cashier who is signed in, which lets the record below show both of
  // them.
  expect(await approveAs(storeHead)).toContain('Listrik & Air (Kas Owner) sebesar Rp 25.000')
  await expect.poll(toastText).toBe('Pengeluaran Rp 25.000 (Kas Owner) berhasil dicatat.')
  // The 5,000 from before plus the new 25,000 make 30,000, while the drawer's share stays at
  // 5,000.
  expect(textOf('expense-tab-content-history')).toContain('Rp 30.000 Laci: Rp 5.000 Owner: Rp 25.000')
  const { pos } = await reloadShop()
  // A fresh expense belongs to no closing yet, hence the null klerkId, and still has to be synced.
  expect(pos.expenses.find(({ source }) => source === 'OWNER')).toMatchObject({
    ...{ cashier: 'Sari', cashierNik: '1001', approver: 'Dewi (KEPALA TOKO)', approverNik: '1002' },
    ...{ terminal: 'K1', shift: '1', klerkId: null, synced: false },
  })
})

test('a refused write keeps the form, and two presses record one expense', async () => {
  await testShop({ user: owner })
  mountPage()
  openExpenseModal()
  fill('vel-expense-amount', 5000)
  fill('vel-expense-notes', 'Kresek')
  // Only one write fails, so the same form can be sent again below without being filled in anew.
  failNextWrite('expenses')
  click(SUBMIT)
  await expect.poll(toastText).toContain('Data tidak tersimpan')
  expect(fieldValue('vel-expense-amount')).toBe('5.000')

  click(SUBMIT)
  // Pressed without waiting for the first save, which is the case the shared SingleSave is there
  // for.
  click(SUBMIT)
  await expect.poll(toastText).toContain('berhasil dicatat')
  // toMatchObject also compares the length of an array, so a second record would fail here.
  expect(await stored('expenses')).toMatchObject([{ amount: 5000, approver: 'Budi (OWNER)' }])
})

test('a void is confirmed, approved and sent again, and the closing no longer counts the expense', async () => {
  // Starts out as synced, so that the void can be seen to set both flags back.
  await testShop({ expenses: [{ id: 'EXP-1', amount: 5000, note: 'Kresek', synced: true, cloudSynced: true }] })
  mountPage()
  openExpenseModal()
  click('expense-tab-btn-history')
  click('[data-expense-id="EXP-1"]')
  expect(await answerConfirm('yes')).toContain('Laba bersih dan target kas Klerk akan')
  await approveAs(storeHead)
  await expect.poll(toastText).toBe('Pengeluaran EXP-1 dibatalkan (Disahkan: Dewi).')
  expect(textOf('expense-history-container')).not.toContain('Batalkan')

  const { pos } = await reloadShop()
  expect(pos.expenses).toMatchObject([
    { status: 'VOID', note: '[DIBATALKAN] Kresek', synced: false, cloudSynced: false },
  ])
  // The voided 5,000 was the only drawer expense, so nothing is left to count.
  expect(klerkRepository.getReconciliationState().drawerExpenseAmount).toBe(0)
  // A voided expense is no longer found as active, so this ends with a toast before any question.
  await voidExpenseFromUI('EXP-1')
  expect(toastText()).toBe('Pengeluaran sudah dibatalkan atau tidak ditemukan.')
})

test('what a closing has counted stays, also when another tab has closed meanwhile', async () => {
  const { pos } = await testShop({ user: owner, expenses: [{ id: 'EXP-1', amount: 5000, cashierNik: owner.nik }] })
  mountPage()
  openExpenseModal()
  // Copies from before the closing, put back afterwards to imitate a tab that hasn't heard of it.
  // The list in memory then shows no closing, and only the stored record can refuse the void.
  const unaware = pos.expenses.map((expense) => ({ ...expense }))
  await klerkRepository.saveClosing(0)
  pos.expenses = unaware
  // Called directly, past the check and the question in voidExpenseFromUI, so that the refusal has
  // to come from the write itself.
  expect(await executeVoidExpense('EXP-1', owner)).toBe(false)
  expect(toastText()).toContain('sudah dihitung dalam closing')
  expect(await stored('expenses')).toMatchObject([{ status: 'ACTIVE' }])

  // After the reload the list in memory knows of the closing too, so the button is gone and the
  // void is refused before it is confirmed.
  await reloadShop()
  click('expense-tab-btn-history')
  expect(textOf('expense-history-container')).not.toContain('Batalkan')
  await voidExpenseFromUI('EXP-1')
  expect(toastText()).toContain('sudah dihitung dalam closing')
})
