import { APP_CONFIG, type EmployeeRecord, STORAGE_KEYS, type StoreSettings } from '../../src/domain/index.js'
import { collections, type ListField, type ListRecord } from '../../src/store/disk/collections.js'
import type { ActiveShiftRecord } from '../../src/store/disk/session_records.js'
import { cashier, gula, kopi, mie, owner, STORE_ID, STORE_NAME, shiftOf, storeHead } from './samples.js'

/** A record needs only the fields that its test is about; the list's normaliser fills in the rest. */
type Lists = { [Field in ListField]?: readonly Sketch<ListRecord<Field>>[] }
type Sketch<Value> = unknown extends Value ? Value : { [Name in keyof Value]?: Sketch<Value[Name]> }

/** Without options: the cashier signed in, her shift open, the three employees and the three products. */
export interface ShopOptions extends Lists {
  user?: EmployeeRecord | null
  /** What differs from a shift that the user has just opened; null when none is open. */
  shift?: Partial<ActiveShiftRecord> | null
  settings?: StoreSettings
  /** Further entries of the key-value store. Objects are stored as JSON, and null leaves a usual entry out. */
  storage?: Readonly<Record<string, string | object | null>>
}

/** What a device has stored before its page opens. */
export interface Device {
  keyValues: [key: string, text: string][]
  records: [store: string, rows: object[]][]
}

export function deviceOf(options: ShopOptions = {}): Device {
  const { user = cashier, shift = user && {}, settings, storage } = options
  const employees = [owner, storeHead, cashier].filter(({ nik }) => nik !== user?.nik).concat(user ?? [])
  const given: Lists = { employees: employees.sort(byNik), products: [kopi, gula, mie], ...options }
  const lists = Object.keys(collections)
    .filter((field): field is ListField => field in given)
    .map((field) => {
      const { store, keys, cap, normalize } = collections[field]
      const rows = (given[field] ?? []).map((row) => normalize(row, STORE_ID))
      return { store, rows, mirror: [keys[0], rows.slice(0, cap || undefined)] }
    })
  const entries: Record<string, unknown> = {
    [STORAGE_KEYS.INSTALLED]: 'true',
    [STORAGE_KEYS.EPOCH]: APP_CONFIG.CURRENT_EPOCH,
    [STORAGE_KEYS.LICENSE]: { storeId: STORE_ID, clientName: STORE_NAME, pin: owner.pin },
    [STORAGE_KEYS.SETTINGS]: { storeId: STORE_ID, storeName: STORE_NAME, ...settings },
    [STORAGE_KEYS.ACTIVE_EMPLOYEE]: user,
    [STORAGE_KEYS.ACTIVE_SHIFT]: shift && shiftOf(user ?? cashier, shift),
    [STORAGE_KEYS.ONBOARDING_SEEN]: 'true',
    ...Object.fromEntries(lists.map(({ mirror }) => mirror)),
    ...storage,
  }
  return {
    keyValues: Object.entries(entries)
      .filter(([, value]) => value !== null)
      .map(([key, value]) => [key, typeof value === 'string' ? value : JSON.stringify(value)]),
    records: lists.map(({ store, rows }) => [store, rows]),
  }
}

function byNik(a: EmployeeRecord, b: EmployeeRecord): number {
  return a.nik.localeCompare(b.nik)
}
