/*
 * Types into the till's dialogs, leaves them in different ways and checks whether the typed text
 * is back at the next opening. Escape, a dialog on top and a repeated opening must keep a draft;
 * the ✕, a save and the next sign-in must end it. The tables run the same steps over plain
 * dialogs, over forms that a dialog opens with again, and over forms about one record, whose
 * drafts wait behind that record's button. The single tests at the end cover a saved closing, a
 * second expense, and debts and receipts that must not mix.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { click, element, fieldValue, fill, isVisible, mountPage, press, toastText } from '../../../test/support/page.js'
import { cashier, gula, kopi, member, owner, stored, testShop } from '../../../test/support/shop.js'
import { callGlobal } from '../../globals.js'
import { ensurePosLandingView } from '../frame/landing_view.js'

/**
 * The id may stand in any of three attributes, so one helper finds the button of a debt, a member
 * or a product.
 */
const button = (action: string, id: string) =>
  `[data-pos-action="${action}"]:is([data-kasbon-id="${id}"], [data-member-id="${id}"], [data-product-id="${id}"])`

// The shop is awaited before the page is mounted. Both receipts hold the same line of 3 pieces, so
// a return of 2 fits either of them, and their forms have the same first checkbox.
beforeEach(async () => {
  await testShop({
    user: owner,
    products: [kopi, gula],
    members: [member],
    transactions: ['TRX-1', 'TRX-2'].map((id) => ({
      id,
      items: [{ ...kopi, productId: kopi.id, qty: 3, price: 5000, subtotal: 15_000 }],
    })),
    kasbonRecords: [
      { id: 'JOKO', memberName: 'Joko', memberPhone: '0857111222', principalAmount: 70_000 },
      { id: 'TINI', memberName: 'Tini', memberPhone: '0812333444', principalAmount: 30_000 },
    ],
  })
  mountPage()
})

// Amounts are written as the field shows them, with the dot for thousands, because what is read
// back is compared with this very text.
describe.each([
  ['vel-modal-klerk', { 'klerk-input-nominal': '500.000', 'klerk-input-notes': 'Laci 2' }],
  ['vel-modal-expense', { 'vel-expense-amount': '15.000', 'vel-expense-notes': 'Es batu' }],
  ['vel-modal-cashdrop', { 'vel-cashdrop-amount': '200.000', 'vel-cashdrop-notes': 'Ke brankas' }],
  ['vel-modal-profile', { 'vel-profile-tagline': 'Dekat dan hemat' }],
  ['vel-modal-qris', { 'vel-qris-merchant-name': 'TOKO MAJU' }],
  ['vel-modal-discount-tax', { 'vel-dt-disc-value': '7', 'vel-dt-tax-percent': '11' }],
])('what is typed in %s', (dialog, typed) => {
  const open = () => callGlobal('openVelModal', dialog)
  const shown = () => Object.fromEntries(Object.keys(typed).map((field) => [field, fieldValue(field)]))

  // The dialog has to be open before anything is typed: a draft is what differs from the values
  // that the form was filled with.
  beforeEach(() => {
    open()
    for (const [field, text] of Object.entries(typed)) fill(field, text)
  })

  test('stays beneath another dialog, after Escape and when its key is pressed again', () => {
    press('F10')
    press('Escape')
    // The first Escape may close just the report on top. The dialog beneath stays open with its
    // text, so the next opening meets a dialog that is already shown.
    expect([isVisible('vel-modal-report'), isVisible(dialog), shown()]).toEqual([false, true, typed])
    open()
    expect(shown()).toEqual(typed)
    press('Escape')
    expect(isVisible(dialog)).toBe(false)
    open()
    expect(shown()).toEqual(typed)
    // The wording is repeated from `STILL_UNSAVED`, which drafts.ts doesn't export. Whoever
    // changes it there has to change it here too.
    expect(toastText()).toBe('Isian yang belum disimpan masih ada di sini.')
  })

  // Escape alone would keep the draft, so in the second row it is `ensurePosLandingView` that has
  // to end it.
  test.each([
    ['is given up with the ✕', () => click(`#${dialog} header [data-pos-action="close-vel-modal"]`)],
    ['was left behind at the next sign-in', () => [press('Escape'), ensurePosLandingView()]],
  ])('is gone when it %s', (_, leave) => {
    leave()
    open()
    // A form may open with values of its own, so the test asks that the typed text is gone and not
    // that the field is empty.
    for (const [field, text] of Object.entries(typed)) expect(fieldValue(field)).not.toBe(text)
  })
})

