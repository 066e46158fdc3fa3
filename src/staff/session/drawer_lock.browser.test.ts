/*
 * Plays the cash drawer lock through the mounted login page with the device offline, so PINs are
 * judged by what the till holds. A test stores records for Sari's shift, locks the screen, lets
 * somebody sign in, and then looks at who owns the shift and its records. The lock lives in local
 * storage and is checked against the unclosed records, so several tests reload the shop to see
 * what was really kept. The odd amounts in the records make a wrongly counted one show up in the
 * expected cash.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import {
  answerConfirm,
  answerInWriting,
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  signInAs,
  submitSignIn,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { storedPin } from '../../../test/support/pins.js'
import {
  beginReload,
  cashier,
  failNextWrite,
  owner,
  reloadShop,
  shiftOf,
  storeHead,
  testShop,
} from '../../../test/support/shop.js'
import { formatLocalIsoDate, STORAGE_KEYS, withDoubtedPin } from '../../domain/index.js'
import { KlerkRepository, klerkRepository } from '../../store/closing/klerk_repository.js'
import { pos } from '../../store/state/pos.js'
import { populateLoginEmployeeDropdown } from './login_form.js'
import { lockCashierScreen } from './screen_lock.js'

const colleague = { ...cashier, nik: '1003', name: 'Tono', pin: '3333' }
/**
 * Spread into each record to make it Sari's and of today. A record that overrides only
 * `cashierNik`, as Tono's refund does, still carries her name.
 */
const sari = { date: formatLocalIsoDate(), cashier: cashier.name, cashierNik: cashier.nik }
const sale = { ...sari, id: 'TRX-1', terminalId: 'K1', paymentMethod: 'CASH', grandTotal: 60_000, klerkId: null }

/** Sari has left 60,000 - 10,000 - 20,000 - 5,000 + 7,000 beside her float, and Tono has taken 80 out of it. */
const LEFT_IN_DRAWER = 31_920

/**
 * Fills the drawer at K1, plus a refund of 900 and an instalment of 3 at K2 that must stay out of
 * it. Counting that refund would give 31,020 instead of 31,920, and counting that instalment
 * 31,923.
 */
async function sariAtWork(): Promise<void> {
  await testShop({
    employees: [owner, cashier, storeHead, colleague],
    shift: { shift: '2', initialCash: 75_000 },
    transactions: [sale],
    returns: [
      { ...sari, id: 'RET-1', terminalSlot: 'K1', totalRefund: 10_000 },
      { ...sari, id: 'RET-K2', terminalSlot: 'K2', totalRefund: 900 },
      { ...sari, id: 'RET-TONO', terminalSlot: 'K1', totalRefund: 80, cashierNik: colleague.nik },
    ],
    cashDrops: [{ ...sari, id: 'CDR-1', terminal: 'K1', amount: 20_000 }],
    expenses: [{ ...sari, id: 'EXP-1', terminal: 'K1', source: 'DRAWER', amount: 5000 }],
    kasbonPayments: [
      { ...sari, id: 'KBP-1', terminalId: 'K1', paymentMethod: 'cash', amount: 7000 },
      { ...sari, id: 'KBP-K2', terminalId: 'K2', paymentMethod: 'cash', amount: 3 },
    ],
  })
  mountPage()
}

/** As after the exit screen, which signs out without locking. */
async function leaveUnlocked(): Promise<void> {
  // Locking signs Sari out first. The stored NIK is then removed and the list refilled, since the
  // select would otherwise stay disabled with her as its only choice.
  await lockCashierScreen()
  localStorage.removeItem(STORAGE_KEYS.LOCKED_CASHIER_NIK)
  populateLoginEmployeeDropdown()
}

/**
 * Returns once the PIN is entered, not once it is judged, so callers poll for the toast or the
 * form field that follows.
 */
async function unlockWith(pin: string): Promise<void> {
  click('[data-pos-action="unlock-cashier-override"]')
  await answerInWriting(pin)
}

/**
 * Reloads first, so that the checks read what was stored and not what the takeover left in memory.
 * The shift keeps its number and float and only changes hands, while the sale remembers Sari as
 * its previous cashier.
 */
async function expectTakenOverBy({ nik }: { nik: string }): Promise<void> {
  await reloadShop()
  expect(pos.currentUser?.nik).toBe(nik)
  expect(pos.activeShift).toMatchObject({ cashierNik: nik, takenOverFrom: '1001', shift: '2', initialCash: 75_000 })
  expect(pos.transactions).toMatchObject([{ cashierNik: nik, previousCashierNik: '1001', previousCashier: 'Sari' }])
  // The float of 75,000 is no part of this sum, which must be the same after the takeover as
  // before it.
  expect(new KlerkRepository().getReconciliationState().expectedCash).toBe(LEFT_IN_DRAWER)
  expect(localStorage.getItem(STORAGE_KEYS.LOCKED_CASHIER_NIK)).toBeNull()
}

// Offline, `confirmWhosePin` never asks the backend. `void` keeps the hook from returning the spy,
// which Vitest would take for a cleanup function and call after each test.
beforeEach(() => void vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false))

