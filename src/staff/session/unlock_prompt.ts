import { renderSafeHtml, STORAGE_KEYS, safeHtml } from '../../domain/index.js'
import { button, pinField } from '../../markup/controls.js'
import { raiseToasts, toast } from '../../shell/notices/toast.js'
import { drawn, focusField, optional, readText, setShown, writeFields } from '../../shell/page_elements.js'
import { removeStorageItem } from '../../store/disk/key_value.js'
import { overrideLock, storedLockNik } from './drawer_lock.js'
import { populateLoginEmployeeDropdown } from './login_form.js'
import { confirmOfficialByPin } from './pin_check.js'
import { handleEmployeeLoginAuth } from './sign_in.js'

const PROMPT_ID = 'unlock-drawer-prompt'

const prompt = safeHtml`<form method="dialog" class="velmoran-confirm-dialog__content">
  <h2 class="velmoran-confirm-dialog__title" id="unlock-drawer-title">🛡️ OTORISASI PEJABAT TOKO (OWNER / KEPALA TOKO)</h2>
  ${pinField({
    id: 'unlock-drawer-pin',
    label: 'Masukkan PIN Pejabat Toko untuk membuka kunci gembok NIK kasir:',
    attributes: { maxlength: 8 },
  })}
  <div class="velmoran-confirm-dialog__actions">
    ${button('Batal', { id: 'unlock-drawer-cancel' })}
    ${button('Buka Gembok', { id: 'unlock-drawer-confirm', tone: 'primary', type: 'submit' })}
  </div>
</form>`

/** An official breaks the lock; the sign-in that follows takes the drawer over. */
export async function unlockCashierOverridePrompt(): Promise<void> {
  const pin = await askForPin()
  if (pin === '') return
  const official = await confirmOfficialByPin(pin, '❌ PIN Pejabat Toko salah! Otorisasi ditolak.')
  if (typeof official === 'string') return toast(official, 'error')

  const lockedNik = storedLockNik()
  overrideLock(official)
  removeStorageItem(STORAGE_KEYS.LOCKED_CASHIER_NIK)
  populateLoginEmployeeDropdown()
  writeFields({ 'login-employee-nik': official.nik, 'login-employee-pin': pin })
  setShown('login-error-msg', false)
  if (lockedNik === official.nik) return handleEmployeeLoginAuth()
  focusField('btn-employee-login-submit')
  toast(
    `🔓 Gembok dibuka oleh ${official.name}. Klik Masuk untuk ambil alih atau pilih NIK kasir lain.`,
    'success',
    4000,
  )
}

/** The platform's own prompt would show the PIN to the queue. Empty when cancelled. */
function askForPin(): Promise<string> {
  if (optional(PROMPT_ID)) return Promise.resolve('')
  const dialog = Object.assign(document.createElement('dialog'), {
    id: PROMPT_ID,
    className: 'velmoran-confirm-dialog',
  })
  dialog.setAttribute('aria-labelledby', 'unlock-drawer-title')
  renderSafeHtml(dialog, prompt)
  document.body.append(dialog)
  dialog.showModal()
  raiseToasts()
  return new Promise((resolve) => {
    const answerWith = (answer: () => string) => (event: Event) => {
      event.preventDefault()
      resolve(answer())
      dialog.close()
      raiseToasts()
      dialog.remove()
    }
    const cancel = answerWith(() => '')
    dialog.addEventListener(
      'submit',
      answerWith(() => readText(drawn('unlock-drawer-pin'))),
    )
    dialog.addEventListener('cancel', cancel)
    drawn('unlock-drawer-cancel').addEventListener('click', cancel)
  })
}