/** Forms that the dialog opens with again. */
describe.each([
  ['vel-modal-repack', () => {}, { 'repack-qty-origin': '2', 'repack-qty-target': '80' }],
  ['vel-modal-retur', () => click('vel-retur-check-0'), { 'vel-retur-qty-0': '2' }],
])('the form of %s', (dialog, begin, typed) => {
  const open = () => callGlobal('openVelModal', dialog)
  const shown = () => Object.fromEntries(Object.keys(typed).map((field) => [field, fieldValue(field)]))
  // A field that isn't in the page counts as not shown, so this can be asked before `begin` has
  // brought the form up.
  const isFormShown = () => Object.keys(typed).every((field) => document.getElementById(field)?.checkVisibility())

  beforeEach(() => {
    open()
    begin()
    for (const [field, text] of Object.entries(typed)) fill(field, text)
  })

  test('stays as it was left by Escape or a click beside it', () => {
    press('Escape')
    expect(isVisible(dialog)).toBe(false)
    open()
    expect([isFormShown(), shown()]).toEqual([true, typed])
    expect(toastText()).toBe('Isian yang belum disimpan masih ada di sini.')
  })

  test('begins anew once it was given up', () => {
    click(`#${dialog} header [data-pos-action="close-vel-modal"]`)
    open()
    // The dialog may open without its form, and then there is nothing to compare until `begin` has
    // run.
    if (isFormShown()) expect(shown()).not.toEqual(typed)
    begin()
    for (const [field, text] of Object.entries(typed)) expect(fieldValue(field)).not.toBe(text)
  })
})

// Nothing closes the dialog in between: the second opening must neither go back to the list nor
// fill the name anew.
test('what is typed for a person stays when their dialog is asked for once more', () => {
  callGlobal('openVelModal', 'vel-modal-staff')
  click(`[data-pos-action="edit-vel-staff"][data-emp-nik="${cashier.nik}"]`)
  fill('vel-staff-name', 'Rina')
  callGlobal('openVelModal', 'vel-modal-staff')
  expect([isVisible('vel-staff-name'), fieldValue('vel-staff-name')]).toEqual([true, 'Rina'])
})

/**
 * An empty `search` stands for a dialog without one. Three rows pair the button for a new entry
 * with that of a stored record, the other two pair two stored records, so that neither kind takes
 * over the other's draft.
 */
const RECORD_FORMS: [dialog: string, search: string, field: string, buttons: [string, string]][] = [
  [
    'vel-modal-staff',
    '',
    'vel-staff-name',
    ['btn-vel-staff-add', `[data-pos-action="edit-vel-staff"][data-emp-nik="${cashier.nik}"]`],
  ],
  [
    'vel-modal-kasbon',
    'vel-kasbon-search',
    'vel-kasbon-pay-note',
    [button('kasbon-open-pay', 'JOKO'), button('kasbon-open-pay', 'TINI')],
  ],
  [
    'vel-modal-member',
    'vel-member-search-input',
    'vel-member-input-name',
    ['.search-line [data-pos-action="open-vel-member-form"]', button('open-vel-member-form', member.id)],
  ],
  [
    'vel-modal-products',
    'products-search-input',
    'vel-prod-name',
    ['prod-tab-btn-form', button('edit-vel-product', kopi.id)],
  ],
  [
    'vel-modal-products',
    'products-search-input',
    'vel-prod-price-a',
    [button('edit-vel-product', gula.id), button('edit-vel-product', kopi.id)],
  ],
]

