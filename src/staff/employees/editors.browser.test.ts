/*
 * Drives the two staff editors, the dialog in the menu and the form in the settings, on a mounted
 * page with a test shop behind it. The tests click, fill in and approve as a given employee, then
 * compare the toast, the page and `pos.employees`. Saving is asynchronous, so outcomes are polled
 * for. Where a change must have been stored and not only held in memory, the shop is reloaded
 * before the comparison. Much of it is about whose approval a change needs.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import {
  answerConfirm,
  approveAs,
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { storedPin } from '../../../test/support/pins.js'
import {
  cashier,
  failNextWrite,
  owner,
  reloadShop,
  STORE_ID,
  shiftOf,
  stored,
  storeHead,
  testShop,
} from '../../../test/support/shop.js'
import { deployment } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { getOwnerFallbackPins } from '../owner_pin.js'
import type { EmployeeForm } from './employee_rules.js'
import { employeeModalWidget } from './employee_widget.js'
import { deleteEmployee, openEmployeeModal, restoreEmployee } from './settings_editor.js'
import { editVelStaff } from './staff_dialog.js'

/**
 * Searches `pos.employees` anew on each call, so it also works inside a poll and after a reload
 * has replaced the list.
 */
const employee = (nik: string) => pos.employees.find((each) => each.nik === nik)
/**
 * The action alone would match the button of each employee in the list, so the NIK picks one.
 */
const control = (action: string, nik: string) => `[data-pos-action="${action}"][data-emp-nik="${nik}"]`

async function openStaff(user = owner): Promise<void> {
  await testShop({ user })
  mountPage()
  callGlobal('openVelModal', 'vel-modal-staff')
  // Anybody but the owner has to be approved to get into the dialog. The comparison is by
  // identity, so a test that means the owner must pass `owner` itself and not a copy.
  if (user !== owner) await approveAs(owner)
}

test('a new employee gets the rights of the role and the switches, once, and only when it is stored', async () => {
  await openStaff()
  click('btn-vel-staff-add')
  fill('vel-staff-name', 'Tono <b>')
  fill('vel-staff-pin', '12345678')
  click('[data-vel-staff-role="KEPALA TOKO"]')
  // Clicked after the role, because choosing a role writes all switches anew. This one switch
  // stands for two rights, so both `canVoid` and `canRetur` are expected to be false below.
  click('vel-perm-void-retur')
  // Only the next write fails, so the same form can be saved by the second click.
  failNextWrite()
  click('btn-vel-staff-save')
  await expect.poll(toastText).toContain('Data tidak tersimpan')
  // The failed employee must not stay in memory either, or the list would show somebody whom a
  // reload loses.
  expect(employee('1003')).toBeUndefined()

  click('btn-vel-staff-save')
  // Called while the save from the click is still running. The toast must nevertheless be that of
  // a single addition.
  callGlobal('saveVelEmployee')
  await expect.poll(toastText).toBe('🎉 Karyawan baru "Tono <b>" berhasil ditambahkan!')
  // The name has a tag in it on purpose: it must come out as text. The 9 are the rights that have
  // a switch.
  expect(textOf('vel-staff-list-container')).toContain('Tono <b> KEPALA TOKO NIK 1003 · 6 dari 9 hak akses')
  await reloadShop()
  const rights = { canVoid: false, canRetur: false, canKasbon: true }
  // The PIN is compared in its stored form, not as the digits that were typed.
  expect(employee('1003')).toMatchObject({ ...rights, storeId: STORE_ID, pin: storedPin('12345678') })
  expect(pos._employeesDirty).toBe(true)
})

test("an edit outlasts the owner's approval, keeps the PIN and counts at once for who is signed in", async () => {
  await openStaff(cashier)
  click(control('edit-vel-staff', cashier.nik))
  // An existing employee's PIN field starts empty, and saving it empty keeps the PIN, as the last
  // line of the test checks. The NIK cannot be edited in this dialog.
  expect([fieldValue('vel-staff-pin'), element('vel-staff-nik').matches(':read-only')]).toEqual(['', true])
  click('vel-perm-kasbon')
  click('btn-vel-staff-save')
  // The approval that opened the dialog does not cover the save, which asks again.
  await approveAs(owner)
  await expect.poll(toastText).toBe('👤 Data karyawan "Sari" berhasil diperbarui!')
  // The cashier is the one signed in, so the new right has to reach `currentUser` without another
  // sign-in.
  expect(pos.currentUser).toMatchObject({ canKasbon: true, pin: storedPin(cashier.pin) })
})