test('the drawer stays with a cashier who leaves unclosed sales', async () => {
  await sariAtWork()
  await lockCashierScreen()
  expect(textOf('login-employee-nik')).toBe('1001 - Sari (KASIR) [TERKUNCI: BELUM KLERK]')
  await signInAs(colleague)
  expect(pos.currentUser).toBeNull()
  await signInAs(cashier)
  expect([isVisible('modal-employee-login'), pos.activeShift?.initialCash]).toEqual([false, 75_000])
})

// `isPinKnownFor` turns a doubted PIN down, so it counts only when `confirmWhosePin` gets no
// answer and falls back on the PIN of the chosen employee. The store head has the same PIN here,
// and looking among the officials first would hand her the drawer.
test('whoever is chosen is signed in, though her PIN is doubted and an official has the same', async () => {
  await sariAtWork()
  const head = { ...storeHead, pin: cashier.pin }
  await pos.saveRecords({ employees: [withDoubtedPin(cashier), head] })
  await lockCashierScreen()
  await signInAs(cashier)
  expect([pos.currentUser?.nik, pos.activeShift?.cashierNik]).toEqual([cashier.nik, cashier.nik])
})

// Each row is the only cash movement of its shift, so each kind must hold the lock by itself,
// without a sale. The supplier's return names no cashier or till at all and still counts.
test.each([
  ['instalment', { kasbonPayments: [{ ...sari, id: 'KBP-1', terminalId: 'K1', paymentMethod: 'cash', amount: 5000 }] }],
  ['refund', { returns: [{ ...sari, id: 'RET-1', terminalSlot: 'K1', totalRefund: 5000 }] }],
  ['drop', { cashDrops: [{ ...sari, id: 'CDR-1', terminal: 'K1', amount: 5000 }] }],
  ['expense', { expenses: [{ ...sari, id: 'EXP-1', terminal: 'K1', amount: 5000 }] }],
  [
    "supplier's cash",
    { supplierReturns: [{ id: 'SRT-1', status: 'COMPLETED', compensationType: 'CASH_DRAWER', totalClaim: 5000 }] },
  ],
])('a shift with nothing but one %s keeps the drawer until its closing', async (_, records) => {
  await testShop({ employees: [owner, cashier, storeHead, colleague], ...records })
  mountPage()
  await lockCashierScreen()
  // The lock has to survive a restart of the till, as it is read back from local storage.
  await reloadShop()
  await signInAs(colleague)
  expect(pos.currentUser).toBeNull()
  await signInAs(cashier)
  // With the records closed, the next sign-out finds nothing left to close and sets no lock.
  await klerkRepository.saveClosing(klerkRepository.getReconciliationState().expectedCash)
  await lockCashierScreen()
  expect(isVisible('login-locked-cashier-alert')).toBe(false)
})

test('what a shift without sales has left needs an official, also when nobody has locked the drawer', async () => {
  // Ties the drop to the opening time of a shift of Sari's, though no shift is active and no lock
  // is stored. The leftover drop alone must raise the question.
  const { openedAt } = shiftOf(cashier)
  const drop = { ...sari, id: 'CDR-1', terminal: 'K1', amount: 5000, shiftOpenedAt: openedAt }
  await testShop({ user: owner, shift: null, cashDrops: [drop] })
  mountPage()
  press('F12')
  click('[data-pos-action="confirm-open-shift"]')
  expect(await answerConfirm('yes')).toContain('1 transaksi aktif milik Kasir: Sari (NIK: 1001)')
  await expect.poll(toastText).toContain('dilanjutkan (Modal')
  expect(pos.cashDrops[0]?.cashierNik).toBe(owner.nik)
})

// An opening float is not a cash movement, so the shift leaves nothing to close and is gone after
// the reload.
test('a shift that moved no cash ends with the sign-out', async () => {
  await testShop()
  mountPage()
  await lockCashierScreen()
  expect(isVisible('login-locked-cashier-alert')).toBe(false)
  expect((await reloadShop()).pos).toMatchObject({ currentUser: null, activeShift: null })
})

test('a lock holds while the sales are loading, and goes when they were closed elsewhere', async () => {
  await testShop({ employees: [owner, cashier, storeHead, colleague], transactions: [sale] })
  mountPage()
  await lockCashierScreen()
  // Without this copy the sales are missing at first after the reload, and the list is filled in
  // that gap. If missing sales passed for closed ones, `lockedCashierNik` would delete the lock
  // for good.
  localStorage.removeItem(STORAGE_KEYS.TRANSACTIONS)
  await beginReload()
  populateLoginEmployeeDropdown()
  await pos.loaded.all
  expect(isVisible('login-locked-cashier-alert')).toBe(true)

  // Marks the sales as closed without touching the lock, as when another device did the closing.
  // The stale lock goes only when the list is filled again.
  await pos.saveRecords({ transactions: pos.transactions.map((each) => ({ ...each, klerkId: 'KLR-1' })) })
  populateLoginEmployeeDropdown()
  // The five options are the placeholder and the four active employees.
  expect([isVisible('login-locked-cashier-alert'), element('login-employee-nik').children.length]).toEqual([false, 5])
})

