/*
 * Opens the till's dialogs by key, button or global call and types at once, without choosing a
 * field first. The keys must land in the field that the dialog is meant for, while its input mode
 * keeps the screen keyboard away until a finger touches it. Three more tests follow what happens
 * to a value already in the field, or to digits typed in quick succession. The helpers at the end
 * bring the shop into the state that a certain dialog needs.
 */
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { scanAtPace, typeKeys } from '../../../test/support/keyboard.js'
import { click, element, fieldValue, mountPage, press } from '../../../test/support/page.js'
import { scan } from '../../../test/support/selling.js'
import { cashier, kopi, member, owner, stored, testShop } from '../../../test/support/shop.js'
import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { closeModal } from './overlays.js'

const debt = { id: 'KSB-1', memberName: 'Rina', memberPhone: member.phone, principalAmount: 50_000, date: '2026-01-05' }

// What an opener returns is ignored. An array just runs its calls from left to right, so the scan
// comes before F12.
test.each<[string, () => unknown, string]>([
  ['the checkout', () => [scan(kopi), press('F12')], 'cash-received-input'],
  ['the search of all products', () => press('F1'), 'find-product-query'],
  ['a return', () => press('F3'), 'vel-retur-invoice-input'],
  ['a count of the stock', () => press('F6'), 'so-product-search'],
  ['a receipt of goods', () => press('F7'), 'lpb-product-search'],
  ['the closing', () => press('F8'), 'klerk-input-nominal'],
  ['an expense', () => callGlobal('openVelModal', 'vel-modal-expense'), 'vel-expense-amount'],
  ['cash for the safe', () => callGlobal('openVelModal', 'vel-modal-cashdrop'), 'vel-cashdrop-amount'],
  ['a new product of the master data', openNewProduct, 'vel-prod-name'],
  ['the scanner test', () => press('F11'), 'scanner-test-input'],
  ['an instalment', openInstalment, 'vel-kasbon-pay-amount'],
  ['the search of members', () => click('btn-select-member'), 'member-search-input'],
  ['a new member', () => callGlobal('openMemberModal', 'register'), 'member-reg-name'],
  [
    'a new member in the back office',
    () => openFromMenu('vel-modal-member', 'openVelMemberForm'),
    'vel-member-input-name',
  ],
  ['a new employee', () => openFromMenu('vel-modal-staff', 'switchStaffModalTab', 'form'), 'vel-staff-name'],
  ['an employee in the settings', () => callGlobal('openEmployeeModal'), 'emp-form-name'],
  ['the own PIN', () => callGlobal('openVelModal', 'vel-modal-pin'), 'vel-self-pin-old'],
  ['a new product', () => callGlobal('openProductModal'), 'product-form-name'],
  ['an older receipt of goods', () => callGlobal('openMutationModal'), 'legacy-lpb-product-search'],
  ['an older repacking', () => callGlobal('openRepackModal', kopi.id), 'repack-source-qty'],
  ['an approval', askForApproval, 'auth-supervisor-pin'],
  ['the sign-in', askForSignIn, 'login-employee-pin'],
  ['the opening of a shift', askForShift, 'step2-initial-cash'],
])('%s takes the first key, and brings no screen keyboard before a tap', async (_, open, id) => {
  await testShop({ user: owner, members: [member], kasbonRecords: [debt] })
  mountPage()
  open()
  typeKeys('75')
  // Digits suit names, amounts and PINs alike. The pattern allows for text in front of them, but a
  // lost first key would leave 5 without its 7.
  expect(fieldValue(id)).toMatch(/75$/)

  const field = element(id)
  // Read before the tap, because the tap changes it. Afterwards it just has to be something other
  // than `none`, as fields may differ in the keyboard they ask for.
  const held = field.inputMode
  field.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  expect([held, field.inputMode === 'none']).toEqual(['none', false])
})

test('the tap that brings the screen keyboard leaves a proposed amount to be typed over', async () => {
  await testShop({ user: owner, kasbonRecords: [debt] })
  mountPage()
  openInstalment()
  // This has to be a real click: a dispatched event, as in the test above, doesn't make the
  // browser place the caret. With the proposed 50.000 still selected, 2000 replaces it and reads
  // 2.000.
  await userEvent.click(element('vel-kasbon-pay-amount'))
  // The browser ends the selection after the click.
  await new Promise((resolve) => setTimeout(resolve))
  typeKeys('2000')
  expect(fieldValue('vel-kasbon-pay-amount')).toBe('2.000')
})

test('a search that the last visit has left is replaced by the next one', async () => {
  await testShop({ user: owner, products: [kopi] })
  mountPage()
  // The second round is the one that counts: `gula` is left in the search, and keys added to it
  // would give `gulakopi`.
  for (const typed of ['gula', 'kopi']) {
    callGlobal('openVelModal', 'vel-modal-repack')
    typeKeys(typed)
    expect(fieldValue('repack-origin-search')).toBe(typed)
    closeModal('vel-modal-repack')
  }
})

test('the change is that of the whole amount, typed in a hurry', async () => {
  // Both prices are set, so the sale comes to 30.000 whichever of them it reads, and 150.000
  // leaves a change of 120.000. A digit lost on the way would alter both stored amounts.
  await testShop({ products: [{ ...kopi, price: 30_000, priceA: 30_000 }] })
  mountPage()
  scan(kopi)
  press('F12')
  await scanAtPace('150000', { gapMs: 60 }, async () => {})
  await expect.poll(() => stored('transactions')).toMatchObject([{ cashTendered: 150_000, changeAmount: 120_000 }])
})

function openFromMenu(dialog: string, then: 'openVelMemberForm' | 'switchStaffModalTab', tab?: string) {
  callGlobal('openVelModal', dialog)
  if (then === 'openVelMemberForm') callGlobal(then)
  else callGlobal(then, tab)
}

function openNewProduct() {
  callGlobal('openVelModal', 'vel-modal-products')
  click('prod-tab-btn-form')
}

/**
 * The selector names no debt, so it relies on the shop having been given just one.
 */
function openInstalment() {
  callGlobal('openVelModal', 'vel-modal-kasbon')
  click('[data-pos-action="kasbon-open-pay"]')
}

/**
 * The product is scanned while the owner is signed in; the cashier takes over before F5, which
 * then asks for a supervisor's PIN. The copy keeps changes to the user out of the shared
 * `cashier`.
 */
function askForApproval() {
  scan(kopi)
  pos.currentUser = { ...cashier }
  press('F5')
}

/**
 * The same F12 that opens the checkout leads to the PIN field when nobody is signed in, and to the
 * initial cash when there is no active shift.
 */
function askForSignIn() {
  pos.saveCurrentUser(null)
  localStorage.setItem('drovi_pos_last_active_nik', owner.nik)
  press('F12')
}

function askForShift() {
  pos.activeShift = null
  press('F12')
}
