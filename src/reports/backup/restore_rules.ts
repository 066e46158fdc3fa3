import {
  activeOwner,
  type EmployeeRecord,
  isOwner,
  isRealStoreId,
  type MemberRecord,
  normalizeSettingsRecord,
  type ProductRecord,
  readRecordStoreId,
  type StoreSettings,
  sanitizeStoreName,
  toTrimmedText,
} from '../../domain/index.js'
import {
  collections,
  type DocumentField,
  documentFields,
  type ListRecord,
  type PosLists,
} from '../../store/disk/collections.js'
import { asRestored } from '../../sync/members/member_merge.js'
import { type BackupPayload, SECRET_SETTINGS, type Shop } from './backup_file.js'
import { FileRecords } from './file_records.js'

/** What no file may set: it could send the store's PINs to another server, or make this till the other one. */
const DEVICE_SETTINGS = [
  ...SECRET_SETTINGS,
  'supabaseUrl',
  'supabaseKey',
  'terminalSlot',
  'terminalId',
  'newAccountPhone',
]

/** What a signed-in store has from its account. */
const ACCOUNT_SETTINGS = ['storeName', 'storePhone']

/** What another store's file never brings: where the customers' money goes, and what a receipt says of the shop. */
const PAYMENT_SETTING = /^(qris|midtrans|bank)/
const SHOP_SETTING = /^(store|receipt)/

export interface Restored {
  lists: Partial<PosLists> & Pick<PosLists, 'products'>
  settings: StoreSettings
}

/** The catalogue and prices of the file, the stock of the device, and the history of both. */
export function mergeSmart(device: Shop, payload: BackupPayload, storeId: string): Restored {
  const file = new FileRecords(payload, storeId)
  const histories = documentFields.map((field) => [field, joinHistory(field, device, file)])
  const lists = {
    ...Object.fromEntries(histories),
    products: mergeProducts(device.products, productsOf(file)),
    members: joinMembers(device.members, membersOf(file)),
    employees: device.employees.length > 0 ? device.employees : staffOf(device, file),
  }
  return { lists, settings: mergeSettings(device.settings, payload, file) }
}

export function mergeFull(device: Shop, payload: BackupPayload, storeId: string): Restored {
  const file = new FileRecords(payload, storeId)
  const lists = {
    ...Object.fromEntries(documentFields.map((field) => [field, historyOf(field, device, file)])),
    products: productsOf(file),
    members: membersOf(file),
    employees: staffOf(device, file),
  }
  return { lists, settings: mergeSettings(device.settings, payload, file) }
}

/**
 * The file's documents, as far along as the device knows them: a sale that was open in the file and has been closed since
 * would count at the next closing again. What this store has still to send stays, or nobody would have it any more.
 * An older file says nothing of the lists that came later.
 */
function historyOf<Field extends DocumentField>(
  field: Field,
  device: Pick<PosLists, DocumentField>,
  file: FileRecords,
): ListRecord<Field>[] {
  const { backup, merge } = collections[field]
  const own: ListRecord<Field>[] = device[field]
  const restored = file.list(field) ?? (backup === 'every file' ? [] : own)
  const ids = new Set(restored.map(({ id }) => id))
  const isOnlyHere = (record: ListRecord<Field>) => !record.synced && readRecordStoreId(record) === file.storeId
  const kept = own.filter((record) => ids.has(record.id) || isOnlyHere(record))
  return kept.length > 0 ? merge(kept, restored) : restored
}

function mergeSettings(device: StoreSettings, payload: BackupPayload, file: FileRecords): StoreSettings {
  const settings = normalizeSettingsRecord(payload.settings)
  const isForeign = file.isOfOtherStore || (file.isOfNoStore && isOtherName(settings, device))
  const hasStore = isRealStoreId(device.storeId)
  const isKept = (name: string) =>
    DEVICE_SETTINGS.includes(name) ||
    (hasStore && (ACCOUNT_SETTINGS.includes(name) || (isForeign && SHOP_SETTING.test(name)))) ||
    (isForeign && PAYMENT_SETTING.test(name))
  const taken = Object.entries(settings).filter(([name]) => !isKept(name))
  return { ...device, ...Object.fromEntries(taken), storeId: file.storeId }
}

