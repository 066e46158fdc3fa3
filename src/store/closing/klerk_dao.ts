import {
  type CashDropRecord,
  type ExpenseRecord,
  formatDateIsoLocal,
  type KlerkRecord,
  mergeCashDropRecords,
  normalizeExpenseRecord,
  normalizeKlerkRecord,
  type ReturnRecord,
  type TransactionRecord,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { readStorageItem, removeStorageItem, writeStorageItem } from '../disk/key_value.js'
import { type ClosingDays, closingDays } from '../disk/session_records.js'
import { clearActiveShift } from '../state/active_shift.js'
import type { POSStore } from '../state/pos_state.js'
import { clockOutOf } from './clock_out.js'
import type { Cashier, ClosingScope } from './klerk_ownership.js'
import {
  openCashDrops,
  openDrawerExpenses,
  openInstalments,
  openReturns,
  openSales,
  openSupplierCash,
  unlinkedCashDrops,
} from './open_records.js'

export type KeyValueStore = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

const deviceStorage: KeyValueStore = {
  getItem: (key) => readStorageItem(key) ?? null,
  setItem: writeStorageItem,
  removeItem: removeStorageItem,
}

/** Where a page without `pos` finds its lists. */
const mirrored = {
  klerkHistory: { key: 'drovi_pos_klerk_history', save: (pos: POSStore) => pos.saveKlerkHistory() },
  cashDrops: { key: 'drovi_pos_cashdrops', save: (pos: POSStore) => pos.saveCashDrops() },
  expenses: { key: 'drovi_pos_expenses', save: (pos: POSStore) => pos.saveExpenses() },
}

/** The shift closings, and the records that they count and are then linked to. */
export class KlerkDao {
  readonly storage: KeyValueStore | null
  readonly posStore: POSStore | null

  constructor(storage: KeyValueStore | null = null, posStore: POSStore | null = null) {
    this.storage = storage
    this.posStore = posStore
  }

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

  getLatestKlerkToday(nik?: string, date?: string): KlerkRecord | null {
    const day = date || formatDateIsoLocal()
    const isOfCashier = ({ cashierNik }: KlerkRecord) => !nik || !cashierNik || cashierNik === nik
    return this.getKlerkHistory().find((closing) => closing.date === day && isOfCashier(closing)) ?? null
  }

  /** Puts the closing at the head of the history and clocks its cashier out. */
  saveKlerkRecord(closing: KlerkRecord): KlerkRecord {
    if (!closing) throw new Error('klerkDoc tidak boleh kosong')
    const history = this.getKlerkHistory()
    history.unshift(closing)
    attempt(() => this.#save('klerkHistory', history))

    const pos = this._getPos()
    const { first } = this.#daysUntil(closing.date)
    const clockOut = pos && clockOutOf(closing, pos.attendance, pos.currentUser, first)
    if (clockOut) {
      pos.attendance.unshift(clockOut)
      attempt(() => pos.saveAttendance())
    }
    return closing
  }

  getUnklerkedTransactions(user?: Cashier | null, slot?: string): TransactionRecord[] {
    return openSales(this._getPos()?.transactions ?? [], { activeUser: user, terminalSlot: slot })
  }

  /** Here and below, the date is the last day that counts: today, when none is given. */
  getUnklerkedReturns(user?: Cashier | null, date?: string, slot?: string): ReturnRecord[] {
    const scope = { activeUser: user, terminalSlot: slot }
    return openReturns(this._getPos()?.returns ?? [], scope, this.#daysUntil(date))
  }

  getUnklerkedCashDrops(date?: string, user?: Cashier | null, slot?: string): CashDropRecord[] {
    return openCashDrops(this.getCashDrops(), { activeUser: user, terminalSlot: slot }, this.#daysUntil(date))
  }

  getUnklerkedDrawerExpenses(date?: string, user?: Cashier | null, slot?: string): ExpenseRecord[] {
    return openDrawerExpenses(this.#expenses(), { activeUser: user, terminalSlot: slot }, this.#daysUntil(date))
  }

  /** Copies, with those that only the mirror has. */
  getCashDrops(): CashDropRecord[] {
    return mergeCashDropRecords(this.#readMirror('cashDrops'), this._getPos()?.cashDrops)
  }

  markTransactionsKlerked(sales: readonly TransactionRecord[], klerkId: string): void {
    const pos = this._getPos()
    const ids = new Set(sales.map(({ id }) => id))
    // A pull may have put new objects in the place of the given ones.
    const current = pos?.transactions.filter(({ id }) => ids.has(id)) ?? []
    link([...sales, ...current], { klerkId, klerked: true }, () => pos?.saveTransactions())
  }

  markReturnsKlerked(date: string, klerkId: string, scope: ClosingScope): void {
    const pos = this._getPos()
    const open = openReturns(pos?.returns ?? [], scope, this.#daysUntil(date))
    link(open, { klerkId }, () => pos?.saveReturns())
  }

  markCashDropsKlerked(date: string, klerkId: string, scope: ClosingScope): void {
    const drops = this.getCashDrops()
    const open = unlinkedCashDrops(drops, scope, this.#daysUntil(date))
    link(open, { klerkId, klerked: true, updatedAt: new Date().toISOString() }, () => {
      const pos = this._getPos()
      if (pos) pos.cashDrops = drops
      this.#save('cashDrops', drops)
    })
  }

  markDrawerExpensesKlerked(date: string, klerkId: string, scope: ClosingScope): void {
    const expenses = this.#expenses()
    const open = openDrawerExpenses(expenses, scope, this.#daysUntil(date))
    link(open, { klerkId }, () => this.#save('expenses', expenses))
  }

  /** All instalments, though only those in cash were counted. */
  markInstalmentsKlerked(klerkId: string, scope: ClosingScope): void {
    const pos = this._getPos()
    link(openInstalments(pos?.kasbonPayments ?? [], scope), { klerkId }, () => pos?.saveKasbonPayments())
  }

  markSupplierCashKlerked(klerkId: string, scope: ClosingScope): void {
    const pos = this._getPos()
    const open = openSupplierCash(pos?.supplierReturns ?? [], scope)
    link(open, { klerkId, klerked: true }, () => pos?.saveSupplierReturns())
  }

  clearActiveShift(): void {
    clearActiveShift(this._getPos(), (key) => this._getStorage().removeItem(key))
  }

  #daysUntil(date?: string): ClosingDays {
    return closingDays(this._getPos()?.activeShift, date)
  }

  #expenses(): ExpenseRecord[] {
    return this._getPos()?.expenses ?? this.#readMirror('expenses').map((row) => normalizeExpenseRecord(row))
  }

  #readMirror(field: keyof typeof mirrored): unknown[] {
    const list = readStored(this._getStorage(), mirrored[field].key)
    return Array.isArray(list) ? list : []
  }

  #save(field: keyof typeof mirrored, list: readonly object[]): void {
    const pos = this._getPos()
    const { key, save } = mirrored[field]
    if (pos) save(pos)
    else this._getStorage().setItem(key, JSON.stringify(list))
  }
}

export function readStored(storage: KeyValueStore, key: string): unknown {
  try {
    return JSON.parse(storage.getItem(key) ?? 'null') ?? undefined
  } catch (error) {
    console.warn(`[KlerkDao] ${key} tidak terbaca:`, error)
    return undefined
  }
}

interface ClosingMark {
  klerkId: string
  klerked?: true
  updatedAt?: string
}

/** Marks records as counted. The backend has to learn of it, whatever it knew of them before. */
function link(records: readonly object[], mark: ClosingMark, save: () => void): void {
  if (mark.klerkId === '' || records.length === 0) return
  for (const record of records) Object.assign(record, mark, { synced: false, cloudSynced: false })
  attempt(save)
}

/** The closing itself is saved by then, so a failure is told to the developer and nothing stops half-way. */
function attempt(step: () => void): void {
  try {
    step()
  } catch (error) {
    console.error('[KlerkDao]', error)
  }
}
