/*
 * Runs written-out days through the app's own save functions and checks each closing against the
 * cash the test has counted. The helpers share `cash`: those that move money book it in the app
 * and change `cash` by the same sum, so a day is just a list of calls. `begin` counts `cash` in as
 * the float where a shift has to be opened, and `close` hands in what exceeds the float and
 * expects no difference.
 */
import { expect, test } from 'vitest'
import { click, fill, isVisible, mountPage, press, signInAs } from '../../test/support/page.js'
import { cashier, kopi, member, owner, reloadShop, storeHead, testShop, withPowerCut } from '../../test/support/shop.js'
import { commitSale } from '../cashier/checkout/sale_commit.js'
import { velKasbonModalWidget } from '../cashier/kasbon/kasbon_dialog.js'
import { type EmployeeRecord, normalizeKlerkRecord } from '../domain/index.js'
import { saveCashDrop } from '../staff/cash_drops/cash_drop_save.js'
import { executeSaveExpense } from '../staff/expenses/expense_dialog.js'
import { processRetur } from '../staff/returns/return_save.js'
import { isShiftActive } from '../staff/session/active_shift.js'
import { lockCashierScreen } from '../staff/session/screen_lock.js'
import { klerkRepository } from '../store/closing/klerk_repository.js'
import { posStore } from '../store/live/cart_store.js'
import { pos } from '../store/state/pos.js'

/* Whole days at one drawer, of which the test knows what lies in it. */

const tono = { ...cashier, nik: '1003', name: 'Tono', pin: '3333' }

/** What lies in the drawer. */
let cash = 0

/**
 * Has to run before each day, because `cash` outlives a test and would otherwise start with what
 * the day before left.
 */
async function newShop(): Promise<void> {
  // Large enough that no day pays it off: the largest instalment below is 160,000.
  const debt = { id: 'KBN-1', memberId: member.id, principalAmount: 900_000 }
  await testShop({ user: null, employees: [owner, cashier, storeHead, tono], members: [member], kasbonRecords: [debt] })
  mountPage()
  cash = 200_000
}

/** Signs in, and counts the drawer where a shift has to be opened. */
async function begin(person: EmployeeRecord): Promise<void> {
  // Locking brings the sign-in dialog up when another person is still at the till.
  if (!isVisible('modal-employee-login')) lockCashierScreen()
  await signInAs(person)
  // A sign-in can end without the counting step though no shift is open; F12 then asks for it.
  if (!isVisible('modal-login-view-step2') && !isShiftActive()) press('F12')
  if (isVisible('modal-login-view-step2')) await open()
  expect([pos.currentUser?.nik, isShiftActive()]).toEqual([person.nik, true])
}

async function open(): Promise<void> {
  fill('step2-initial-cash', cash)
  click('[data-pos-action="confirm-open-shift"]')
  await expect.poll(isShiftActive).toBe(true)
}

async function sell(): Promise<void> {
  posStore.addItem(kopi)
  // Tendered to the exact price, so no change has to leave the drawer.
  expect(await commitSale({ paymentMethod: 'cash', cashTendered: kopi.priceA })).toMatchObject({ success: true })
  cash += kopi.priceA
}

async function refund(): Promise<void> {
  const items = [{ id: kopi.id, qty: 1, price: kopi.priceA }]
  expect(await processRetur({ invoiceNumber: pos.transactions[0]?.id, items })).toMatchObject({ success: true })
  cash -= kopi.priceA
}

async function drop(amount: number): Promise<void> {
  expect(await saveCashDrop(amount)).toMatchObject({ success: true })
  cash -= amount
}

async function spend(amount: number): Promise<void> {
  // No result is checked here; an expense that wasn't saved would show as a difference at the next
  // closing.
  await executeSaveExpense(owner, { amount, note: 'Galon' })
  cash -= amount
}

async function takeInstalment(amount: number): Promise<void> {
  expect(await velKasbonModalWidget.submitPayment({ kasbonId: 'KBN-1', amount })).toMatchObject({ success: true })
  cash += amount
}

/** Hands in what lies there besides the float. */
async function close(notes = ''): Promise<void> {
  const deposit = Math.max(0, cash - klerkRepository.getReconciliationState().initialCash)
  // By default the closing must carry no notes. A float that was recorded differently from what
  // was counted therefore fails here, unless the day names the expected note.
  expect(await klerkRepository.saveClosing(deposit)).toMatchObject({ success: true, diff: 0, record: { notes } })
  cash -= deposit
}