function isOtherName(file: StoreSettings, device: StoreSettings): boolean {
  const [theirs, ours] = [file.storeName, device.storeName].map((name) => sanitizeStoreName(name).toLowerCase())
  return Boolean(theirs && ours) && theirs !== ours
}

/** This store's backend has none of another store's products. */
function productsOf(file: FileRecords): ProductRecord[] {
  const products = file.list('products') ?? []
  return file.isOfOtherStore ? products.map((product) => ({ ...product, synced: false })) : products
}

function mergeProducts(device: readonly ProductRecord[], file: readonly ProductRecord[]): ProductRecord[] {
  if (device.length === 0) return [...file]
  const byId = new Map(device.map((product) => [product.id, product]))
  const fileIds = new Set(file.map(({ id }) => id))
  // A barcode may have moved to another product since, so it only finds what no id has found; the active one last.
  const unmatched = device.filter(({ id, barcode }) => barcode !== '' && !fileIds.has(id))
  const byBarcode = new Map(
    unmatched.toSorted((a, b) => Number(a.isActive) - Number(b.isActive)).map((product) => [product.barcode, product]),
  )
  const merged = file.map((product) => {
    const twin = product.isActive ? byBarcode.get(product.barcode) : undefined
    const own = byId.get(product.id) ?? twin
    if (own === twin) byBarcode.delete(twin?.barcode ?? '')
    const synced = product.synced !== false && own?.synced !== false
    return { ...product, ...(own && { id: own.id, stock: own.stock }), ...(own?.image && { image: own.image }), synced }
  })
  const mergedIds = new Set(merged.map(({ id }) => id))
  return [...merged, ...device.filter(({ id }) => !mergedIds.has(id))]
}

function membersOf(file: FileRecords): MemberRecord[] {
  return (file.list('members') ?? []).map(asRestored)
}

/** Adds the file's members whom the device knows neither by phone nor by id: a phone may have been corrected since. */
function joinMembers(device: readonly MemberRecord[], file: readonly MemberRecord[]): MemberRecord[] {
  const [ids, phones] = [new Set(device.map(({ id }) => id)), new Set(device.map(({ phone }) => phone))]
  return [...device, ...file.filter(({ id, phone }) => phone !== '' && !phones.has(phone) && !ids.has(id))]
}

/** The records of both, sorted as a start would sort them: the file may hold newer ones than the device. */
function joinHistory<Field extends DocumentField>(
  field: Field,
  device: Pick<PosLists, DocumentField>,
  file: FileRecords,
) {
  const own: ListRecord<Field>[] = device[field]
  const ids = new Set(own.map(({ id }) => id))
  const missing = file.list(field)?.filter(({ id }) => !ids.has(id)) ?? []
  return missing.length > 0 ? collections[field].merge(own, missing) : own
}

/**
 * A file has no PINs, so everybody keeps the one on this device, and whoever it makes an owner gets the owner's; and no
 * file locks the owner out.
 */
function staffOf({ employees, settings }: Shop, file: FileRecords): EmployeeRecord[] {
  const owner = activeOwner(employees)
  const ownerPin = toTrimmedText(settings.supervisorPin || settings.cosPin || owner?.pin)
  const restored = file.list('employees')?.map((employee): EmployeeRecord => {
    const { pin, doubtedPin } = employees.find(({ nik }) => nik === employee.nik) ?? employee
    return {
      ...employee,
      pin: (isOwner(employee) && ownerPin) || pin || employee.pin,
      ...(doubtedPin && { doubtedPin }),
    }
  })
  const staff = restored ?? employees
  return owner && !activeOwner(staff) ? [owner, ...staff.filter(({ nik }) => nik !== owner.nik)] : staff
}
