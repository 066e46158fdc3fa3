/*
 * Drives the own-PIN dialog on a mounted page, mostly through its fields and button, and then
 * compares every place that holds the PIN. Those are the session's user, the staff list and the
 * store's fallback copies of the owner's PIN. The cases cover success, a reload, a power cut, a
 * refused write and refused input.
 */
import { expect, test } from 'vitest'
import { click, element, fieldValue, fill, isVisible, mountPage, press, toastText } from '../../../test/support/page.js'
import { cashier, failNextWrite, owner, reloadShop, testShop, withPowerCut } from '../../../test/support/shop.js'
import { type EmployeeRecord, pinMatches } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { getOwnerFallbackPins } from '../owner_pin.js'
import { openPinModal, saveSelfPin } from './own_pin_dialog.js'

async function openDialog(user: EmployeeRecord | null) {
  await testShop({ user })
  mountPage()
  openPinModal()
}

function submit(old: string, fresh: string, confirm = fresh): void {
  fill('vel-self-pin-old', old)
  fill('vel-self-pin-new', fresh)
  fill('vel-self-pin-confirm', confirm)
  click('vel-self-pin-submit-btn')
}

/**
 * Reads the store at each call, so the same expression can be asked again after a reload.
 */
const ownCopies = ({ nik }: EmployeeRecord) => [
  pos.currentUser?.pin,
  pos.employees.find((each) => each.nik === nik)?.pin,
]
const areAll = (pin: string, copies: unknown[]) => copies.every((copy) => pinMatches(pin, copy))

// The second column is the PIN the store's fallback copies must hold afterwards: a cashier's
// change leaves them at the owner's PIN, the owner's own change moves them too.
test.each([
  [cashier, owner.pin],
  [owner, '975310'],
])('the new PIN of $name holds at once and after a reload', async (user, storePin) => {
  await openDialog(user)
  submit(user.pin, '975310')
  await expect.poll(toastText).toBe('🔐 PIN Anda berhasil diperbarui!')
  expect([isVisible('vel-modal-pin'), fieldValue('vel-self-pin-new')]).toEqual([false, ''])
  expect(areAll('975310', ownCopies(user))).toBe(true)
  await reloadShop()
  expect([areAll('975310', ownCopies(user)), areAll(storePin, getOwnerFallbackPins())]).toEqual([true, true])
})

test.each([cashier, owner])('the new PIN of $name outlasts a power cut', async (user) => {
  await openDialog(user)
  // Calls the save directly, without the form. The repetition is left out and so defaults to the
  // new PIN.
  await withPowerCut(() => saveSelfPin(user.pin, '975310'))
  expect(areAll('975310', [...ownCopies(user), ...(user === owner ? getOwnerFallbackPins() : [])])).toBe(true)
})

test('Enter leads on to the new PIN and its repetition, and then saves', async () => {
  await openDialog(cashier)
  for (const [field, pin] of Object.entries({ old: cashier.pin, new: '975310', confirm: '975310' })) {
    // Focus is checked before each field is filled, so the first two presses of Enter have to move
    // it on, and the third has to save.
    await expect.element(element(`vel-self-pin-${field}`)).toHaveFocus()
    fill(`vel-self-pin-${field}`, pin)
    press('Enter')
  }
  await expect.poll(toastText).toBe('🔐 PIN Anda berhasil diperbarui!')
})

test('a refused write leaves the old PIN everywhere', async () => {
  await openDialog(owner)
  // The staff list is written before any other copy, so when that write fails, neither the session
  // nor the fallback copies may have changed.
  failNextWrite('employees')
  submit(owner.pin, '975310')
  await expect.poll(toastText).toContain('Data tidak tersimpan')
  expect(areAll(owner.pin, [...ownCopies(owner), ...getOwnerFallbackPins()])).toBe(true)
})

// In the first row the old PIN is wrong, in the second 5679 doesn't repeat 5678. Both faults ask
// for retyping, so the field at fault is emptied as well as focused.
test.each([
  ['9999', '5678', 'vel-self-pin-old'],
  [cashier.pin, '5679', 'vel-self-pin-confirm'],
])('with the old PIN %s and the repetition %s, #%s is typed anew', async (old, confirm, field) => {
  await openDialog(cashier)
  submit(old, '5678', confirm)
  await expect.poll(() => fieldValue(field)).toBe('')
  expect(element(field)).toHaveFocus()
})

test('with nobody signed in there is nothing to submit', async () => {
  await openDialog(null)
  expect([isVisible('vel-self-pin-no-user'), isVisible('vel-self-pin-submit-btn')]).toEqual([true, false])
})
