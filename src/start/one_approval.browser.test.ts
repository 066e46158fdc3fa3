/*
 * Checks that one approval by an official carries out its deed once, even when the approving key
 * or button is pressed twice. DEEDS holds, for each kind of booking, the shop it starts from, the
 * steps that lead up to the approval, and a way to tell that it is done; HANDS holds the two ways
 * to press twice. The test runs each deed with both of them, on a fresh shop every time: ask,
 * approve, wait for the result, press Enter again, reload, and count the records. The count taken
 * before the approval is the measure at the end.
 */
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import type { ShopOptions } from '../../test/support/device.js'
import {
  answerConfirm,
  approveAs,
  click,
  element,
  fill,
  inQuickSuccession,
  isVisible,
  mountPage,
} from '../../test/support/page.js'
import { plugInPrinter } from '../../test/support/printer.js'
import { sell } from '../../test/support/selling.js'
import { cashier, gula, kopi, member, mie, owner, reloadShop, storeHead, testShop } from '../../test/support/shop.js'
import { callGlobal } from '../globals.js'
import { logisticsModalWidget as stockroom } from '../logistics/host.js'
import type { ListField } from '../store/disk/collections.js'
import { pos } from '../store/state/pos.js'

const act = (action: string) => click(`[data-pos-action="${action}"]`)

/** A cashier needs an official to open most of the menu's dialogs, and once more to save. */
async function open(dialog: string): Promise<void> {
  callGlobal('openVelModal', dialog)
  // This approval merely opens the dialog and is given in the ordinary way. The one under test
  // comes later, when the deed is saved, and ask() has to stop in front of it.
  if (isVisible('modal-supervisor-auth')) await approveAs(owner)
}

function pick(context: 'lpb' | 'so' | 'sup-return' | 'waste'): void {
  // The pick goes past the search field and straight to the widget, so a deed depends on the
  // product's id and not on how the search behaves.
  stockroom.selectLogisticsProduct(mie.id, context)
}

/**
 * The options of ShopOptions lie beside the deed's own fields. The test takes out ask, adds,
 * isDone and isConfirmed and hands whatever is left to testShop, so a new field of a deed must be
 * taken out there as well.
 */
interface Deed extends ShopOptions {
  /** Fills the form and presses its button. */
  ask(): unknown
  /** What the deed adds one record to; a deed without it changes a record that is there. */
  adds?: ListField
  /** Tells that a deed has changed its record. */
  isDone?(): boolean
  /** The deed asks for a yes after the approval. */
  isConfirmed?: true
}

/**
 * The keys become the titles of the tests. A deed needs either adds or isDone: with neither, the
 * test would wait for a count that stays 0 to grow, and run into its timeout.
 */
