/*
 * Breaks a locked drawer open on the PIN of an official. An accepted PIN replaces the stored lock
 * with an override in that official's name and fills the sign-in form, so that the ordinary
 * sign-in can go on with the takeover. An empty or refused PIN ends it before the lock is touched.
 */
import { STORAGE_KEYS } from '../../domain/index.js'
import { pinField } from '../../markup/controls.js'
import { askForText } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import { focusField, setShown, writeFields } from '../../shell/page_elements.js'
import { removeStorageItem } from '../../store/disk/key_value.js'
import { slowGuessing } from '../../store/state/slow_guessing.js'
import { overrideLock, storedLockNik } from './drawer_lock.js'
import { populateLoginEmployeeDropdown } from './login_form.js'
import { activeOfficials, confirmOfficialByPin } from './pin_check.js'
import { handleEmployeeLoginAuth } from './sign_in.js'

const prompt = {
  title: '🛡️ OTORISASI PEJABAT TOKO (OWNER / KEPALA TOKO)',
  field: pinField({
    id: 'unlock-drawer-pin',
    label: 'Masukkan PIN Pejabat Toko untuk membuka kunci gembok NIK kasir:',
    attributes: { maxlength: 8 },
  }),
  confirmLabel: 'Buka Gembok',
}

/** An official breaks the lock; the sign-in that follows takes the drawer over. */
export async function unlockCashierOverridePrompt(): Promise<void> {
  const pin = await askForText(prompt)
  if (!pin) return
  const found = await confirmOfficialByPin(pin, '❌ PIN Pejabat Toko salah! Otorisasi ditolak.')
  // A string is the refusal to show; otherwise this is the official's record.
  const official = slowGuessing(found, activeOfficials())
  if (typeof official === 'string') return toast(official, 'error')

  // Taken before the stored lock is removed, because the comparison further down still needs the
  // NIK.
  const lockedNik = storedLockNik()
  overrideLock(official)
  removeStorageItem(STORAGE_KEYS.LOCKED_CASHIER_NIK)
  populateLoginEmployeeDropdown()
  writeFields({ 'login-employee-nik': official.nik, 'login-employee-pin': pin })
  setShown('login-error-msg', false)
  // Officials who break their own lock are signed in at once. With another's lock the form waits,
  // as a different NIK may still be chosen.
  if (lockedNik === official.nik) return handleEmployeeLoginAuth()
  focusField('btn-employee-login-submit')
  toast(
    `🔓 Gembok dibuka oleh ${official.name}. Klik Masuk untuk ambil alih atau pilih NIK kasir lain.`,
    'success',
    4000,
  )
}
