import {
  CLOSING_STAMPS,
  dedupeById,
  type EmployeeRecord,
  isOwner,
  isSamePin,
  normalizeEmployeeRecord,
  normalizeRecordDate,
  normalizeStoreAccountRecord,
  readRecordStoreId,
  resolveActiveTerminalSlot,
  resolveCurrentStoreId,
  STORAGE_KEYS,
  type StoreAccountRecord,
  type TransactionRecord,
  toTrimmedText,
} from '../../../domain/index.js'
import { callGlobal } from '../../../globals.js'
import { closingsOf } from '../../closing/drawer_float.js'
import { readJson, readStorageItem, removeStorageItem, writeStorageItem } from '../../disk/key_value.js'
import { mergeSaleCopies } from '../../disk/merge_rules.js'
import { closingDays } from '../../disk/session_records.js'
import type { POSStore } from '../pos_state.js'

/** A shop whose last closing is older doesn't count its drawers. */
const LONGEST_WITHOUT_CLOSING_MS = 7 * 86_400_000

const OLDER_NAMES = ['store_id', 'is_active', 'active', 'created_at', 'updated_at']

/** The store that this device is signed in to. */
export function readStoreAccount(): StoreAccountRecord | null {
  return callGlobal('getStoredStoreAccount') ?? normalizeStoreAccountRecord(readJson(STORAGE_KEYS.LICENSE))
}

/** Answers a clean record; whoever holds the given one sees the same values in it. */
export function normalizeEmployee(pos: POSStore, employee: object): EmployeeRecord {
  const record = normalizeEmployeeRecord(employee, resolveCurrentStoreId(pos.settings.storeId))
  for (const name of OLDER_NAMES) Reflect.deleteProperty(employee, name)
  Object.assign(employee, record)
  return record
}

/** The one writer of the owner's PIN. A copy that it left out would bring the old PIN back at the next start. */
export function syncOwnerPinEverywhere(pos: POSStore, pin: string, markDirty = true): void {
  const ownerPin = toTrimmedText(pin)
  if (ownerPin === '') return
  const { settings, currentUser } = pos
  if (!isSamePin(settings.supervisorPin, ownerPin) || !isSamePin(settings.cosPin, ownerPin)) {
    pos.settings = { ...settings, supervisorPin: ownerPin, cosPin: ownerPin }
    pos.saveSettings(markDirty)
  }
  // The owner page would open by a PIN that is no longer the owner's.
  const digestKey = STORAGE_KEYS.OWNER_PIN_HASH_PREFIX + settings.storeId
  if (!isSamePin(readStorageItem(digestKey), ownerPin)) removeStorageItem(digestKey)
  // Also over its own digest: sealed anew, a typed PIN refills a vault that has lost it.
  writeAccountPin(ownerPin)
  const outdated = pos.employees.filter((employee) => isOwner(employee) && !isSamePin(employee.pin, ownerPin))
  for (const owner of outdated) {
    // Neither a first PIN nor a confirmed one is an edit: this copy must not look newer than the owner in the backend.
    if (markDirty && owner.pin !== '') owner.updatedAt = new Date().toISOString()
    owner.pin = ownerPin
  }
  if (outdated.length > 0) pos.saveEmployees(markDirty)
  if (currentUser && isOwner(currentUser)) pos.saveCurrentUser({ ...currentUser, pin: ownerPin })
  void pos.pinSealer?.seal()
}

export function writeAccountPin(pin: string): void {
  const account = readStoreAccount()
  if (!account || account.pin === pin) return
  // In place: the account service holds the same record and would write its old PIN back.
  account.pin = pin
  writeStorageItem(STORAGE_KEYS.LICENSE, JSON.stringify(account))
}

/** Which of the store's tills this device is, wherever that is looked up. */
export function writeAccountSlot(activeSlot: StoreAccountRecord['activeSlot']): void {
  writeStorageItem(STORAGE_KEYS.TERMINAL_SLOT, activeSlot)
  const account = readStoreAccount()
  if (account) writeStorageItem(STORAGE_KEYS.LICENSE, JSON.stringify(Object.assign(account, { activeSlot })))
}

/** Puts the sales in order for the next closing, which must count neither those of other devices nor forgotten ones. */
export function sanitizeTransactions(pos: POSStore): void {
  const sales = dedupeById(pos.transactions, mergeSaleCopies)
  const { first } = closingDays(pos.activeShift)
  const countedUntil = lastClosingAt(pos) ?? Number.POSITIVE_INFINITY
  let changed = sales.length < pos.transactions.length
  for (const sale of sales) if (repairSale(sale, first, countedUntil)) changed = true
  if (!changed) return
  pos.transactions = sales
  pos.saveTransactions()
}

/** When this drawer was counted last, in a shop that closes its shifts: what it has sold since is still to be counted. */
export function lastClosingAt(pos: POSStore): number | undefined {
  const [last] = closingsOf(resolveActiveTerminalSlot(pos), pos.klerkHistory)
  const at = Date.parse(last?.createdAt ?? '')
  return at > Date.now() - LONGEST_WITHOUT_CLOSING_MS ? at : undefined
}

function repairSale(sale: TransactionRecord, firstOpenDay: string, countedUntil: number): boolean {
  const missing: Partial<TransactionRecord> = {}
  if (!sale.storeId && readRecordStoreId(sale)) missing.storeId = readRecordStoreId(sale)
  if (!sale.invoiceNumber) missing.invoiceNumber = sale.id
  if (!sale.klerkId) {
    const day = normalizeRecordDate(sale.date, sale.createdAt)
    const isPast = day !== '' && day < firstOpenDay && !(Date.parse(sale.createdAt) > countedUntil)
    // A sale of this device says who made it, and null while it is open.
    const isOfOtherDevice = sale.klerkId === undefined && !(sale.createdAt && sale.cashierNik)
    if (isOfOtherDevice) missing.klerkId = CLOSING_STAMPS.OTHER_DEVICE
    // One that names its shift waits for the closing of that, whatever the clock said.
    else if (!sale.shiftOpenedAt && isPast) missing.klerkId = CLOSING_STAMPS.FORGOTTEN
  }
  Object.assign(sale, missing)
  return Object.keys(missing).length > 0
}