const DEEDS: Record<string, Deed> = {
  'a cash drop': {
    adds: 'cashDrops',
    async ask() {
      await open('vel-modal-cashdrop')
      fill('vel-cashdrop-amount', 50_000)
      act('save-vel-cashdrop')
    },
  },
  'an expense': {
    adds: 'expenses',
    async ask() {
      await open('vel-modal-expense')
      fill('vel-expense-amount', 5000)
      fill('vel-expense-notes', 'Kresek')
      act('save-vel-expense')
    },
  },
  'the void of an expense': {
    expenses: [{ id: 'EXP-1', amount: 5000 }],
    // A void keeps the record and changes its status, so the number of expenses tells nothing
    // here. The optional chaining makes a missing record count as not done yet.
    isDone: () => pos.expenses[0]?.status === 'VOID',
    async ask() {
      await open('vel-modal-expense')
      click('expense-tab-btn-history')
      click('[data-expense-id]')
      // Here the question comes before the approval, so ask() answers it itself. Deeds marked
      // isConfirmed are asked after the approval, and there the test gives the answer.
      await answerConfirm('yes')
    },
  },
  'a return': {
    adds: 'returns',
    async ask() {
      // A return needs a sale to take goods from; the check box with index 0 then stands for the
      // first line of it.
      await sell(kopi, 2)
      await open('vel-modal-retur')
      click('vel-retur-check-0')
      act('process-vel-retur')
    },
  },
  'a closing': {
    user: { ...cashier, canBlindKlerk: false },
    adds: 'klerkHistory',
    async ask() {
      await sell(kopi, 2)
      await open('vel-modal-klerk')
      fill('klerk-input-nominal', 10_000)
      click('btn-submit-klerk')
    },
  },
  'a new employee': {
    adds: 'employees',
    async ask() {
      await open('vel-modal-staff')
      click('btn-vel-staff-add')
      fill('vel-staff-name', 'Tono')
      fill('vel-staff-pin', '3333')
      click('btn-vel-staff-save')
    },
  },
  'the deletion of an employee': {
    // A deleted employee stays in the list with isActive off, so the length of the list would not
    // show the deletion.
    isDone: () => pos.employees.some(({ isActive }) => !isActive),
    async ask() {
      await open('vel-modal-staff')
      click(`[data-pos-action="delete-vel-staff"][data-emp-nik="${storeHead.nik}"]`)
    },
  },
  'a goods receipt': {
    adds: 'lpbRecords',
    async ask() {
      await open('vel-modal-lpb')
      pick('lpb')
      fill('lpb-qty-input', 10)
      fill('lpb-cost-input', 2000)
      act('save-vel-lpb')
    },
  },
  'the void of a receipt': {
    lpbRecords: [{ id: 'LPB-1', items: [{ productId: gula.id, qty: 1 }] }],
    // Without a record the chain yields undefined, and the comparison with true turns that into
    // the plain boolean that isDone has to return.
    isDone: () => pos.lpbRecords[0]?.note.includes('DIBATALKAN') === true,
    isConfirmed: true,
    async ask() {
      await open('vel-modal-lpb')
      click('lpb-tab-btn-history')
      act('void-vel-lpb')
    },
  },
  'a write-off': {
    adds: 'wasteRecords',
    async ask() {
      await open('vel-modal-waste')
      click('vel-waste-tab-pemusnahan')
      pick('waste')
      fill('waste-qty-input', 3)
      act('save-vel-waste')
    },
  },
  'a claim': {
    adds: 'supplierReturns',
    async ask() {
      await open('vel-modal-waste')
      click('vel-waste-tab-retur')
      fill('sup-return-supplier-name', 'CV Maju')
      pick('sup-return')
      fill('sup-return-qty-input', 3)
      act('save-vel-supplier-return')
    },
  },
  'a count': {
    adds: 'mutations',
    async ask() {
      await open('vel-modal-so')
      pick('so')
      fill('#so-items-list input', 90)
      act('save-vel-so')
    },
  },
  'the count sheet': {
    adds: 'mutations',
    async ask() {
      await open('modal-stock-opname')
      fill('#so-table-body input', 90)
      act('execute-stock-adjustment')
    },
  },
  'the goods for a claim': {
    supplierReturns: [{ id: 'SRT-1', productId: kopi.id, productName: kopi.name, qty: 3 }],
    isDone: () => pos.supplierReturns[0]?.status === 'COMPLETED',
    isConfirmed: true,
    async ask() {
      await open('vel-modal-waste')
      click('vel-waste-tab-klaim')
      act('confirm-supplier-replacement')
    },
  },
  'the money for a claim': {
    supplierReturns: [
      { id: 'SRT-1', productId: kopi.id, productName: kopi.name, qty: 3, compensationType: 'CREDIT_NOTE' },
    ],
    isDone: () => pos.supplierReturns[0]?.status === 'COMPLETED',
    isConfirmed: true,
    async ask() {
      await open('vel-modal-waste')
      click('vel-waste-tab-klaim')
      act('confirm-supplier-credit')
    },
  },
  'an older receipt': {
    adds: 'lpbRecords',
    async ask() {
      await open('modal-mutations')
      fill('legacy-lpb-supplier-name', 'CV Maju')
      callGlobal('selectLpbProduct', mie.id)
      act('process-save-lpb')
    },
  },
  'a repack on the workbench': {
    adds: 'repackLogs',
    async ask() {
      await open('modal-repack')
      fill('repack-source-select', kopi.id)
      fill('repack-target-select', mie.id)
      fill('repack-source-qty', 2)
      fill('repack-target-qty', 8)
      act('execute-repacking')
    },
  },
  'a repack': {
    products: [{ ...kopi, unit: 'Bal' }, mie],
    adds: 'repackLogs',
    async ask() {
      await open('vel-modal-repack')
      // Both products are chosen by barcode, and the second argument names the side of the repack
      // that each one is meant for.
      stockroom.handleLogisticsScannedBarcode(kopi.barcode, 'repack-origin')
      stockroom.handleLogisticsScannedBarcode(mie.barcode, 'repack-target')
      fill('repack-qty-origin', 2)
      fill('repack-qty-target', 8)
      act('execute-repack-process')
    },
  },
  'a new product': {
    adds: 'products',
    async ask() {
      await open('vel-modal-products')
      click('prod-tab-btn-form')
      fill('vel-prod-barcode', '777')
      fill('vel-prod-name', 'Teh')
      fill('vel-prod-price-a', 4000)
      click('btn-vel-prod-save')
    },
  },
  'the return of a deleted product': {
    products: [{ ...kopi, isActive: false }],
    isDone: () => pos.products[0]?.isActive === true,
    // The restoring starts from a published function and not from a dialog, so the approval of the
    // deed is the first one that this case meets.
    ask: () => callGlobal('restoreVelProduct', kopi.id),
  },
  'the deletion of a product': {
    products: [kopi],
    isDone: () => pos.products[0]?.isActive === false,
    isConfirmed: true,
    async ask() {
      await open('vel-modal-products')
      act('delete-vel-product')
    },
  },
  "the store's profile": {
    isDone: () => pos.settings.storeName === 'Toko Maju',
    async ask() {
      await open('vel-modal-profile')
      fill('vel-profile-store-name', 'Toko Maju')
      act('save-vel-profile')
    },
  },
  'the bank account': {
    isDone: () => pos.settings.bankAccountNumber === '123456',
    async ask() {
      await open('vel-modal-qris')
      click('tab-vel-pay-edc')
      fill('vel-edc-bank-acc', '123456')
      act('save-vel-qris')
    },
  },
  'the points rule': {
    isDone: () => pos.settings.memberPointSpendStep === 900,
    async ask() {
      await open('vel-modal-member-rules')
      fill('vel-points-spend-amount', 900)
      act('save-vel-points-rules')
    },
  },
  'the removal of a member': {
    members: [member],
    isDone: () => pos.members[0]?.isActive === false,
    isConfirmed: true,
    async ask() {
      await open('vel-modal-member')
      act('delete-vel-member')
    },
  },
}