describe.each(RECORD_FORMS)('what is typed for one record in %s', (dialog, search, field, [one, other]) => {
  const open = () => callGlobal('openVelModal', dialog)
  const isFormShown = () => document.getElementById(field)?.checkVisibility() ?? false

  // Each test starts after the form was left by Escape and the dialog opened again. 777 can be a
  // name, a note or a price, and is too short for a thousands dot that would change it.
  beforeEach(() => {
    open()
    if (search) fill(search, 'o')
    click(one)
    fill(field, '777')
    press('Escape')
    open()
  })

  test('waits behind its own button, also while another one is dealt with', () => {
    // Without a search field, `search &&` answers the empty string itself, so one expectation
    // serves all rows. No toast is due yet, as the form with the draft isn't on show.
    expect([isFormShown(), search && fieldValue(search), toastText()]).toEqual([false, '', ''])
    click(other)
    expect([fieldValue(field), toastText()]).not.toContain('777')
    fill(field, '888')
    press('Escape')
    open()
    click(one)
    expect([fieldValue(field), toastText()]).toEqual(['777', 'Isian yang belum disimpan masih ada di sini.'])
    // Text that was put back has to survive a second Escape. `beginDraftOf` notes the form's
    // values before it writes the draft into them, so 777 still counts as typed.
    press('Escape')
    open()
    click(other)
    expect(fieldValue(field)).toBe('888')
  })

  // Covers two states of a draft: put back into the open form when the ✕ is pressed, and waiting
  // behind its button when the next one signs in.
  test('is gone once it was given up, or somebody else has signed in', () => {
    click(one)
    click(`#${dialog} header [data-pos-action="close-vel-modal"]`)
    open()
    click(one)
    expect(fieldValue(field)).not.toBe('777')
    fill(field, '888')
    press('Escape')
    ensurePosLandingView()
    open()
    click(one)
    expect(fieldValue(field)).not.toBe('888')
  })
})

test('a closing that is saved begins the next one empty', async () => {
  press('F8')
  fill('klerk-input-nominal', 10_000)
  click('btn-submit-klerk')
  await expect.poll(() => stored('klerkHistory')).toHaveLength(1)
  // The save runs on after the click. Escape before the result is shown could leave a form that
  // the save hasn't emptied yet.
  await expect.poll(() => isVisible('klerk-result-section')).toBe(true)
  press('Escape')
  press('F8')
  expect(fieldValue('klerk-input-nominal')).toBe('')
})

test('what was typed for one debt is never shown with another', () => {
  const pay = (debt: string) => click(`[data-pos-action="kasbon-open-pay"][data-kasbon-id="${debt}"]`)
  callGlobal('openVelModal', 'vel-modal-kasbon')
  pay('JOKO')
  fill('vel-kasbon-pay-amount', '12.000')
  // The letter is in Joko's name and not in Tini's, so the list changes around the open form while
  // the amount must stay.
  fill('vel-kasbon-search', 'o')
  expect(fieldValue('vel-kasbon-pay-amount')).toBe('12.000')
  fill('vel-kasbon-search', '')
  pay('TINI')
  // Tini's whole debt of 30.000 is proposed. Joko's typed 12.000 or his debt of 70.000 would show
  // that the two were mixed up.
  expect(fieldValue('vel-kasbon-pay-amount')).toBe('30.000')
})

test('a return that was begun makes way for that of another receipt', () => {
  const open = (number?: string) => callGlobal('openReturModal', number)
  const isTicked = () => element('vel-retur-check-0').matches(':checked')
  open('TRX-1')
  click('vel-retur-check-0')
  press('Escape')
  open('TRX-1')
  expect(isTicked()).toBe(true)
  press('Escape')
  // TRX-2 has a checkbox with the same id, so a tick left over from TRX-1 would show up here.
  open('TRX-2')
  expect([isTicked(), fieldValue('vel-retur-invoice-input')]).toEqual([false, 'TRX-2'])
})

test('a second expense is kept like the first one, with its source', async () => {
  const open = () => callGlobal('openVelModal', 'vel-modal-expense')
  open()
  fill('vel-expense-amount', '15.000')
  fill('vel-expense-notes', 'Es batu')
  click('vel-expense-src-owner')
  click('[data-pos-action="save-vel-expense"]')
  await expect.poll(() => stored('expenses')).toHaveLength(1)
  // The save turns to the history, so the test waits for that before it goes back to the input
  // tab.
  await expect.poll(() => isVisible('expense-history-container')).toBe(true)
  click('expense-tab-btn-input')
  fill('vel-expense-amount', '7.000')
  click('vel-expense-src-drawer')
  press('Escape')
  open()
  // The source is a pair of buttons, and a draft keeps their pressed state. `putBack` clicks a
  // button whose kept value is true and leaves one with false alone, so the other source has to be
  // released by that click.
  const isPressed = (source: string) => element(`vel-expense-src-${source}`).ariaPressed
  expect([fieldValue('vel-expense-amount'), isPressed('drawer'), isPressed('owner')]).toEqual([
    '7.000',
    'true',
    'false',
  ])
})