const days: [string, () => Promise<unknown>][] = [
  [
    'two cashiers, one after the other, and the next morning',
    async () => {
      for (const person of [cashier, tono, cashier]) {
        await begin(person)
        await sell()
        await refund()
        await sell()
        await drop(3000)
        await close()
      }
    },
  ],
  [
    'an owner who moves cash between two shifts',
    async () => {
      await begin(cashier)
      await sell()
      await close()
      lockCashierScreen()
      await signInAs(owner)
      await drop(50_000)
      await takeInstalment(30_000)
      await spend(7000)
      // The drawer held 200,000 after the closing, and the owner's movements make it 200,000 -
      // 50,000 + 30,000 - 7,000 = 173,000. That is what gets counted now, and the closing without
      // a note shows that the app expected the same.
      await begin(tono)
      await sell()
      await spend(2000)
      await close()
      await begin(cashier)
      await sell()
      await close()
    },
  ],
  [
    'an owner who closes what he has moved without a shift',
    async () => {
      await begin(cashier)
      await sell()
      await close()
      lockCashierScreen()
      await signInAs(owner)
      await takeInstalment(30_000)
      // The instalment raises the 200,000 in the drawer to 230,000. With the float still at
      // 200,000, the owner hands in 30,000 and leaves the next cashier the usual sum.
      await close()
      await begin(tono)
      await sell()
      await close()
    },
  ],
  [
    'more change in the morning, and a float that pays for what the sales do not',
    async () => {
      await begin(cashier)
      await sell()
      await close()
      // Change put in without any record: 300,000 is counted while the app knows of 200,000, and
      // the note of the next closing has to name both.
      cash += 100_000
      await begin(tono)
      await sell()
      await spend(120_000)
      await close('Modal awal Rp 300.000, tercatat Rp 200.000')
      await begin(cashier)
      await sell()
      await close()
    },
  ],
  [
    'a store head who takes over from a cashier who had to leave',
    async () => {
      await begin(cashier)
      await sell()
      await spend(1000)
      lockCashierScreen()
      // No `begin` here, as the store head goes on with the shift of the cashier and counts no new
      // float. The single closing then has to cover the cashier's sale and expense as well as the
      // new sale.
      await signInAs(storeHead)
      await sell()
      await close()
      await begin(tono)
      await sell()
      await close()
    },
  ],
  [
    'a closing of another tablet that was left on this slot by mistake',
    async () => {
      await begin(cashier)
      await sell()
      // It bears this drawer's slot and a float of 500,000, while 200,000 was counted here. The
      // closing after it must still come out without a difference or a note.
      const elsewhere = { id: 'KLR-K1-9', terminal: 'K1', initialCash: 500_000, closingNumber: 9 }
      await pos.saveRecords({ klerkHistory: [normalizeKlerkRecord(elsewhere)] })
      await close()
    },
  ],
  [
    'a float that somebody has taken from, twice and before the first sale',
    async () => {
      await begin(cashier)
      await sell()
      await close()
      lockCashierScreen()
      await signInAs(owner)
      await takeInstalment(160_000)
      // Each round counts less than is recorded and ends without a sale or a closing.
      for (const left of [200_000, 150_000]) {
        cash = left
        await begin(tono)
        lockCashierScreen()
      }
      await begin(tono)
      await sell()
      // The recorded sum is the 200,000 left by the closing plus the instalment of 160,000. The
      // uneventful shifts in between must not replace it: the note compares 150,000 with 360,000,
      // not with the 200,000 counted first.
      await close('Modal awal Rp 150.000, tercatat Rp 360.000')
      await begin(cashier)
      await sell()
      await close()
    },
  ],
  [
    'a shift that ends before its first sale, reloads and a power cut',
    async () => {
      await begin(cashier)
      // Nothing was sold, so the next cashier must be able to begin without a closing of this
      // shift.
      lockCashierScreen()
      await begin(tono)
      await sell()
      await reloadShop()
      await sell()
      // The sale counts in `cash` like any other, so the closing at the end fails if the power cut
      // loses it or books it twice.
      await withPowerCut(sell)
      lockCashierScreen()
      await begin(tono)
      await sell()
      await close()
    },
  ],
]

// The title takes the first item of each pair, which is why the callback ignores it.
test.each(days)('the cash is right on a day with %s', async (_, day) => {
  await newShop()
  await day()
})
