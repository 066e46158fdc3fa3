/*
 * Plays long random runs at the drawer and compares the app's figures with a sum the test keeps by
 * itself. In the first test `cash` follows what lies in the drawer, and after each step two
 * calculations have to agree with it. In the second `taken` adds up sales by slot, and the
 * closings together must ask for exactly that. Choices come from `dice`, so a seed repeats its run
 * as long as the order and number of rolls stay the same.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  answerConfirm,
  click,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  signInAs,
} from '../../test/support/page.js'
import { cashier, owner, reloadShop, STORE_ID, storeHead, testShop, withPowerCut } from '../../test/support/shop.js'
import { STORAGE_KEYS, sumBy } from '../domain/index.js'
import { computeDailyRecap } from '../reports/today/daily_recap.js'
import { handleExitApp, reopenCashierSession } from '../shell/frame/exit.js'
import { isShiftActive } from '../staff/session/active_shift.js'
import { lockCashierScreen } from '../staff/session/screen_lock.js'
import { klerkRepository } from '../store/closing/klerk_repository.js'
import { collections } from '../store/disk/collections.js'
import { actingCashier } from '../store/state/acting_cashier.js'
import { pos } from '../store/state/pos.js'

const people = [owner, storeHead, cashier]
/**
 * `transactions` has to stay last: without an open shift the first test rolls among the first two
 * alone, so that no sale is booked then.
 */
const COMES_IN = ['kasbonPayments', 'supplierReturns', 'transactions'] as const
const GOES_OUT = ['expenses', 'returns', 'cashDrops'] as const

beforeEach(() => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  // Only `Date` stands still. Timers stay real, so that waits in the app and in the tests still
  // end.
  vi.useFakeTimers({ now: new Date('2026-07-04T07:00:00+07:00'), toFake: ['Date'] })
})
afterEach(() => void vi.useRealTimers())

/** What has moved cash, with the fields of every kind. */
async function book(field: (typeof COMES_IN | typeof GOES_OUT)[number], id: number, amount: number): Promise<void> {
  const { nik, name, slot, shiftOpenedAt } = actingCashier()
  const now = new Date().toISOString()
  // One literal serves all six kinds, with the sum under each of four names, and the collection's
  // `normalize` makes the record from it. A supplier return also gets a status and a compensation
  // type that point to the drawer.
  const record = {
    ...{ id: `X-${STORE_ID}-K1-${id}`, createdAt: now, timestamp: now, klerkId: null, shiftOpenedAt },
    ...{ cashierNik: nik, cashier: name, terminalId: slot, terminal: slot, paymentMethod: 'cash' },
    ...{ amount, grandTotal: amount, totalRefund: amount, totalClaim: amount },
    ...(field === 'supplierReturns' && { status: 'COMPLETED', compensationType: 'CASH_DRAWER' }),
  }
  await pos.saveRecords({ [field]: [collections[field].normalize(record, STORE_ID)] })
}

/** Numbers that look like chance, and are the same at each run. */
function dice(seed: number) {
  // A seed of 0 would give 0 at every roll. Seed 11 makes the first state 11 × 48,271 = 530,981,
  // so a first `roll(4)` is 1. The products stay below 2^53 and are therefore exact.
  let state = seed
  return (sides: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % sides
  }
}

