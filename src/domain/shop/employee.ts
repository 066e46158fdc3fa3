/*
 * Brings employee data of any shape into one record with a known role, a full set of rights and
 * matching active fields. `normalizeEmployeeRecord` settles the NIK first, then the role, which
 * needs it, and then the rights, which start from the role's defaults and give way to what is
 * stored. The record also carries a doubt about its PIN: `withDoubtedPin` marks the present PIN,
 * and `isPinDoubted` holds only as long as that same PIN is stored.
 */
import { USER_ROLES } from '../base/constants.js'
import {
  buildRecord,
  filledText,
  firstPresent,
  nonBlankText,
  optionalText,
  presentText,
  readCloudSynced,
  storeIdOf,
  toTrimmedText,
} from '../base/fields.js'
import { type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import { isPinDigest, isSamePin, pinDigest } from './pin.js'
import { normalizeRole } from './roles.js'

/**
 * Every right is a plain yes or no here. A right about which nothing is stored has already been
 * filled from the defaults.
 */
export interface EmployeePermissions {
  /** The one right for voids and returns of earlier versions, still read first for both. */
  canVoidRetur: boolean
  canVoid: boolean
  canRetur: boolean
  canStockOpname: boolean
  canBlindKlerk: boolean
  canViewFinancials: boolean
  canStockMutation: boolean
  canWasteStock: boolean
  canManageProducts: boolean
  canManageEmployees: boolean
  canKasbon: boolean
}

export interface EmployeeRecord extends EmployeePermissions {
  nik: string
  name: string
  /**
   * Either the PIN as typed or its digest, so compare it through `isSamePin` and not as text. It
   * is empty when none is stored.
   */
  pin: string
  /** The digest of a PIN that may have been changed on another device since this one learned it. */
  doubtedPin?: string
  /** One of `USER_ROLES`, or a role of the store's own. */
  role: string
  phone?: string
  shift: string
  storeId: string
  isActive: boolean
  /**
   * Written from `isActive` when a record is normalized, so that the two agree. Code that changes
   * one by hand must change the other.
   */
  status: 'ACTIVE' | 'INACTIVE'
  /**
   * Only a list of texts is kept here. An object of rights under the same name is read into the
   * fields above and then dropped.
   */
  permissions?: string[]
  createdAt: string
  updatedAt: string
  cloudSynced?: boolean
}

export interface EmployeeOptions {
  /** The rights that the record says nothing about; those of the role by default. */
  defaultPermissions?: EmployeePermissions
  /** An owner has every right, whatever is stored. */
  forceOwnerPermissions?: boolean
  /**
   * Sets `updatedAt` to the present time even where one is stored. Leave it off when only reading,
   * or the record would look changed.
   */
  touchUpdatedAt?: boolean
}

/** The backend's column for each right that it keeps. */
export const PERMISSION_COLUMNS: Readonly<Partial<Record<keyof EmployeePermissions, string>>> = {
  canVoid: 'can_void',
  canRetur: 'can_retur',
  canStockOpname: 'can_so',
  canBlindKlerk: 'can_blind_klerk',
  canViewFinancials: 'can_financials',
  canStockMutation: 'can_stock_mutation',
  canWasteStock: 'can_waste_stock',
  canManageProducts: 'can_manage_products',
  canManageEmployees: 'can_manage_employees',
  canKasbon: 'can_kasbon',
}

/**
 * Takes anything, even null, which gives an active KASIR with NIK 1001 and an empty PIN. The store
 * in the record goes before `storeId`.
 */
export function normalizeEmployeeRecord(
  employee: unknown,
  storeId?: unknown,
  options: EmployeeOptions = {},
): EmployeeRecord {
  const record = toPlainRecord(employee)
  const nik = filledText(record, ['nik'], '1001')
  // The NIK has a say in the role: 1000 makes an owner of a stored KASIR. A record without a role
  // becomes a KASIR, the role with the fewest rights.
  const role = normalizeRole(record.role, nik) || USER_ROLES.KASIR
  // Read once, so a new record gets the same time in `createdAt` and `updatedAt`.
  const now = new Date().toISOString()
  const createdAt = optionalText(record, 'createdAt', 'created_at') ?? now
  const updatedAt = optionalText(record, 'updatedAt', 'updated_at') ?? createdAt
  const isActive = readIsActive(record)
  const { forceOwnerPermissions = true } = options
  // An owner's stored rights aren't even looked at unless the caller passes false, so an old
  // `canKasbon` of false can't lock an owner out.
  const rights =
    role === USER_ROLES.OWNER && forceOwnerPermissions
      ? getDefaultPermissionsByRole(role)
      : readPermissions(record, options.defaultPermissions ?? getDefaultPermissionsByRole(role))
  // Fields left undefined get no key at all, and the others keep the order given here.
  return buildRecord<EmployeeRecord>({
    nik,
    name: filledText(record, ['name'], 'Kasir'),
    pin: presentText(record, ['pin']),
    doubtedPin: nonBlankText(record.doubtedPin),
    role,
    phone: nonBlankText(record.phone),
    shift: nonBlankText(record.shift) ?? 'Shift 1',
    storeId: storeIdOf(record, storeId),
    isActive,
    status: isActive ? 'ACTIVE' : 'INACTIVE',
    ...rights,
    permissions: Array.isArray(record.permissions)
      ? record.permissions.filter((entry) => typeof entry === 'string')
      : undefined,
    createdAt,
    updatedAt: options.touchUpdatedAt ? now : updatedAt,
    cloudSynced: readCloudSynced(record),
  })
}

/** A doubted PIN counts when the backend says so, or says nothing. Any other PIN that is stored ends the doubt. */
export function isPinDoubted({ pin, doubtedPin }: Pick<EmployeeRecord, 'pin' | 'doubtedPin'>): boolean {
  // Both sides must match: after a doubt about 4821, a stored 4821 is still doubted, but a newly
  // stored 7350 isn't, even though `doubtedPin` is still there.
  return doubtedPin !== undefined && isSamePin(pin, doubtedPin)
}

/**
 * Returns a marked copy and leaves the given employee as it was. Without a PIN there is nothing to
 * doubt, and the same object comes back.
 */
export function withDoubtedPin<Employee extends EmployeeRecord>(employee: Employee): Employee {
  const pin = employee.pin.trim()
  // A PIN that is already a digest is taken as it is, since a digest of a digest would no longer
  // match the PIN.
  return pin === '' ? employee : { ...employee, doubtedPin: isPinDigest(pin) ? pin : pinDigest(pin) }
}

/** What a new employee of this role may do. */
export function getDefaultPermissionsByRole(role: string | null | undefined): EmployeePermissions {
  // Only the role is known here, so an owner by NIK must have been given the owner's role before
  // this is called.
  const name = normalizeRole(role)
  const isOwner = name === USER_ROLES.OWNER
  // An owner counts as a manager too, so a right tied to `isManager` below reaches both roles.
  const isManager = isOwner || name === USER_ROLES.KEPALA_TOKO
  return {
    canVoidRetur: isManager,
    canVoid: isManager,
    canRetur: isManager,
    canStockOpname: isManager,
    canBlindKlerk: true,
    canViewFinancials: isOwner,
    canStockMutation: isManager,
    canWasteStock: isManager,
    canManageProducts: isManager,
    canManageEmployees: isOwner,
    canKasbon: isManager,
  }
}

/**
 * Looks for each right in the record first and uses the default only where nothing is stored. A
 * stored false therefore takes away a right that the role would give.
 */
function readPermissions(record: PlainRecord, defaults: EmployeePermissions): EmployeePermissions {
  const nested = toPlainRecord(record.permissions)
  const stored = (right: keyof EmployeePermissions) => {
    // The order is the rank: the field, then the backend's column, then the nested object.
    // `canVoidRetur` has no column, so its own name is simply looked up twice.
    const values = [record[right], record[PERMISSION_COLUMNS[right] ?? right], nested[right]]
    // Only undefined means that nothing is stored. A false ends the search, and so does a null,
    // which then counts as no.
    const value = values.find((candidate) => candidate !== undefined)
    return value === undefined ? undefined : Boolean(value)
  }
  // The single right goes before the combined one, so a `canVoid` of true holds against a
  // `canVoidRetur` of false.
  const canVoid = stored('canVoid') ?? stored('canVoidRetur') ?? defaults.canVoid
  const canRetur = stored('canRetur') ?? stored('canVoidRetur') ?? defaults.canRetur
  // A stored false counts here as well: it shows that the record has a say on voids or returns, so
  // the role's default must not answer for it.
  const hasEither = (stored('canVoid') ?? stored('canRetur')) !== undefined
  // A manager with `canVoid` and `canRetur` both stored as false gets a `canVoidRetur` of false,
  // not the default true. With neither stored, the default stands.
  return {
    canVoidRetur: stored('canVoidRetur') ?? (hasEither ? canVoid || canRetur : defaults.canVoidRetur),
    canVoid,
    canRetur,
    canStockOpname: stored('canStockOpname') ?? defaults.canStockOpname,
    canBlindKlerk: stored('canBlindKlerk') ?? defaults.canBlindKlerk,
    canViewFinancials: stored('canViewFinancials') ?? defaults.canViewFinancials,
    canStockMutation: stored('canStockMutation') ?? defaults.canStockMutation,
    canWasteStock: stored('canWasteStock') ?? defaults.canWasteStock,
    canManageProducts: stored('canManageProducts') ?? defaults.canManageProducts,
    canManageEmployees: stored('canManageEmployees') ?? defaults.canManageEmployees,
    canKasbon: stored('canKasbon') ?? defaults.canKasbon,
  }
}

/**
 * Someone is active unless the record says otherwise, so a record with neither flag nor status
 * counts as active. The status is compared without regard to case or outer spaces, and INACTIVE
 * outweighs a flag of true.
 */
function readIsActive(record: PlainRecord): boolean {
  return (
    firstPresent(record, 'isActive', 'is_active', 'active') !== false &&
    toTrimmedText(record.status).toUpperCase() !== 'INACTIVE'
  )
}
