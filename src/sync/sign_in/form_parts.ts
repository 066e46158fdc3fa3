import { textField } from '../../markup/controls.js'
import { askForText } from '../../shell/dialogs/confirm_dialog.js'
import { closeModal, isShown } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { readText, setShown, type Target, warn, whileBusy, writeText } from '../../shell/page_elements.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { isEmail, type NewStore, newStoreFault, normalizeWaDigits } from './sign_in_rules.js'

/** A line that is hidden while it has nothing to say. */
export function showMessage(line: Target, text: string): void {
  writeText(line, text)
  setShown(line, text !== '')
}

/** Closing takes the focus away, even when the dialog wasn't open. */
export function closeIfShown(dialog: string): void {
  if (isShown(dialog)) closeModal(dialog)
}

/** One request of a button at a time. What it raises is told after `failed`. */
export function whileAsking<Result>(
  button: Target,
  { busy, failed }: { busy: string; failed: string },
  work: () => Promise<Result>,
): Promise<Result | undefined> {
  return whileBusy(button, busy, async () => {
    try {
      return await work()
    } catch (error) {
      console.warn(`[StoreAccount] ${failed}:`, error)
      toast(`${failed}: ${getErrorMessage(error)}`, 'error')
      return undefined
    }
  })
}

/** Nothing when a field is at fault; the user has been told then. */
export function readNewStore(fields: Record<keyof NewStore, string>): NewStore | undefined {
  const store = {
    storeName: readText(fields.storeName),
    phone: normalizeWaDigits(readText(fields.phone)),
    pin: readText(fields.pin),
  }
  const fault = newStoreFault(store)
  if (fault) warn(fault.text, fields[fault.field])
  return fault ? undefined : store
}

/** Nothing when the user cancels, or has been told that it is no address. */
export async function askForEmail(question: string, known = ''): Promise<string | undefined> {
  const field = textField({ id: 'otp-email', label: question, value: known, attributes: { inputmode: 'email' } })
  const answer = await askForText({ title: 'Kirim kode OTP ke email', field, confirmLabel: 'Kirim kode' })
  const email = answer?.toLowerCase()
  if (email === undefined || isEmail(email)) return email
  warn('Format alamat email tidak valid!')
  return undefined
}
