/*
 * Lets the signed-in employee replace their own PIN. The typed values go from the form to
 * saveSelfPin, which judges the old PIN, then the rules for the new one, and only then stores it.
 * Storing starts with the staff list, and the other copies follow once that has succeeded. A
 * refusal comes back as a result that names the field at fault, and the form's wrapper turns it
 * into a warning there.
 */
import { type EmployeeRecord, isOwner, toTrimmedText, USER_ROLES } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { closeVelModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import {
  focusOnOpening,
  readText,
  setShown,
  setTone,
  warn,
  whileBusy,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { forgetPinAtBackend } from '../../store/disk/backend_pins.js'
import type { SaveResult } from '../../store/disk/save_result.js'
import { pos } from '../../store/state/pos.js'
import { effectiveStoreId } from '../../store/state/scoped_ids.js'
import { roleTone } from '../employees/employee_markup.js'
import { publishOwnerPin } from '../owner_pin.js'
import { judgePinOf } from '../session/pin_check.js'
import { faultOfPinChange, type PinFault } from './own_pin_rules.js'

export type PinResult = { success: true; message: string } | ({ success: false } & PinFault)

export const OWN_PIN_DIALOG = 'vel-modal-pin'

/**
 * The keys match those of PinChange, so a fault's `field` leads straight to the input to focus or
 * empty.
 */
const FIELDS = { old: 'vel-self-pin-old', new: 'vel-self-pin-new', confirm: 'vel-self-pin-confirm' } as const

export function openPinModal(): void {
  openModal(OWN_PIN_DIALOG)
  initPinModal()
}

export function closePinModal(): void {
  closeVelModal(OWN_PIN_DIALOG)
}

export function emptyPinFields(): void {
  writeFields({ [FIELDS.old]: '', [FIELDS.new]: '', [FIELDS.confirm]: '' })
}

/**
 * The fields are emptied at each opening, so no PIN typed earlier is left in them. With nobody
 * signed in, only the notice is shown and the rest is skipped.
 */
export function initPinModal(): void {
  const user = pos.currentUser
  emptyPinFields()
  setShown('vel-self-pin-user-card', user !== null)
  setShown('vel-self-pin-form', user !== null)
  setShown('vel-self-pin-submit-btn', user !== null)
  setShown('vel-self-pin-no-user', user === null)
  if (!user) return

  // Takes the first character of the trimmed name, so " budi" gives "B"; a blank name has none and
  // falls back to "K".
  const [initial = 'K'] = user.name.trim()
  writeText('vel-self-pin-name', user.name || 'Kasir')
  writeText('vel-self-pin-avatar', initial.toUpperCase())
  writeText('vel-self-pin-nik', `NIK: ${user.nik || '-'}`)
  writeText('vel-self-pin-role', user.role || USER_ROLES.KASIR)
  setTone('vel-self-pin-role', roleTone(user.role))
  focusOnOpening(FIELDS.old)
}

export async function saveSelfPin(oldPin: string, newPin: string, confirmation = newPin): Promise<PinResult> {
  const user = pos.currentUser
  if (!user) return { success: false, message: 'Sesi kasir tidak valid! Silakan login terlebih dahulu.', field: 'new' }
  const typed = { old: toTrimmedText(oldPin), new: toTrimmedText(newPin), confirm: toTrimmedText(confirmation) }
  // The staff list's record is judged rather than the session's copy, which only steps in when the
  // list lacks the employee.
  const own = pos.employees.find(({ nik }) => nik === user.nik) ?? user
  const hasPin = own.pin.trim() !== ''
  // The old PIN is judged only if one was typed and the account has one. Otherwise the record
  // passes through, and faultOfPinChange names what is missing. A string from judgePinOf is a
  // refusal, so a wrong old PIN is reported before any fault in the new one.
  const holder = typed.old && hasPin ? await judgePinOf(own, typed.old, 'PIN lama salah!') : own
  if (typeof holder === 'string') return { success: false, message: holder, field: 'old', isRetyped: true }
  const fault = faultOfPinChange(typed, hasPin)
  if (fault) return { success: false, ...fault }

  const saved = await storePin(user, typed.new)
  if (!saved.success) return { success: false, message: saved.error, field: 'new' }
  // The sync is asked for only after the store has accepted the PIN, because the records it should
  // send are marked unsynced by then.
  callGlobal('triggerBackgroundSync', 1500)
  closePinModal()
  return { success: true, message: 'PIN berhasil diperbarui!' }
}

export async function saveSelfPinFromUI(): Promise<void> {
  const result = await whileBusy('vel-self-pin-submit-btn', 'Menyimpan...', () =>
    saveSelfPin(readText(FIELDS.old), readText(FIELDS.new), readText(FIELDS.confirm)),
  )
  if (!result) return
  if (result.success) return toast('🔐 PIN Anda berhasil diperbarui!')
  // Only a wrong old PIN or a failed repetition is emptied; after other faults the typed text
  // stays for correction.
  if (result.isRetyped) writeFields({ [FIELDS[result.field]]: '' })
  warn(`⚠️ ${result.message}`, FIELDS[result.field])
}

/** The button passes nothing, an embedder the PINs. */
export async function saveVelSelfPin(
  oldPin?: string,
  newPin?: string,
  confirmation?: string,
): Promise<PinResult | undefined> {
  // Both the old and the new PIN must be given to bypass the form; with just one of them the form
  // is read instead.
  if (oldPin !== undefined && newPin !== undefined) return saveSelfPin(oldPin, newPin, confirmation)
  await saveSelfPinFromUI()
  return undefined
}

/** The employee's own record decides: refused, the old PIN still holds everywhere; stored, the new one is in force. */
async function storePin(user: EmployeeRecord, pin: string): Promise<SaveResult> {
  const change = { pin, synced: false, updatedAt: new Date().toISOString() }
  const own = pos.employees.filter(({ nik }) => nik === user.nik)
  // Changes each record with this nik, not just the first. The doubtedPin mark belonged to the old
  // PIN and is dropped with it.
  const employees = own.map(({ doubtedPin: _, ...each }) => ({ ...each, ...change }))
  const saved = await pos.saveRecords({ employees })
  if (!saved.success) return saved
  forgetPinAtBackend(effectiveStoreId(pos), user.nik)
  // For an owner the store-wide copies are published. For others the session's copy is updated,
  // but only if the same person is still signed in, since somebody else may have taken over during
  // the write. The result returned is that of the staff list alone.
  if (isOwner(user)) await publishOwnerPin(pin)
  else if (pos.currentUser?.nik === user.nik) pos.saveCurrentUser({ ...pos.currentUser, pin })
  return saved
}
