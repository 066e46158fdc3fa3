/*
 * Turns the setup form into the store's owner and signs them in on this device. The form is read
 * once, checked against the staff already loaded, and saved together with a first clock-in; only
 * then does the owner become the current user. The store's PIN is published last, and the dialog
 * closes only when that has worked too. A refusal on the way ends the run with its text in the
 * form.
 */
import { isNewPin, isOwner, NEVER_EDITED, STORAGE_KEYS, USER_ROLES } from '../../domain/index.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import { closeModal } from '../../shell/dialogs/overlays.js'
import { readText, setShown, whileBusy, writeFields } from '../../shell/page_elements.js'
import { hasRight } from '../../shell/rights.js'
import { writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { resetFinancialsTempUnlock } from '../approval/financial_censor.js'
import { dropPlaceholderOwner } from '../employees/employee_list.js'
import { nikTakenText, normalizeEmployee } from '../employees/employee_rules.js'
import { renderAttendanceTable, renderEmployeeTable } from '../employees/settings_tables.js'
import { refuseInForm } from '../form_fields.js'
import { publishOwnerPin } from '../owner_pin.js'
import { renderEmployeeHeader } from './cashier_header.js'
import { clockInOf } from './clock_in.js'
import { nameCashierInSettings } from './shift_opening.js'
import { updateCashierShiftButtonState } from './till_state.js'

/** Registers the store's first owner and signs them in, without a shift. Other staff on the device stay. */
export async function handleFirstTimeSetup(event?: Event): Promise<void> {
  event?.preventDefault()
  await whileBusy('btn-first-time-setup-submit', 'Menyimpan...', registerOwner)
}

async function registerOwner(): Promise<void> {
  const form = readForm()
  // `refusalOf` looks for an existing owner and for the holder of the NIK in `pos.employees`.
  // Before the staff are loaded, both checks would pass on an empty list.
  await pos.loaded.documents
  const refusal = refusalOf(form)
  if (refusal) return refuseInForm('setup-cos-error-msg', refusal)

  const owner = normalizeEmployee({ ...form, role: USER_ROLES.OWNER })
  // One save for both records, so a failure returns before anybody is signed in and before the
  // placeholder is dropped.
  const saved = await pos.saveRecords({ employees: [owner], attendance: [clockInOf(owner, '01')] })
  if (!saved.success) return refuseInForm('setup-cos-error-msg', saved.error)
  dropPlaceholderOwner()
  writeStorageItem(STORAGE_KEYS.ACTIVE_SHIFT_CASHIER, owner.nik)
  pos.saveCurrentUser(owner)
  nameCashierInSettings(owner, owner.shift)
  // By now the owner is saved and signed in, and a failure here undoes neither. It only keeps the
  // dialog open with the error.
  const published = await publishOwnerPin(form.pin, form.phone)
  if (!published.success) return refuseInForm('setup-cos-error-msg', published.error)
  callGlobal('triggerBackgroundSync', 1000)
  showOwnersTill()
}

function readForm() {
  return {
    name: readText('setup-cos-name'),
    nik: readText('setup-cos-nik'),
    phone: readText('setup-cos-phone') || '-',
    shift: readText('setup-cos-shift') || 'Shift 1',
    pin: readText('setup-cos-pin'),
    repeatedPin: readText('setup-cos-pin-confirm'),
  }
}

/**
 * Gives the first refusal that applies, or undefined when the form may be saved. Phone and shift
 * aren't checked for emptiness, as `readForm` fills them with "-" and "Shift 1".
 */
function refusalOf({ name, nik, pin, repeatedPin }: ReturnType<typeof readForm>): string | undefined {
  if ([name, nik, pin, repeatedPin].includes('')) return 'Harap lengkapi semua kolom wajib bertanda bintang (*)!'
  if (!isNewPin(pin)) return 'PIN keamanan minimal harus 4 digit angka!'
  if (pin !== repeatedPin) return 'Konfirmasi PIN tidak cocok dengan PIN baru!'
  const owners = pos.employees.filter((each) => each.isActive && isOwner(each))
  // The one that a store's sign-in has made has the store's PIN, and is no placeholder.
  const hasOwner = owners.some(({ updatedAt, pin }) => updatedAt !== NEVER_EDITED || pin !== '')
  // An owner who was never edited and has no PIN doesn't count, so a new store gets through. With
  // an edit or a PIN there is a real owner, and replacing them takes the right to do so.
  if (hasOwner && !hasRight('MANAGE_OWNER')) return 'Toko ini sudah punya Owner. Hanya Owner yang bisa menggantinya.'
  // Only active staff who aren't owners block a NIK, so the new owner may take over the NIK of a
  // placeholder or of somebody inactive.
  const holder = pos.employees.find((employee) => employee.nik === nik && employee.isActive && !isOwner(employee))
  return holder && nikTakenText(holder)
}

function showOwnersTill(): void {
  resetFinancialsTempUnlock()
  writeFields({ 'setup-cos-pin': '', 'setup-cos-pin-confirm': '' })
  setShown('setup-cos-error-msg', false)
  closeModal('modal-first-time-setup')
  renderEmployeeHeader()
  updateCashierShiftButtonState()
  renderEmployeeTable()
  renderAttendanceTable()
  refreshScreens('renderReports', 'renderInventoryTable')
}