/**
 * Both ways send a second press right behind the first, when the dialog may already be closing. A
 * press that got through twice would book twice, or open another question.
 */
const HANDS: Record<string, () => Promise<void>> = {
  'Enter twice at the PIN': () => userEvent.keyboard('{Enter}{Enter}'),
  'a double click on the approval': () => userEvent.dblClick(element('btn-supervisor-approve')),
}

// The first element of each entry fills the %s of the title; the body needs just the second.
test.for(Object.entries(DEEDS))('one approval is one deed: %s', async ([, deed]) => {
  const { ask, adds, isDone, isConfirmed, ...shop } = deed
  // Reads pos anew at each call, so it also sees lists that were replaced meanwhile. A deed
  // without adds yields 0 before and after.
  const count = () => (adds ? pos[adds].length : 0)
  // Covers the approval as well as any open dialog element, so a second question of another kind
  // is noticed too.
  const isAsked = () => isVisible('modal-supervisor-auth') || document.querySelector('dialog[open]') !== null
  for (const [how, approve] of Object.entries(HANDS)) {
    // Each way of pressing gets its own shop. Otherwise the first round would leave its record
    // behind, and a deed with isDone would look done before the second round began.
    await testShop(shop)
    mountPage()
    await plugInPrinter()
    await ask()
    // The approval may appear a moment after ask() has resolved, so it is polled for. Typing the
    // number and the PIN before that would not reach a waiting dialog.
    await expect.poll(() => isVisible('modal-supervisor-auth')).toBe(true)
    // Counted after ask(), so that records which the shop starts with, or which the preparation
    // adds, don't pass for the deed's own.
    const before = count()
    fill('auth-supervisor-nik', owner.nik)
    fill('auth-supervisor-pin', owner.pin)
    await inQuickSuccession(approve)
    if (isConfirmed) await answerConfirm('yes')
    // Waits for the deed to take effect. Two new records would satisfy this as well; that there is
    // exactly one is settled after the reload.
    await expect.poll(isDone ?? (() => count() > before), { message: how }).toBe(true)
    // The second press must not have brought up a new approval or question.
    expect(isAsked(), how).toBe(false)
    // Another key shows that the first press is over, so that this Enter is one of its own.
    await userEvent.keyboard('{Shift}{Enter}')
    expect(isAsked(), `${how}, then Enter`).toBe(false)
    await reloadShop()
    // Counted again after reloadShop: a list that had 2 records before the approval must now have
    // 3, and 4 would mean that the second press or the later Enter had booked too. For a deed
    // without adds the difference is 0, and isDone has shown its change.
    expect(count() - before, how).toBe(adds ? 1 : 0)
  }
})
