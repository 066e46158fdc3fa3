/*
 * Turns loose input into a complete closing of a cashier's shift. The constructor does all the
 * work: it reads each field under its accepted names, then reckons what is missing from fields it
 * has already set, so the order of its assignments matters. Dates come from `createdAt`, the id
 * from date, terminal and store, and the status from the variance, which itself needs the expected
 * and the counted cash. What the input already states wins over what would be reckoned, so a
 * stored closing comes back unchanged through `toJSON` and `fromJSON`.
 */
import { DOCUMENT_PREFIXES } from '../base/constants.js'
import { formatDateIso, formatDottedTime, formatLocalIsoDate } from '../base/dates.js'
import { amountOf, filledText, firstPresent, presentText, toTrimmedText } from '../base/fields.js'
import { generateScopedDocumentId, randomBetween } from '../base/ids.js'
import type { ModelValidationResult } from '../base/model_validation.js'
import { digitsOf } from '../base/phone.js'
import { toPlainRecord } from '../base/plain_record.js'
import { isRealStoreId } from '../base/store_identity.js'
import { calculateExpectedCash, determineCashStatus } from './shift_cash.js'

/**
 * Stands in `storeId` when the input names no store. The constructor blanks it before making an
 * id, so it never becomes part of one.
 */
const NO_STORE = 'DEFAULT_STORE'

/**
 * What is stored of a closing. The two totals are left out because they can be summed again from
 * the sales fields.
 */
type KlerkData = Omit<KlerkModel, 'totalOmzet' | 'nonCashTotal' | 'validate' | 'toJSON'>

export class KlerkModel {
  static readonly calculateExpectedCash = calculateExpectedCash
  static readonly determineStatus = determineCashStatus

  id: string
  storeId: string
  date: string
  time: string
  cashierNik: string
  cashierName: string
  shift: string
  terminal: string
  posNumber: string
  initialCash: number
  cashSales: number
  cashRefunds: number
  cashDropAmount: number
  drawerExpenseAmount: number
  qrisSales: number
  edcSales: number
  expectedCash: number
  physicalCash: number
  /**
   * Counted less expected cash, unless the input brings its own: above zero there is too much in
   * the drawer, below zero too little.
   */
  variance: number
  status: string
  notes: string
  supervisor: string
  createdAt: string
  synced: boolean

  constructor(input: unknown = {}) {
    const record = toPlainRecord(input)
    // Must come first, since the date and the time below fall back on it.
    this.createdAt = filledText(record, ['createdAt'], new Date().toISOString())
    this.date = filledText(record, ['date'], formatDateIso(this.createdAt))
    this.time = filledText(record, ['time'], formatDottedTime(this.createdAt))
    this.storeId = filledText(record, ['storeId', 'store_id'], NO_STORE)
    this.terminal = toTrimmedText(record.terminal || record.posNumber) || 'POS-01'
    this.posNumber = this.terminal
    // The slot serves only to make the id and isn't kept as a field. A terminal such as k2 can
    // stand in for it, while POS-01 fails the pattern below and is passed on as no slot.
    const slot = toTrimmedText(record.terminalSlot || this.terminal)
    // An id that came with the input is kept, or a stored closing would turn into a new one each
    // time it is read.
    this.id =
      presentText(record, ['id']) ||
      KlerkModel.generateId(
        this.date,
        undefined,
        /^K\d+$/i.test(slot) ? slot : '',
        this.storeId === NO_STORE ? '' : this.storeId,
      )
    this.cashierNik = filledText(record, ['cashierNik'], '1001')
    this.cashierName = filledText(record, ['cashierName', 'cashier', 'cashier_name'], 'Kasir')
    this.shift = filledText(record, ['shift'], 'Shift 1')
    this.initialCash = amountOf(record, ['initialCash', 'openingCash', 'opening_cash'])
    this.cashSales = amountOf(record, ['cashSales'])
    this.cashRefunds = amountOf(record, ['cashRefunds'])
    this.cashDropAmount = amountOf(record, ['cashDropAmount'])
    this.drawerExpenseAmount = amountOf(record, ['drawerExpenseAmount', 'drawer_expense_amount'])
    this.qrisSales = amountOf(record, ['qrisSales'])
    this.edcSales = amountOf(record, ['edcSales'])
    // The fallback needs the four amounts set above. Sales of 500,000 alone give 500,000, but a
    // stored 650,000 would be taken instead.
    this.expectedCash = amountOf(
      record,
      ['expectedCash'],
      calculateExpectedCash(this.cashSales, this.cashRefunds, this.cashDropAmount, this.drawerExpenseAmount),
    )
    this.physicalCash = amountOf(record, ['physicalCash', 'physicalTotal', 'actualCash', 'actual_cash'])
    // With 480,000 counted and 500,000 expected this is -20,000, and the status below becomes
    // KURANG.
    this.variance = amountOf(
      record,
      ['variance', 'cashDifference', 'diff', 'discrepancy'],
      this.physicalCash - this.expectedCash,
    )
    this.status = filledText(record, ['status'], determineCashStatus(this.variance))
    this.notes = presentText(record, ['notes', 'note'])
    this.supervisor = filledText(record, ['supervisor'], 'Setoran Mandiri')
    this.synced = Boolean(firstPresent(record, 'synced', 'isSynced'))
  }

  static fromJSON(json: unknown): KlerkModel {
    return new KlerkModel(json)
  }

  /** A closing of a known terminal or store gets an id that no other till can make. */
  static generateId(date?: string, sequence?: string | number | null, slot?: string, storeId?: string): string {
    const realStoreId = isRealStoreId(storeId) ? storeId : ''
    // A sequence turns the scoped id off. One known part is enough for it: a slot without a real
    // store, or a real store, which then gets slot K1.
    if (!sequence && (slot || realStoreId)) {
      return generateScopedDocumentId(DOCUMENT_PREFIXES.KLERK_SHIFT, realStoreId, slot || 'K1')
    }
    // Eight digits are the year, month and day, so 2026-07-04 gives 20260704 and a time behind the
    // date is cut off. Without a date the local day counts.
    const day = digitsOf(date || formatLocalIsoDate()).slice(0, 8)
    return `${DOCUMENT_PREFIXES.KLERK_SHIFT}-${day}-${sequence || randomBetween(100, 999)}`
  }

  /**
   * Sales of 70,000 in cash, 20,000 by QRIS and 10,000 by EDC make 100,000. Refunds, drops and
   * expenses aren't taken off.
   */
  get totalOmzet(): number {
    return this.cashSales + this.nonCashTotal
  }

  get nonCashTotal(): number {
    return this.qrisSales + this.edcSales
  }

  /**
   * Gathers every error instead of stopping at the first. The constructor fills in the id and the
   * NIK, so those two checks matter for a model whose fields were changed afterwards.
   */
  validate(): ModelValidationResult {
    const errors: string[] = []
    if (!this.id) errors.push('ID Klerk wajib ada')
    if (!this.cashierNik) errors.push('NIK Kasir wajib ada')
    // NaN needs its own check because NaN < 0 is false. Zero passes, since an empty drawer is a
    // valid count.
    if (Number.isNaN(this.physicalCash) || this.physicalCash < 0) {
      errors.push('Nominal fisik uang kasir harus valid')
    }
    return { isValid: errors.length === 0, errors }
  }

  /**
   * `JSON.stringify` calls this by itself. The spread copies own fields only, so the getters and
   * methods on the prototype stay behind.
   */
  toJSON(): KlerkData {
    // The keys come in the order in which the fields are declared.
    return { ...this }
  }
}
