import {
  activeOwner,
  DATABASE_RPC,
  type EmployeeRecord,
  firstNonBlankText,
  isOwner,
  isPinDoubted,
  normalizeEmployeeRecord,
  normalizeStoreId,
  parseRecordList,
  pinDigest,
  pinMatches,
  STORAGE_KEYS,
  toPlainRecord,
  toTrimmedText,
  USER_ROLES,
} from '../../domain/index.js'
import { readJson, readStorageItem } from '../../store/disk/key_value.js'
import { pauseText } from '../../store/state/pin_brake.js'
import { slowGuessing } from '../../store/state/slow_guessing.js'
import { jsonOf } from '../../sync/connection/signed_request.js'
import { wasSentWithToken } from '../../sync/connection/store_auth.js'
import { readStoredStoreAccount } from '../../sync/connection/store_scope.js'
import { tellStoreApart } from '../../sync/sign_in/stores_by_phone.js'
import { callRpc, getSupabaseUrlAndKey, primaryEndpoint } from './endpoint.js'
import { hasUrlStoreParameter, isAccessedFromVel, isNativePlatformApp } from './mode.js'
import {
  fitsThisDevice,
  getActiveStoreId,
  getLocalPosStoreId,
  normalizeOwnerStoreId,
  readTillSettings,
} from './store_identity.js'
import { logInAnywhere } from './store_login.js'
import { verifyMasterPinOnServer } from './vendor.js'

export const NO_PIN = 'Silakan masukkan PIN!'

const LONGEST_WAIT_MS = 3_000

export interface AcceptedPin {
  /** Whom the page greets. */
  supervisorName: string
  storeId?: string
  storeName?: string
  /** Absent means the owner. */
  verifiedRole?: string
  /** Whose PIN it is at the shop's own device, if not the owner's. */
  nik?: string
  isMasterOwner?: true
}

export type OwnerPinResult = ({ success: true } & AcceptedPin) | { success: false; error: string }

/** `false` is a refusal; nothing, that this source can't tell. */
type Verdict = AcceptedPin | false | undefined

type Source = (pin: string, store: string) => Verdict | Promise<Verdict>

const ON_THIS_DEVICE: readonly Source[] = [byStoreAccount, byEmployee, bySupervisorPin]
const ANYWHERE: readonly Source[] = [byBackend, byOfflineDigest, byMasterPin]

/** Asks one source after the other; a refusal only moves on to the next. */
export async function validateOwnerPin(givenPin: string, identifier?: string): Promise<OwnerPinResult> {
  const pin = toTrimmedText(givenPin)
  if (pin === '') return { success: false, error: NO_PIN }
  const store = normalizeIdentifier(identifier || getActiveStoreId())
  const staff = fitsThisDevice(store) ? admittedStaff(store) : []
  // A quicker answer would tell the right PIN from a wrong one.
  const pause = staff.every(({ nik }) => pauseText([nik])) && pauseText(staff.map(({ nik }) => nik))
  if (pause) return { success: false, error: pause }
  const isSharedLink = hasUrlStoreParameter() && !isAccessedFromVel() && !isNativePlatformApp()
  let verdict: Verdict
  for (const source of isSharedLink ? ANYWHERE : [...ON_THIS_DEVICE, ...ANYWHERE]) {
    verdict = (await source(pin, store)) ?? verdict
    if (verdict) break
  }
  if (verdict === undefined) return { success: false, error: `PIN belum diperiksa. ${noAnswerText()}` }
  const error = refusalOf(verdict, staff)
  return verdict && !error ? { success: true, ...verdict } : { success: false, error }
}

/** At the shop's own device a cashier may be guessing, at the PIN of anybody who is let in here. */
function refusalOf(verdict: AcceptedPin | false, staff: readonly EmployeeRecord[]): string {
  const holder = verdict && (staff.find(({ nik }) => nik === verdict.nik) ?? activeOwner(staff))
  if (verdict && (!holder || verdict.isMasterOwner)) return ''
  const judged = slowGuessing(holder || 'PIN COS / Owner salah! Akses ditolak.', staff)
  return typeof judged === 'string' ? judged : ''
}

/** An e-mail address, a WhatsApp number or a store id, as the backend knows it. */
export function normalizeIdentifier(text: string): string {
  return text.includes('@') ? text.trim().toLowerCase() : normalizeStoreId(text)
}

export async function hashVendorPin(pin: string): Promise<string> {
  return pinDigest(pin)
}

