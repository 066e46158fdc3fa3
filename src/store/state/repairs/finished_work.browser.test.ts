/*
 * Plays through a till whose key-value store has fallen behind its object store, and checks what
 * the page makes of the two. A test sets up a shop, does its work inside `withPowerCut` or alters
 * `localStorage` by hand before `reloadShop`, and then reads the cart, the unsent marks or the
 * active shift. The expectations rest on the rules in `finished_work.ts`: a sale counts as
 * forgotten when its mirror lacks it, and a shift is known by its opening.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import {
  cashier,
  kopi,
  reloadShop,
  STORE_ID,
  shiftOf,
  storeHead,
  testShop,
  withPowerCut,
} from '../../../../test/support/shop.js'
import {
  normalizeEmployeeRecord,
  normalizeKlerkRecord,
  normalizeTransactionRecord,
  STORAGE_KEYS,
} from '../../../domain/index.js'
import { klerkRepository } from '../../closing/klerk_repository.js'
import { closedShiftKey } from '../../disk/shift_entries.js'
import { storeActiveShift } from '../active_shift.js'

/**
 * The rows of the tables below call this before their test runs, so offsets are whole minutes: a
 * sale at 5 is still later than a cart filled in the test, and one at -1 is earlier.
 */
const minutes = (count: number) => new Date(Date.now() + count * 60_000).toISOString()
const saleOfKopi = (changes = {}) =>
  normalizeTransactionRecord(
    { id: 'TRX-1', terminalId: 'K1', createdAt: minutes(5), items: [{ productId: kopi.id, qty: 2 }], ...changes },
    STORE_ID,
  )

// The cart holds 2 pieces. A sale of 2 covers them (2 >= 2) and empties it, a sale of 1 doesn't.
// In the last row, the sale at 60 minutes moves the limit past the new one at 5, which then no
// longer counts as later than the cart.
it.each([
  ['empties a cart that was sold', {}, [], 0],
  ['keeps one with more than was sold', { items: [{ productId: kopi.id, qty: 1 }] }, [], 1],
  ['keeps one that was filled after the sale', { createdAt: minutes(-1) }, [], 1],
  ['keeps one when another terminal sold the same', { terminalId: 'K2' }, [], 1],
  ['keeps one after the clock was set back', {}, [saleOfKopi({ id: 'TRX-2', createdAt: minutes(60) })], 1],
])('after a power cut, %s', async (_, changes, transactions, lines) => {
  const { pos, posStore } = await testShop({ transactions })
  posStore.addItem(kopi, 2)
  await withPowerCut(() => pos.saveRecords({ transactions: [saleOfKopi(changes)] }))
  expect(posStore.items).toHaveLength(lines)
})

it.each([
  ['sends the members whose points a sale has changed', { memberId: 'MBR-1' }, true],
  ['sends no members for a sale without one', {}, false],
])('after a power cut, %s', async (_, changes, isUnsent) => {
  const { pos } = await testShop()
  await withPowerCut(() => pos.saveRecords({ transactions: [saleOfKopi(changes)] }))
  expect(pos._membersDirty).toBe(isUnsent)
})

it.each([
  ['that has forgotten the edit', (work: () => unknown) => withPowerCut(work)],
  [
    'that has emptied the key-value store',
    async (work: () => unknown) => {
      // With no mirrored staff to compare with, `markEditedStaff` takes '' as the known date, and
      // any `updatedAt` is later than that.
      await work()
      localStorage.clear()
      await reloadShop()
    },
  ],
])('staff edited without a line is still sent after a power cut %s', async (_, cutAfter) => {
  const { pos } = await testShop()
  // Nothing but a push clears a mark, so one that was set from the start would let the last
  // expectation pass for nothing.
  expect(pos._employeesDirty).toBe(false)
  await cutAfter(() => {
    const dismissed = { ...cashier, isActive: false, status: 'INACTIVE', updatedAt: minutes(0) }
    return pos.saveRecords({ employees: [normalizeEmployeeRecord(dismissed, STORE_ID)] })
  })
  expect(pos.employees.find(({ nik }) => nik === cashier.nik)?.isActive).toBe(false)
  expect(pos._employeesDirty).toBe(true)
})

it.each([
  ['', 0],
  [' although the clock was set back meanwhile', -60],
])('after a power cut, a closed shift stays closed%s', async (_, minutesLater) => {
  onTestFinished(() => void vi.useRealTimers())
  const { pos } = await testShop()
  // Only `Date` is faked, so real timers go on running for the storage work. At -60 the closing is
  // dated before the shift was opened, and must still end it.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(minutes(minutesLater)) })
  await withPowerCut(() => klerkRepository.saveClosing(0))
  expect(pos.activeShift).toBeNull()
})

