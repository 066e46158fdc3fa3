/*
 * Reads and adds shift closings, picks out the sales, returns, cash drops and drawer expenses that
 * are still open, and marks them with the id of the closing that counts them. The live page state
 * comes first; without it, closings, drops and expenses are read from JSON lists in key-value
 * storage, while sales and returns are empty. The mark methods assign the mark in place and save a
 * list only when something in it was marked. Saves through the page are started but not awaited.
 */
import {
  type CashDropRecord,
  type ExpenseRecord,
  formatDateIsoLocal,
  isRealStoreId,
  type KlerkRecord,
  mergeCashDropRecords,
  normalizeExpenseRecord,
  normalizeKlerkRecord,
  type ReturnRecord,
  readRecordStoreId,
  STORAGE_KEYS,
  type TransactionRecord,
  toPlainRecord,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { deviceStorage, type KeyValueStore } from '../disk/key_value.js'
import { closingDays } from '../disk/session_records.js'
import { clearActiveShift } from '../state/active_shift.js'
import type { POSStore } from '../state/pos_state.js'
import { clockOutOf } from './clock_out.js'
import { closingMark, type LinkedField } from './closing_write.js'
import type { Cashier, ClosingScope } from './klerk_ownership.js'
import {
  countedUntil,
  openCashDrops,
  openDrawerExpenses,
  openReturns,
  openSales,
  unlinkedCashDrops,
} from './open_records.js'

/** Where a page without `pos` finds its lists. */
const mirrored = {
  klerkHistory: { key: STORAGE_KEYS.KLERK_HISTORY, save: (pos: POSStore) => pos.saveKlerkHistory() },
  cashDrops: { key: STORAGE_KEYS.CASH_DROPS, save: (pos: POSStore) => pos.saveCashDrops() },
  expenses: { key: STORAGE_KEYS.EXPENSES, save: (pos: POSStore) => pos.saveExpenses() },
}

/** The shift closings and the records that they count. A whole closing is saved by `KlerkRepository`, in one piece. */
export class KlerkDao {
  readonly storage: KeyValueStore | null
  readonly posStore: POSStore | null

  constructor(storage: KeyValueStore | null = null, posStore: POSStore | null = null) {
    this.storage = storage
    this.posStore = posStore
  }

  /**
   * Looked up anew on each call, so an instance built before the page has its state can find it
   * later.
   */
  _getPos(): POSStore | undefined {
    return this.posStore ?? lookup('pos')
  }

  _getStorage(): KeyValueStore {
    return this.storage ?? deviceStorage
  }

  /** Newest first. */
  getKlerkHistory(): KlerkRecord[] {
    return this._getPos()?.klerkHistory ?? this.#readMirror('klerkHistory').map((row) => normalizeKlerkRecord(row))
  }

  getKlerkById(id: string): KlerkRecord | null {
    return this.getKlerkHistory().find((closing) => closing.id === id) ?? null
  }

  hasKlerkedToday(nik?: string, date?: string): boolean {
    return this.getLatestKlerkToday(nik, date) !== null
  }

  /**
   * An empty `date` means today. New closings go to the head of the history, so the first match is
   * the latest one.
   */
  getLatestKlerkToday(nik?: string, date?: string): KlerkRecord | null {
    const day = date || formatDateIsoLocal()
    // A missing NIK on either side matches: asked for '1002', a closing without a NIK counts and
    // one of '1003' doesn't.
    const isOfCashier = ({ cashierNik }: KlerkRecord) => !nik || !cashierNik || cashierNik === nik
    return this.getKlerkHistory().find((closing) => closing.date === day && isOfCashier(closing)) ?? null
  }

  /** Puts the closing at the head of the history and clocks its cashier out. */
  saveKlerkRecord(closing: KlerkRecord): KlerkRecord {
    if (!closing) throw new Error('klerkDoc tidak boleh kosong')
    const history = this.getKlerkHistory()
    // With page state this is the live array, so the page sees the closing at once; without it,
    // `#save` must write this very array back.
    history.unshift(closing)
    this.#save('klerkHistory', history)

    const pos = this._getPos()
    // The active shift goes in besides the closing's date, so it must still be set when this runs.
    const { first } = closingDays(pos?.activeShift, closing.date)
    const clockOut = pos && clockOutOf(closing, pos.attendance, pos.currentUser, first)
    if (clockOut) {
      pos.attendance.unshift(clockOut)
      void pos.saveAttendance()
    }
    return closing
  }

  /**
   * Takes no day and no time limit, unlike its counterparts for returns, drops and expenses.
   */
  getUnklerkedTransactions(user?: Cashier | null, slot?: string): TransactionRecord[] {
    return openSales(this._getPos()?.transactions ?? [], { activeUser: user, terminalSlot: slot })
  }

  /** In every method, `date` is the one day that counts, by default today. */
  getUnklerkedReturns(user?: Cashier | null, date?: string, slot?: string): ReturnRecord[] {
    const scope = { activeUser: user, terminalSlot: slot }
    return openReturns(this._getPos()?.returns ?? [], scope, this.#since(slot)).filter(isOfDay(date))
  }

  getUnklerkedCashDrops(date?: string, user?: Cashier | null, slot?: string): CashDropRecord[] {
    return openCashDrops(this.getCashDrops(), { activeUser: user, terminalSlot: slot }, this.#since(slot)).filter(
      isOfDay(date),
    )
  }

  getUnklerkedDrawerExpenses(date?: string, user?: Cashier | null, slot?: string): ExpenseRecord[] {
    return openDrawerExpenses(this.#expenses(), { activeUser: user, terminalSlot: slot }, this.#since(slot)).filter(
      isOfDay(date),
    )
  }

  /** Copies, with those of this store that only the mirror has. */
  getCashDrops(): CashDropRecord[] {
    const pos = this._getPos()
    const storeId = pos?.settings.storeId
    // Without a real store id every row passes; with one, a row must name that store or none.
    const isOwn = (row: unknown) => !isRealStoreId(storeId) || [storeId, ''].includes(readRecordStoreId(row))
    const mirrored = this.#readMirror('cashDrops').filter(isOwn)
    const mirroredIds = new Set(mirrored.map((row) => toPlainRecord(row).id))
    // With A and B in the mirror and B and C in the page, the merge gets A, B and the page's B,
    // and C follows as a copy.
    const [twice, once] = [true, false].map((isMirrored) =>
      (pos?.cashDrops ?? []).filter(({ id }) => mirroredIds.has(id) === isMirrored),
    )
    // Merging reads each record anew, which thousands of older drops don't need.
    return [...mergeCashDropRecords(mirrored, twice), ...(once ?? []).map((drop) => ({ ...drop }))]
  }

  markTransactionsKlerked(sales: readonly TransactionRecord[], klerkId: string): void {
    const pos = this._getPos()
    const ids = new Set(sales.map(({ id }) => id))
    // A pull may have put new objects in the place of the given ones.
    const current = pos?.transactions.filter(({ id }) => ids.has(id)) ?? []
    if (link('transactions', [...sales, ...current], klerkId)) void pos?.saveTransactions()
  }

  markReturnsKlerked(date: string, klerkId: string, scope: ClosingScope): void {
    const pos = this._getPos()
    // `link` changes the objects it is given, so these have to be the list's own, or the save
    // would miss the marks.
    const open = openReturns(pos?.returns ?? [], scope, this.#since(scope.terminalSlot)).filter(isOfDay(date))
    if (link('returns', open, klerkId)) void pos?.saveReturns()
  }

  markCashDropsKlerked(date: string, klerkId: string, scope: ClosingScope): void {
    // Each call makes new copies, so marking and saving must share this one array.
    const drops = this.getCashDrops()
    const open = unlinkedCashDrops(drops, scope, this.#since(scope.terminalSlot)).filter(isOfDay(date))
    if (!link('cashDrops', open, klerkId)) return
    const pos = this._getPos()
    // The page saves the list it holds, so the marked copies have to be put there first.
    if (pos) pos.cashDrops = drops
    this.#save('cashDrops', drops)
  }

  markDrawerExpensesKlerked(date: string, klerkId: string, scope: ClosingScope): void {
    // Kept in a variable because, without page state, a second call would build new records that
    // lack the marks.
    const expenses = this.#expenses()
    const open = openDrawerExpenses(expenses, scope, this.#since(scope.terminalSlot)).filter(isOfDay(date))
    if (link('expenses', open, klerkId)) this.#save('expenses', expenses)
  }

  clearActiveShift(): void {
    clearActiveShift(this._getPos(), (key) => this._getStorage().removeItem(key))
  }

  /**
   * Reckoned on each call from the history and the sales, so a closing saved in between may move
   * the limit.
   */
  #since(slot: string | undefined): number {
    const transactions = this._getPos()?.transactions ?? []
    return countedUntil({ klerkHistory: this.getKlerkHistory(), transactions }, slot)
  }

  #expenses(): ExpenseRecord[] {
    return this._getPos()?.expenses ?? this.#readMirror('expenses').map((row) => normalizeExpenseRecord(row))
  }

  #readMirror(field: keyof typeof mirrored): unknown[] {
    const list = readStored(this._getStorage(), mirrored[field].key)
    return Array.isArray(list) ? list : []
  }

  /**
   * `list` is written only without page state; otherwise the page saves its own list, and the
   * caller doesn't learn how that ended.
   */
  #save(field: keyof typeof mirrored, list: readonly object[]): void {
    const pos = this._getPos()
    const { key, save } = mirrored[field]
    if (pos) void save(pos)
    else this._getStorage().setItem(key, JSON.stringify(list))
  }
}

/**
 * The day is fixed when the filter is built, so one pass compares all its records with the same
 * date, even around midnight.
 */
function isOfDay(day = '') {
  const counted = day || formatDateIsoLocal()
  return ({ date }: { date: string }) => date === counted
}

/**
 * A missing key, a stored null and broken JSON all give undefined; the last also leaves a warning.
 */
export function readStored(storage: KeyValueStore, key: string): unknown {
  try {
    return JSON.parse(storage.getItem(key) ?? 'null') ?? undefined
  } catch (error) {
    console.warn(`[KlerkDao] ${key} tidak terbaca:`, error)
    return undefined
  }
}

/** Marks records as counted, and answers whether there is anything to save. */
function link(field: LinkedField, records: readonly object[], klerkId: string): boolean {
  // An empty id would mark records as counted by no closing, so nothing is touched or saved.
  if (!klerkId) return false
  const mark = closingMark(field, klerkId, new Date().toISOString())
  for (const record of records) Object.assign(record, mark)
  return records.length > 0
}
