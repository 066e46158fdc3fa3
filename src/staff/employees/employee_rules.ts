import {
  deployment,
  type EmployeePermissions,
  type EmployeeRecord,
  isNewPin,
  normalizeEmployeeRecord,
  pinMatches,
  resolveCurrentStoreId,
  toTrimmedText,
  USER_ROLES,
} from '../../domain/index.js'

export interface EmployeeForm {
  nik: string
  name: string
  /** Empty keeps the PIN of an edited employee. */
  pin?: string
  role?: string
  shift?: string
  permissions?: Partial<EmployeePermissions>
}

/** `text` is for the user, `message` for the caller. */
export interface StaffRefusal {
  text: string
  message: string
}

/** The employee as they will be, and every record to write for it. */
export interface EmployeeChange {
  employee: EmployeeRecord
  records: EmployeeRecord[]
}

/** The rights that the staff forms have a switch for. */
export const SWITCHED_RIGHTS = [
  'canVoidRetur',
  'canStockOpname',
  'canBlindKlerk',
  'canViewFinancials',
  'canStockMutation',
  'canWasteStock',
  'canManageProducts',
  'canManageEmployees',
  'canKasbon',
] as const

const OWNER_NIK = 1000

/** A clean record of this store, changed just now. An owner's switches stay as they were set. */
export function normalizeEmployee(employee?: object | null): EmployeeRecord {
  return normalizeEmployeeRecord(employee, resolveCurrentStoreId(), {
    forceOwnerPermissions: false,
    touchUpdatedAt: true,
  })
}

export function countActivePermissions(employee?: Partial<EmployeePermissions> | null): number {
  if (!employee) return 0
  const rights = { ...employee, canVoidRetur: employee.canVoidRetur ?? (employee.canVoid || employee.canRetur) }
  return SWITCHED_RIGHTS.filter((right) => rights[right]).length
}

export function nextNik(active: readonly EmployeeRecord[]): string {
  return String(Math.max(OWNER_NIK, ...active.map(({ nik }) => Number.parseInt(nik, 10) || 0)) + 1)
}

/** A cashier who still has the PIN that new accounts start with. */
export function hasWeakPin({ role, pin }: EmployeeRecord): boolean {
  return role === USER_ROLES.KASIR && pinMatches(deployment.defaultCashierPin, pin)
}

export function nikTakenText({ nik, name }: EmployeeRecord): string {
  return `⚠️ NIK "${nik}" sudah digunakan oleh ${name}!`
}

export function withActivity(employee: EmployeeRecord, isActive: boolean): EmployeeRecord {
  return normalizeEmployee({ ...employee, isActive, status: isActive ? 'ACTIVE' : 'INACTIVE', cloudSynced: false })
}

/** What saving a form changes; `editingNik` is null for a new employee. */
export function planEmployee(
  form: EmployeeForm,
  editingNik: string | null,
  employees: readonly EmployeeRecord[],
): EmployeeChange | StaffRefusal {
  const [nik, name, pin] = [form.nik, form.name, form.pin].map((text) => toTrimmedText(text))
  if (!nik || !name || (!editingNik && !pin)) {
    const fields = editingNik ? 'NIK dan Nama Karyawan' : 'NIK, PIN kasir, dan Nama Karyawan'
    return { text: `⚠️ ${fields} wajib diisi!`, message: 'Field wajib belum lengkap' }
  }
  const edited = employees.find((employee) => employee.nik === editingNik)
  if (editingNik && !edited) {
    return { text: '⚠️ Karyawan yang ingin diedit tidak ditemukan!', message: 'Karyawan tidak ditemukan' }
  }
  if (pin && !isNewPin(pin)) {
    return { text: '⚠️ PIN karyawan wajib berupa 4-8 digit angka!', message: 'PIN tidak valid' }
  }
  const holder = employees.find((employee) => employee.nik === nik)
  if (holder?.isActive && holder !== edited)
    return { text: nikTakenText(holder), message: `NIK "${nik}" sudah digunakan` }

  const employee = normalizeEmployee({
    ...edited,
    ...form.permissions,
    nik,
    name,
    ...(pin && { pin, doubtedPin: undefined }),
    role: toTrimmedText(form.role) || USER_ROLES.KASIR,
    shift: form.shift || edited?.shift,
    isActive: true,
    status: 'ACTIVE',
    // Of two copies of a NIK, the later change counts only when both were made at the same time.
    createdAt: (holder ?? edited)?.createdAt,
    cloudSynced: false,
  })
  // The backend knows employees by NIK: without this record the former NIK would stay active there, with its PIN.
  const retired = edited && edited.nik !== nik ? [withActivity({ ...edited, pin: '' }, false)] : []
  return { employee, records: [employee, ...retired] }
}