test("an official's PIN at the locked NIK takes over all of this drawer, and nothing else", async () => {
  await sariAtWork()
  await lockCashierScreen()
  await signInAs(storeHead)
  await expectTakenOverBy(storeHead)
  // Tono's refund at K1 comes along, because it was paid out of this drawer, and keeps his NIK as
  // the previous one. The two K2 records must not appear.
  const adopted = [...pos.returns, ...pos.kasbonPayments].filter(({ cashierNik }) => cashierNik === storeHead.nik)
  expect(adopted).toMatchObject([
    { id: 'RET-1', previousCashierNik: '1001' },
    { id: 'RET-TONO', previousCashierNik: '1003' },
    { id: 'KBP-1' },
  ])
})

test('the prompt unlocks for an official only', async () => {
  await sariAtWork()
  await lockCashierScreen()
  await unlockWith(colleague.pin)
  await expect.poll(toastText).toBe('❌ PIN Pejabat Toko salah! Otorisasi ditolak.')
  await unlockWith(owner.pin)
  await expect.poll(toastText).toContain('Gembok dibuka oleh Budi')
  // Submits the form just as the unlocking has left it. The override already names the official,
  // so no question about the takeover comes up.
  await submitSignIn()
  await expectTakenOverBy(owner)
})

test("a store head's PIN never signs in the owner", async () => {
  await sariAtWork()
  await lockCashierScreen()
  await unlockWith(storeHead.pin)
  await expect.poll(() => fieldValue('login-employee-nik')).toBe(storeHead.nik)
  // Unlocking has put the store head's NIK into the form. Choosing another name must empty the
  // PIN, or hers would be submitted for the owner.
  fill('login-employee-nik', owner.nik)
  expect(fieldValue('login-employee-pin')).toBe('')
  // Even when her PIN is typed under the owner's NIK, it is the store head who takes over. The
  // owner, first in the list, must keep the PIN he had.
  await signInAs({ nik: owner.nik, pin: storeHead.pin })
  await expectTakenOverBy(storeHead)
  expect(pos.employees[0]?.pin).toEqual(storedPin(owner.pin))
})

test('without a lock, unclosed sales refuse a cashier and make an official decide', async () => {
  await sariAtWork()
  await leaveUnlocked()
  await signInAs(colleague)
  // Five records carry Sari's NIK at K1: the sale, one refund, the drop, the expense and one
  // instalment.
  expect(toastText()).toContain('Terminal K1 masih memiliki 5 transaksi kasir Sari (NIK: 1001)')
  expect(toastText()).toContain('Pejabat Toko dapat memilih namanya sendiri di daftar dan mengambil alih.')
  // The sign-in stops at a question, so it is answered while the sign-in is still running.
  // Awaiting the sign-in first could wait forever.
  await Promise.all([signInAs(storeHead), answerConfirm('no')])
  expect(pos.currentUser).toBeNull()
  await Promise.all([signInAs(storeHead), answerConfirm('yes')])
  await expectTakenOverBy(storeHead)
})

test('whoever opens a shift over sales of her own goes on with that shift, whatever float she types', async () => {
  await testShop({ shift: null, transactions: [sale] })
  mountPage()
  press('F12')
  // The typed 50,000 is ignored: the shift goes on with its 200,000. Expected cash is the sale's
  // 60,000 alone, with no float added.
  fill('step2-initial-cash', 50_000)
  click('[data-pos-action="confirm-open-shift"]')
  await expect.poll(toastText).toContain('dilanjutkan (Modal: Rp 200.000)')
  expect(klerkRepository.getReconciliationState()).toMatchObject({ cashInFloat: 0, expectedCash: 60_000 })
})

// Unlike sales of her own, those of another cashier need a confirmation, and then they move to
// whoever opens the shift.
test("whoever opens a shift over another cashier's sales goes on with that shift", async () => {
  await testShop({ user: owner, shift: null, transactions: [sale] })
  mountPage()
  press('F12')
  click('[data-pos-action="confirm-open-shift"]')
  expect(await answerConfirm('yes')).toContain('untuk membuka shift baru')
  await expect.poll(toastText).toContain('dilanjutkan (Modal: Rp 200.000)')
  expect(pos.transactions[0]?.cashierNik).toBe(owner.nik)
  expect(klerkRepository.getReconciliationState()).toMatchObject({ cashInFloat: 0, expectedCash: 60_000 })
})

test('a takeover that the device refuses changes nothing', async () => {
  await sariAtWork()
  await lockCashierScreen()
  // Expenses are only one of the record kinds that a takeover rewrites. Failing there shows that
  // the shift and the sale, which could have been written, stay with Sari too.
  failNextWrite('expenses')
  await signInAs(storeHead)
  expect([toastText(), pos.currentUser]).toEqual(['Penyimpanan perangkat penuh. Data tidak tersimpan.', null])
  expect([pos.activeShift?.cashierNik, pos.transactions[0]?.cashierNik]).toEqual(['1001', '1001'])
})