/** An address that is wrong in the settings of the installation shows here first. */
function noAnswerText(): string {
  return `Server toko tidak menjawab di ${getSupabaseUrlAndKey().url}. Periksa koneksi internet, lalu coba lagi.`
}

async function byStoreAccount(pin: string, store: string): Promise<Verdict> {
  const account = readStoredStoreAccount()
  const accountStore = normalizeOwnerStoreId(account?.storeId) || getLocalPosStoreId()
  if (!['', store].includes(accountStore) || !account?.pin) return undefined
  if (!pinMatches(pin, account.pin)) return false
  if (!(await isStillPinOf(activeOwner(tillStaff()), pin))) return undefined
  // Read as it is stored: for an account without a name, the normaliser would make one up.
  const stored = toPlainRecord(readJson(STORAGE_KEYS.LICENSE))
  const storeName = firstNonBlankText(stored, 'clientName', 'storeName', 'name') ?? ''
  return {
    supervisorName: storeName ? `Owner (${storeName})` : 'Owner Toko',
    storeName,
    verifiedRole: USER_ROLES.OWNER,
  }
}

async function byEmployee(pin: string, store: string): Promise<AcceptedPin | undefined> {
  if (!fitsThisDevice(store)) return undefined
  const employee = admittedStaff(store).find((each) => pinMatches(pin, each.pin))
  if (!employee || !(await isStillPinOf(employee, pin))) return undefined
  const verifiedRole = isOwner(employee) ? USER_ROLES.OWNER : employee.role
  return { supervisorName: employee.name || 'Owner Toko', verifiedRole, nik: employee.nik }
}

async function bySupervisorPin(pin: string, store: string): Promise<AcceptedPin | undefined> {
  const settings = readTillSettings()
  const isAccepted = fitsThisDevice(store) && isOfStore(settings, store) && pinMatches(pin, settings.supervisorPin)
  if (!isAccepted || !(await isStillPinOf(activeOwner(tillStaff()), pin))) return undefined
  return { supervisorName: 'Supervisor Toko', verifiedRole: USER_ROLES.OWNER }
}

function admittedStaff(store: string): EmployeeRecord[] {
  return tillStaff()
    .filter((each) => isOfStore(each, store) && each.isActive && each.status !== 'INACTIVE')
    .filter((each) => isOwner(each) || each.canViewFinancials)
}

function tillStaff(): EmployeeRecord[] {
  return parseRecordList(readJson(STORAGE_KEYS.EMPLOYEES)).map((row) => normalizeEmployeeRecord(row))
}

/** Whether the PIN that this device has of somebody is still theirs. Without an answer in time it is. */
async function isStillPinOf(employee: EmployeeRecord | undefined, pin: string): Promise<boolean> {
  if (!employee || !isPinDoubted(employee)) return true
  const asOwner = isOwner(employee)
  const response = await callRpc(
    // The mirror knows the store's PIN, but not those of its employees.
    asOwner ? getSupabaseUrlAndKey() : primaryEndpoint(),
    asOwner ? DATABASE_RPC.VERIFY_STORE_PIN : 'verify_employee_pin',
    { p_pin: pin, ...(asOwner ? { p_store_id: getLocalPosStoreId() } : { p_nik: employee.nik }) },
    LONGEST_WAIT_MS,
  )
  // Without a token, the backend knows no employee's PIN.
  if (!response?.ok || !(asOwner || wasSentWithToken(response))) return true
  return toPlainRecord(await jsonOf(response)).success !== false
}

async function byBackend(pin: string, store: string): Promise<Verdict> {
  // A number may have several stores. Whatever has letters is an address or a store's id.
  const identifier = /[a-z]/i.test(store) ? store : await tellStoreApart(store, pin)
  const found = identifier !== undefined && (await logInAnywhere(identifier, pin))
  return found && { ...found, supervisorName: found.storeName ? `Owner (${found.storeName})` : 'Owner' }
}

function byOfflineDigest(pin: string, store: string): AcceptedPin | undefined {
  const isAccepted = pinMatches(pin, readStorageItem(STORAGE_KEYS.OWNER_PIN_HASH_PREFIX + store))
  return isAccepted ? { supervisorName: 'Owner (Offline)' } : undefined
}

async function byMasterPin(pin: string): Promise<AcceptedPin | undefined> {
  return (await verifyMasterPinOnServer(pin)) ? { supervisorName: 'Master Owner', isMasterOwner: true } : undefined
}

function isOfStore({ storeId }: { storeId?: string | undefined }, store: string): boolean {
  return store === '' || ['', store].includes(normalizeStoreId(storeId))
}