it('after a power cut that has forgotten two closings, the first shift stays closed too', async () => {
  const { pos } = await testShop({ user: cashier })
  await withPowerCut(async () => {
    await klerkRepository.saveClosing(0)
    // The note of the last closing names this later opening. The first shift is then recognised
    // only by having opened earlier while no shift is stored as open.
    storeActiveShift(pos, shiftOf(cashier, { openedAt: minutes(1) }))
    await klerkRepository.saveClosing(0)
  })
  expect(pos.activeShift).toBeNull()
})

it('after a power cut, a shift stays open that was opened after a closing with a clock ahead', async () => {
  const { pos } = await testShop({ user: cashier })
  await klerkRepository.saveClosing(0)
  // Dated an hour ahead, the closing looks later than the shift opened at minute 1. Judged by the
  // closing's time instead of the opening, that shift would end.
  const future = pos.klerkHistory.map((closing) => ({ ...closing, createdAt: minutes(60) }))
  pos.activeShift = shiftOf(cashier, { openedAt: minutes(1) })
  localStorage.setItem(STORAGE_KEYS.ACTIVE_SHIFT, JSON.stringify(pos.activeShift))
  localStorage.removeItem(STORAGE_KEYS.KLERK_HISTORY)
  await withPowerCut(() => pos.saveRecords({ klerkHistory: future }))
  expect(pos.activeShift?.status).toBe('OPEN')
})

it('a shift that an older version has closed meanwhile stays closed when the update comes back', async () => {
  const { pos } = await testShop({ user: cashier, shift: null })
  storeActiveShift(pos, shiftOf(cashier, { openedAt: minutes(-60) }))
  // Cleared by hand, so that the copy in the object store still says open. Only the closing at
  // -30, which came after the opening at -60 and isn't among the copy's known ones, tells that it
  // is over.
  pos.activeShift = null
  localStorage.removeItem(STORAGE_KEYS.ACTIVE_SHIFT)
  await pos.saveRecords({ klerkHistory: [normalizeKlerkRecord({ terminal: 'K1', createdAt: minutes(-30) }, STORE_ID)] })
  await reloadShop()
  expect(pos.activeShift).toBeNull()
})

it('an update ends no open shift, though the clock was ahead at the last closing', async () => {
  const { pos } = await testShop({ user: cashier })
  // This opening lies 600 minutes ahead, so the open shift looks older than the last closed one.
  // That order counts only when the stored copy is null.
  const closed = { openedAt: minutes(600), cashierNik: cashier.nik, date: '2030-01-01' }
  await pos.saveRecords({ settings: [{ key: closedShiftKey('K1'), value: closed }] })
  await reloadShop()
  expect(pos.activeShift?.status).toBe('OPEN')
})

it('a shift and its float outlast the key-value store, until the shift is closed', async () => {
  const { pos } = await testShop({ user: cashier, shift: null })
  const shift = shiftOf(cashier, { initialCash: 123_000 })
  await withPowerCut(() => storeActiveShift(pos, shift))
  expect(pos.activeShift).toEqual(shift)
  expect(JSON.parse(localStorage.getItem(STORAGE_KEYS.ACTIVE_SHIFT) ?? '')).toEqual(shift)

  await klerkRepository.saveClosing(0)
  localStorage.removeItem(STORAGE_KEYS.ACTIVE_SHIFT)
  await reloadShop()
  expect(pos.activeShift).toBeNull()
})

it('a shift that was closed at the other slot stays closed when the till goes back to its own', async () => {
  const { pos } = await testShop({ user: cashier, shift: null })
  storeActiveShift(pos, shiftOf(cashier))
  // The note of a closing is kept per slot, the copy of the open shift under one key. Back at K1,
  // a copy left open would bring the shift back.
  localStorage.setItem(STORAGE_KEYS.TERMINAL_SLOT, 'K2')
  await klerkRepository.saveClosing(0)
  localStorage.setItem(STORAGE_KEYS.TERMINAL_SLOT, 'K1')
  await reloadShop()
  expect(pos.activeShift).toBeNull()
})

it('after a power cut, a shift that was taken over is not that of the former cashier again', async () => {
  const { pos } = await testShop({ user: cashier, shift: null })
  const shift = shiftOf(cashier)
  storeActiveShift(pos, shift)
  // The opening stays the same, so the two differ only in their content, and the stored copy has
  // to win over the mirror.
  const taken = { ...shiftOf(storeHead), openedAt: shift.openedAt, takenOverFrom: cashier.nik }
  await withPowerCut(() => storeActiveShift(pos, taken))
  expect(pos.activeShift).toEqual(taken)
})
