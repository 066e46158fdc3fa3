import {
  INITIAL_SETTINGS,
  isPlainObject,
  type PlainRecord,
  type StoreSettings,
  toTrimmedText,
} from '../../domain/index.js'
import { type BackupField, backupFields, type PosLists } from '../../store/disk/collections.js'

const VERSION = '2.0.0-retail'

/** The settings that a backup leaves out. */
export const SECRET_SETTINGS: readonly string[] = ['midtransServerKey', 'supervisorPin', 'cosPin', 'ownerPin']

/** What a store has that a backup keeps. */
export type Shop = Pick<PosLists, BackupField> & { settings: StoreSettings }

/** A file of the right shape. Its records are still as somebody else has written them. */
export type BackupPayload = Partial<Record<BackupField, readonly PlainRecord[]>> & {
  products: readonly PlainRecord[]
  settings: PlainRecord
  backupDate?: unknown
  storeId?: unknown
}

export function buildBackupPayload(shop: Shop, backupDate: string): object {
  return {
    backupDate,
    version: VERSION,
    settings: Object.fromEntries(Object.entries(shop.settings).filter(([name]) => !SECRET_SETTINGS.includes(name))),
    ...Object.fromEntries(backupFields.map((field) => [field, shop[field]])),
    // A digest gives a PIN away as well: there are too few of them.
    employees: shop.employees.map(({ pin, doubtedPin, ...employee }) => employee),
  }
}

/** Another program's file may have "products" and "settings" too, and would empty the store. */
export function isBackupPayload(data: unknown): data is BackupPayload {
  if (!isPlainObject(data) || !isPlainObject(data.settings) || !isRecordList(data.products)) return false
  return (
    backupFields.every((field) => data[field] === undefined || isRecordList(data[field])) &&
    data.products.every(({ id, name }) => isText(id) && toTrimmedText(id) !== '' && isText(name)) &&
    Object.entries(data.settings).every(([name, value]) => fitsSetting(name, value))
  )
}

function isRecordList(value: unknown): value is PlainRecord[] {
  return Array.isArray(value) && value.every(isPlainObject)
}

function isText(value: unknown): boolean {
  return typeof value === 'string' || typeof value === 'number'
}

/** A known setting of the wrong type would break the screens at every start. */
function fitsSetting(name: string, value: unknown): boolean {
  const known: StoreSettings = INITIAL_SETTINGS
  if (value === null || !Object.hasOwn(known, name)) return true
  return typeof known[name] === 'string' ? typeof value === 'string' : typeof value !== 'object'
}