test("the owner's new PIN replaces every copy and goes to the backend", async () => {
  await openStaff()
  const send = vi.fn()
  // Stubbed before the save, so that the call is caught and its arguments can be compared.
  vi.stubGlobal('syncStorePinToCloud', send)
  click(control('edit-vel-staff', owner.nik))
  fill('vel-staff-pin', '97531')
  click('btn-vel-staff-save')
  await approveAs(owner)
  await expect.poll(toastText).toContain('berhasil diperbarui')
  // Goes out once and as typed, while the copies on the device are compared in their stored form.
  expect(send).toHaveBeenCalledExactlyOnceWith(null, STORE_ID, '97531', null)
  await reloadShop()
  // Four copies are expected: the one in the owner's record and three fallback PINs.
  expect([employee(owner.nik)?.pin, ...getOwnerFallbackPins()]).toEqual(Array(4).fill(storedPin('97531')))
})

test('a cashier with the example PIN is warned of, and can be deactivated', async () => {
  await testShop({ user: owner, employees: [owner, { ...cashier, pin: deployment.defaultCashierPin }] })
  mountPage()
  callGlobal('openVelModal', 'vel-modal-staff')
  expect(textOf('vel-staff-list-container')).toContain('Akun kasir ber-PIN bawaan')
  click(control('delete-vel-staff', cashier.nik))
  expect(await answerConfirm('yes')).toBe('Apakah Anda yakin ingin menonaktifkan akun karyawan Sari (NIK: 1001)?')
  await expect.poll(() => textOf('vel-staff-count-badge')).toBe('1 Personil')
  // Deactivating keeps the record and only marks it. The restore below depends on that, while the
  // count of staff drops from 2 to 1 at once.
  expect(employee(cashier.nik)).toMatchObject({ isActive: false, status: 'INACTIVE' })

  await restoreEmployee(cashier.nik)
  expect(textOf('badge-employees-count')).toBe('2 Karyawan')
})

// Being signed in as the owner is not enough to change the owner's PIN: the present PIN has to be
// entered, in either editor.
test.for([
  ["the owner's PIN in the menu", () => editVelStaff(owner.nik), 'vel-staff-pin', 'btn-vel-staff-save'],
  ["the owner's PIN in the settings", () => openEmployeeModal(owner.nik), 'emp-form-pin', 'btn-save-employee-submit'],
] as const)('at a till that the owner has left signed in, nobody changes %s', async ([, edit, pinField, save]) => {
  await openStaff()
  await edit()
  fill(pinField, '9999')
  click(save)
  // 9999 is what was just typed into the form. It must not approve its own storing.
  await expect(approveAs({ ...owner, pin: '9999' })).rejects.toThrow('khusus otorisasi OWNER')
  // The refused approval is still open, so it is cancelled before the record is compared.
  click('[data-pos-action="cancel-supervisor-auth"]')
  expect(employee(owner.nik)?.pin).toEqual(storedPin(owner.pin))
})

test('one more owner takes the PIN of the present one, and another name for her takes none', async () => {
  await openStaff()
  click(control('edit-vel-staff', storeHead.nik))
  // Making somebody an owner needs the approval even though the owner is signed in.
  click('[data-vel-staff-role="OWNER"]')
  click('btn-vel-staff-save')
  await approveAs(owner)
  await expect.poll(() => employee(storeHead.nik)?.role).toBe('OWNER')
  click(control('edit-vel-staff', owner.nik))
  fill('vel-staff-name', 'Budi Santoso')
  click('btn-vel-staff-save')
  // No approval is answered here. If the new name asked for one, the save would wait and this poll
  // would run out.
  await expect.poll(() => employee(owner.nik)?.name).toBe('Budi Santoso')
})

