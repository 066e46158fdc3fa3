/*
 * Drives the approval dialog in a mounted page, from the request to the callback that an approval
 * releases. `approveAs` plays the official: it gives back the prompt that was shown, or rejects
 * with the message of a refusal. The tests follow one pending request through wrong PINs,
 * cancelling, replacing and chaining, and then look at owners without a PIN and at the censor on
 * money figures.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import {
  approveAs,
  click,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { storedPin } from '../../../test/support/pins.js'
import { cashier, owner, reloadShop, storeHead, testShop } from '../../../test/support/shop.js'
import { hasRight, withRight } from '../../shell/rights.js'
import { resetFinancialsTempUnlock, toggleFinancialCensorWithAuth } from './financial_censor.js'
import { requestOwnerPin, requestSupervisorAuth } from './supervisor_dialog.js'

const VOID = { action: 'VOID_ITEM', prompt: 'Hapus Kopi A' } as const

test('a wrong PIN keeps the request open, the right one runs it once for the official', async () => {
  await testShop()
  mountPage()
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const run = vi.fn()
  await withRight(VOID, run)
  // `withRight` has resolved although nobody has approved yet: it doesn't wait for the PIN, which
  // is why the test can go on to type one.
  expect(document.activeElement?.id).toBe('auth-supervisor-pin')

  // The cashier's PIN is typed under the store head's name, so the refusal has to name the store
  // head.
  await expect(approveAs({ ...storeHead, pin: cashier.pin })).rejects.toThrow(
    'PIN Pejabat untuk Dewi (KEPALA TOKO) salah!',
  )
  expect(run).not.toHaveBeenCalled()

  expect(await approveAs(storeHead)).toBe(VOID.prompt)
  // The outer array has one entry, so this also proves that there was a single call.
  expect(run.mock.calls).toMatchObject([[{ nik: storeHead.nik }]])
  expect(toastText()).toBe('Otorisasi disetujui oleh KEPALA TOKO - Dewi ✅')
  expect([isVisible('modal-supervisor-auth'), fieldValue('auth-supervisor-pin')]).toEqual([false, ''])
})

test('a request that was cancelled, dismissed or replaced never runs', async () => {
  await testShop()
  mountPage()
  const [dropped, last] = [vi.fn(), vi.fn()]
  await withRight(VOID, dropped)
  click('[data-pos-action="cancel-supervisor-auth"]')
  await withRight(VOID, dropped)
  // Something is typed first, so that the empty field below shows that closing wipes it.
  fill('auth-supervisor-pin', owner.pin)
  press('Escape')
  expect(fieldValue('auth-supervisor-pin')).toBe('')
  await withRight(VOID, dropped)
  // Replaces the request above, which is still open. The callback stands before the description
  // here: the two are told apart by type, not by place.
  requestSupervisorAuth('KASBON', last, 'Kasbon')

  expect(await approveAs(owner)).toBe('Kasbon')
  expect([dropped.mock.calls.length, last.mock.calls.length]).toEqual([0, 1])
})

test('an approval may ask for the next one', async () => {
  await testShop()
  mountPage()
  const run = vi.fn()
  // The second request is made inside the callback of the first. That works because the dialog is
  // closed and the first request forgotten before the callback runs; closing afterwards would drop
  // the new one.
  await withRight(VOID, () => withRight({ action: 'CASH_DROP', prompt: 'Setor' }, run))
  await approveAs(storeHead)
  expect(await approveAs(owner)).toBe('Setor')
  expect(run).toHaveBeenCalledOnce()
})

test("without a line, no PIN is called wrong where the device doesn't know the owner's", async () => {
  const { pos } = await testShop()
  mountPage()
  await pos.saveRecords({ employees: [{ ...owner, pin: '' }] })
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  // Not awaited, as the promise settles only on an approval or when the request is dropped, and
  // neither happens here.
  void requestOwnerPin('Keluar')
  await expect(approveAs({ ...owner, pin: '135790' })).rejects.toThrow('belum dikenal di perangkat ini')
})

test('the store PIN becomes that of an owner who has none', async () => {
  const { pos } = await testShop()
  mountPage()
  await pos.saveRecords({ employees: [{ ...owner, pin: '' }] })
  await withRight(VOID, () => {})
  await approveAs(owner)
  expect(pos.employees[0]?.pin).toEqual(storedPin(owner.pin))
  // Looks at the settings after a reload, so a PIN that was merely held in memory would not pass.
  expect((await reloadShop()).pos.settings.supervisorPin).toEqual(storedPin(owner.pin))
})

test('an owner lifts the censor on money figures for a cashier, who can put it back', async () => {
  await testShop()
  mountPage()
  // The unlock lives in the module and outlasts this test, so it is cleared even when an assertion
  // fails.
  onTestFinished(resetFinancialsTempUnlock)
  toggleFinancialCensorWithAuth()
  // The PIN is right but the role lacks this permission. The request stays open, and the owner can
  // answer it next.
  await expect(approveAs(storeHead)).rejects.toThrow('tidak memiliki izin')
  await approveAs(owner)
  expect([hasRight('VIEW_FINANCIALS'), textOf('btn-toggle-financial-censor')]).toEqual([true, 'Kunci Sensor'])

  toggleFinancialCensorWithAuth()
  expect([hasRight('VIEW_FINANCIALS'), textOf('btn-toggle-financial-censor')]).toEqual([false, 'Buka Sensor Angka'])
})
