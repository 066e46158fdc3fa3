/*
 * Checks who may start a guarded action: the employee with the right at once, others through a
 * supervisor, and nobody where none can be asked. `signIn` sets the user before the page is
 * mounted, and the supervisor dialog is replaced by a stubbed global, which `withRight` looks up
 * at the moment of the call.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { mountPage, toastText } from '../../test/support/page.js'
import { cashier, owner, storeHead, testShop } from '../../test/support/shop.js'
import type { EmployeeRecord } from '../domain/index.js'
import { callGlobal } from '../globals.js'
import { type Guard, hasRight, withRight } from './rights.js'

const CASH_DROP: Guard = { action: 'CASH_DROP', prompt: 'Otorisasi Tarik Kas', refusal: 'Akses ditolak' }

async function signIn(user: EmployeeRecord | null): Promise<void> {
  await testShop({ user })
  mountPage()
}

afterEach(() => vi.unstubAllGlobals())

test('an employee with the right is the approver, and the run is waited for', async () => {
  await signIn(storeHead)
  const approvers: string[] = []
  // The push happens only after an `await`, so the list is filled in time because `withRight`
  // waits for the run.
  await withRight(CASH_DROP, async ({ nik }) => approvers.push(await Promise.resolve(nik)))
  expect(approvers).toEqual([storeHead.nik])
})

test.each([
  ['a cashier', cashier],
  ['nobody', null],
])('for %s nothing runs until a supervisor has approved', async (_who, user) => {
  await signIn(user)
  const [ask, run] = [vi.fn(), vi.fn()]
  vi.stubGlobal('requestSupervisorAuth', ask)
  // This must resolve although the stub never answers; waiting for the supervisor would hang here.
  await withRight(CASH_DROP, run)
  expect(ask).toHaveBeenCalledExactlyOnceWith('CASH_DROP', 'Otorisasi Tarik Kas', expect.any(Function))
  expect(run).not.toHaveBeenCalled()
  // The third argument is the callback for the approval, and whoever is passed to it becomes the
  // approver.
  ask.mock.lastCall?.[2](owner)
  expect(run).toHaveBeenCalledExactlyOnceWith(owner)
})

test('where no supervisor can be asked, the action is refused', async () => {
  await signIn(cashier)
  vi.stubGlobal('requestSupervisorAuth', undefined)
  const run = vi.fn()
  await withRight(CASH_DROP, run)
  expect([toastText(), run.mock.calls]).toEqual(['Akses ditolak', []])
})

test('unlocked money figures count as the right to see them, and as no other', async () => {
  await signIn(cashier)
  expect(hasRight('VIEW_FINANCIALS')).toBe(false)
  vi.stubGlobal('isCurrentUserAuthorizedForFinancials', () => true)
  expect([hasRight('VIEW_FINANCIALS'), hasRight('MANAGE_EMPLOYEES')]).toEqual([true, false])
})

test.each([
  ['menyimpan atau mengubah produk', () => callGlobal('handleSaveProductForm')],
  ['mengelola master produk', () => callGlobal('saveVelProduct')],
  ['manajemen karyawan', () => callGlobal('saveVelEmployee')],
  ['menghapus karyawan', () => callGlobal('deleteVelStaff', storeHead.nik)],
])('a refusal names what was tried: %s', async (tried, act) => {
  await signIn(cashier)
  vi.stubGlobal('requestSupervisorAuth', undefined)
  await act()
  // The fallback text of `withRight` goes on differently after 'Akses ditolak:', so each of these
  // handlers must bring its own refusal.
  expect(toastText()).toContain(`Akses ditolak: ${tried} memerlukan`)
})