describe('a store head who manages the staff', () => {
  const manager = { ...storeHead, canManageEmployees: true }
  // Has the right to manage staff but is inactive, so restoring this employee would bring back a
  // second manager.
  const dismissed = { ...manager, nik: '1005', isActive: false, status: 'INACTIVE' } as const
  const asNewStaff = (fields: object) => saveAs(null, { nik: '1009', name: 'Tono', pin: '3333', ...fields })

  // Calls the widget without the form, so that the rule is tested at the save and not at the page.
  // `editingNik` tells an edit from a new employee and stays on the shared widget, so it is set
  // before each save.
  function saveAs(editingNik: string | null, form: EmployeeForm) {
    employeeModalWidget.editingNik = editingNik
    return employeeModalWidget.saveEmployee(form)
  }

  beforeEach(async () => {
    await testShop({ user: manager, employees: [owner, cashier, manager, dismissed] })
    mountPage()
  })

  // Each case would touch the owner's record, make an owner or somebody with all rights, or change
  // who manages the staff.
  test.for<[string, () => unknown]>([
    ["the owner's PIN", () => saveAs(owner.nik, { nik: owner.nik, name: 'Budi', role: 'OWNER', pin: '9999' })],
    ['another owner', () => asNewStaff({ role: 'OWNER' })],
    ['an owner by an older name', () => asNewStaff({ role: 'cos' })],
    ['somebody above all rights', () => asNewStaff({ role: 'SUPER_ADMIN' })],
    [
      'another manager of the staff',
      () => saveAs(cashier.nik, { ...cashier, permissions: { canManageEmployees: true } }),
    ],
    ["a manager's return", () => restoreEmployee(dismissed.nik)],
    ["a manager's dismissal", () => employeeModalWidget.deleteEmployee(manager.nik, true)],
  ])('stores without the owner not %s', async ([, change]) => {
    // A deep copy, because a change made within the records would otherwise show on both sides of
    // the comparison.
    const before = structuredClone(pos.employees)
    await change()
    expect(toastText()).toContain('hanya bisa diubah oleh OWNER')
    // The list in memory must be the same in its order too; in the stored one, order does not
    // count.
    expect([pos.employees, await stored('employees')]).toEqual([before, expect.arrayContaining(before)])
  })

  test.for([
    ['menu', () => editVelStaff(owner.nik), 'vel-staff-pin', 'btn-vel-staff-save'],
    ['settings', () => openEmployeeModal(owner.nik), 'emp-form-pin', 'btn-save-employee-submit'],
  ] as const)("needs the owner's PIN for the owner's record in the %s", async ([, edit, pinField, save]) => {
    callGlobal('openVelModal', 'vel-modal-staff')
    await edit()
    fill(pinField, '9999')
    // `onLine` is read-only, so its getter is replaced. With the browser reported as offline, the
    // approval must still tell the manager from the owner.
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    click(save)
    await expect(approveAs(manager)).rejects.toThrow('khusus otorisasi OWNER')
    expect(employee(owner.nik)?.pin).toEqual(storedPin(owner.pin))
    // The manager's refusal did not end the request, so the owner can still answer it and the
    // waiting save goes through.
    await approveAs(owner)
    await expect.poll(toastText).toContain('berhasil diperbarui')
    expect(employee(owner.nik)?.pin).toEqual(storedPin('9999'))
  })

  test('edits everybody else without a question', async () => {
    callGlobal('openVelModal', 'vel-modal-staff')
    click(control('edit-vel-staff', cashier.nik))
    fill('vel-staff-pin', '4444')
    click('btn-vel-staff-save')
    // Reached without any approval, which is the point: the PIN of a plain cashier is the
    // manager's to change.
    await expect.poll(toastText).toContain('berhasil diperbarui')
    expect(employee(cashier.nik)?.pin).toEqual(storedPin('4444'))
  })
})

test('a cashier keeps their NIK until their shift is closed', async () => {
  await testShop({ user: owner, shift: shiftOf(cashier) })
  mountPage()
  await openEmployeeModal(cashier.nik)
  fill('emp-form-nik', '1007')
  click('btn-save-employee-submit')
  await expect.poll(toastText).toContain('Tutup shift dulu (F8)')
  // The form stays open with what was typed, and nobody has been stored under the new NIK.
  expect([isVisible('modal-employee-form'), employee('1007')]).toEqual([true, undefined])
})

test("the settings' editor changes a NIK on one approval", async () => {
  await testShop()
  mountPage()
  await openEmployeeModal(storeHead.nik)
  // Asked for when the editor opens. The save further down goes through without a second one.
  await approveAs(owner)
  expect(textOf('employee-modal-title')).toBe('Edit Karyawan (Dewi)')
  fill('emp-form-nik', '1007')
  fill('emp-form-shift', 'Shift 3')
  click('btn-save-employee-submit')
  await expect.poll(() => isVisible('modal-employee-form')).toBe(false)
  await reloadShop()
  // The record under the new NIK takes over the PIN and the rights, not only the fields that were
  // changed.
  expect(employee('1007')).toMatchObject({ shift: 'Shift 3', pin: storedPin(storeHead.pin), canWasteStock: true })
  // The old NIK is not removed but stays as an inactive record.
  expect(employee(storeHead.nik)?.isActive).toBe(false)
})

test('the owner cannot be deleted, and a cashier restores nobody', async () => {
  await testShop()
  mountPage()
  await deleteEmployee(owner.nik)
  await approveAs(owner)
  await answerConfirm('yes')
  await expect.poll(toastText).toBe('❌ Akun Owner (PIC) tidak dapat dihapus!')
  // The approval given for the deletion does not carry over to this next action.
  await restoreEmployee(storeHead.nik)
  expect(toastText()).toBe('Akses ditolak: pemulihan karyawan memerlukan otorisasi Owner.')
})