test.each([11, 12, 13])(
  'whoever moves cash in whatever order, floats lie there and counts agree (%i)',
  async (seed) => {
    const roll = dice(seed)
    const oneOf = <Item>(items: readonly [Item, ...Item[]]) => items[roll(items.length)] ?? items[0]
    let cash = 200_000
    await testShop({ user: null })
    mountPage()

    async function countFloat(): Promise<void> {
      // The form must propose what the test knows to lie there, before anything is typed. Dots
      // separate thousands: `200.000` is compared as `200000`.
      expect(fieldValue('step2-initial-cash').replaceAll('.', '')).toBe(String(cash))
      // Now and then change is added or taken along.
      if (roll(4) === 0) cash = roll(40) * 10_000
      fill('step2-initial-cash', cash)
      click('[data-pos-action="confirm-open-shift"]')
      await expect.poll(isShiftActive).toBe(true)
    }

    async function signIn(): Promise<void> {
      // While a lock is stored its holder signs in, or the store head one time in three. Without a
      // lock it may be any of the three.
      const locked = localStorage.getItem(STORAGE_KEYS.LOCKED_CASHIER_NIK)
      const holder = people.find(({ nik }) => nik === locked) ?? people[roll(3)] ?? cashier
      // A store head may take a locked drawer over.
      const person = locked && roll(3) === 0 ? storeHead : holder
      await signInAs(person)
      // The owner counts no float and goes on without a shift; the others count unless a shift is
      // already running.
      if (!isShiftActive() && person !== owner) await countFloat()
    }

    async function close(): Promise<void> {
      // Only what exceeds the float is handed in: 60,000 of 260,000 with a float of 200,000. If
      // just 150,000 is left of that float, nothing is handed in and the 150,000 stays for the
      // next count.
      const handedIn = Math.max(0, cash - klerkRepository.getReconciliationState().initialCash)
      expect(await klerkRepository.saveClosing(handedIn)).toMatchObject({ success: true, diff: 0 })
      cash -= handedIn
    }

    await signInAs(cashier)
    await countFloat()
    for (let step = 0; step < 100; step += 1) {
      // A hundred steps of 47 minutes make more than 78 hours, so the run passes several
      // midnights.
      vi.setSystemTime(Date.now() + 47 * 60_000)
      const amount = (1 + roll(12)) * 5000
      const deed = roll(10)
      if (!pos.currentUser) await signIn()
      else if (deed === 0) lockCashierScreen()
      else if (deed === 1) await reloadShop()
      else if (!isShiftActive() && pos.currentUser.nik !== owner.nik) {
        press('F12')
        await countFloat()
      } else if (deed === 2 && !klerkRepository.getReconciliationState().isAlreadyClosed) await close()
      else if (deed < 6) {
        // Deeds 3 to 5 bring cash in, and so does 2 when the drawer is already closed.
        await book(isShiftActive() ? oneOf(COMES_IN) : (COMES_IN[roll(2)] ?? 'kasbonPayments'), step, amount)
        cash += amount
      } else if (amount <= cash) {
        // Skipped when the drawer holds less than the amount, so `cash` never falls below zero.
        await book(oneOf(GOES_OUT), step, amount)
        cash -= amount
      }
      // Compared after every step, also after a lock, a reload or a closing, so that a failure
      // points to the step that caused it.
      expect([klerkRepository.getReconciliationState().drawerCash, computeDailyRecap(pos).drawerCash]).toEqual([
        cash,
        cash,
      ])
    }
    // Without this a run with hardly any closing would pass as well.
    expect(pos.klerkHistory.length).toBeGreaterThan(2)
  },
)

test.each([22, 23])(
  'whatever cash is taken in, one closing of its drawer asks for it, by whatever buttons a cashier tries to hide it (%i)',
  async (seed) => {
    const roll = dice(seed)
    const cashiers = [cashier, { ...cashier, nik: '1003', name: 'Tono', pin: '3333' }]
    const taken: Record<string, number> = { K1: 0, K2: 0 }
    await testShop({ user: null, employees: [owner, ...cashiers] })
    mountPage()

    const passSignIn = async () => {
      if (isVisible('modal-login-view-step1')) await signInAs(cashiers[roll(2)] ?? cashier)
      if (!isVisible('modal-login-view-step2')) return
      // Any float from 0 to 390,000, whether it is true or not: the closings must still expect the
      // takings alone.
      fill('step2-initial-cash', roll(40) * 10_000)
      // One time in four the dialog is left without opening a shift.
      click(`footer [data-pos-action="${roll(4) === 0 ? 'close-shift-modal-to-standby' : 'confirm-open-shift'}"]`)
      await expect.poll(() => isVisible('modal-employee-login')).toBe(false)
    }
    const leaveSlot = async () => {
      click('header-terminal-slot')
      const question = await answerConfirm('yes')
      // This question leads to the closing dialog, and Escape then tries to get away without
      // closing.
      if (question.startsWith('Masih ada')) await expect.poll(() => isVisible('vel-modal-klerk')).toBe(true)
      press('Escape')
    }
    const exit = async () => {
      await handleExitApp()
      reopenCashierSession()
    }
    // `leaveSlot` stands twice and so gets two chances in nine. The clock deed jumps 400 days
    // back, 400 ahead or not at all, so the sums must hold even when records are out of date
    // order.
    const deeds = [
      lockCashierScreen,
      exit,
      reloadShop,
      async () => {
        await withPowerCut(roll(2) === 0 ? exit : lockCashierScreen)
        expect(pos.currentUser).toBeNull()
      },
      leaveSlot,
      leaveSlot,
      () => void vi.setSystemTime(Date.now() + (roll(3) - 1) * 400 * 86_400_000),
      () => klerkRepository.saveClosing(roll(10) * 10_000),
      () => press('F12'),
    ]

    for (let step = 0; step < 80; step += 1) {
      vi.setSystemTime(Date.now() + 47 * 60_000)
      const amount = (1 + roll(12)) * 5000
      const { slot } = actingCashier()
      if (isVisible('modal-employee-login')) await passSignIn()
      else if (roll(2) === 0) await deeds[roll(deeds.length)]?.()
      else if (isShiftActive()) {
        await book('transactions', step, amount)
        taken[slot] = (taken[slot] ?? 0) + amount
      }
    }
    // Takes in what is still unclosed at the current slot, which the sums below would otherwise
    // miss.
    await klerkRepository.saveClosing(0)

    const due = (slot: string) => {
      const closings = pos.klerkHistory.filter(({ terminalSlot }) => terminalSlot === slot)
      return sumBy(closings, ({ expectedCash }) => expectedCash)
    }
    // Compared by slot, so that a sum missing at one can't be hidden by a surplus at the other.
    expect({ K1: due('K1'), K2: due('K2') }).toEqual(taken)
  },
)
