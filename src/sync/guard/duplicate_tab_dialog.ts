import { DATABASE_RPC, matchesAnyPin, toPlainRecord } from '../../domain/index.js'
import { isShown, openModal } from '../../shell/dialogs/overlays.js'
import { focusField, readText, whileBusy, writeFields, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { redrawForStore } from '../account/store_screens.js'
import { SHORTEST_PIN } from '../connection/local_credentials.js'
import { isOnline } from '../connection/online.js'
import { supabaseClient } from '../connection/rest_client.js'
import { closeIfShown, showMessage } from '../sign_in/form_parts.js'
import { askForAnotherStore } from '../sign_in/login_dialog.js'
import { type DuplicateTabDialog, sessionGuardService } from './session_guard.js'

const DIALOG = 'modal-duplicate-instance'

export const duplicateTabDialog: DuplicateTabDialog = {
  show(label) {
    writeText('sq-active-dev-name', label || 'Tab Kasir Lain di Komputer Ini')
    if (isShown(DIALOG)) return
    writeFields({ 'sq-owner-pin-input': '' })
    showMessage('sq-pin-error-msg', '')
    openModal(DIALOG)
    focusField('sq-owner-pin-input')
  },

  hide() {
    closeIfShown(DIALOG)
  },

  async submitPin() {
    const pin = readText('sq-owner-pin-input')
    if (pin.length < SHORTEST_PIN)
      return showMessage('sq-pin-error-msg', 'Silakan masukkan 6 digit PIN Owner toko Anda.')
    await whileBusy('sq-btn-submit-pin', 'Memverifikasi...', () => takeOverWith(pin))
  },

  giveUp() {
    writeFields({ 'sq-owner-pin-input': '' })
    closeIfShown(DIALOG)
    askForAnotherStore()
  },
}

async function takeOverWith(pin: string): Promise<void> {
  const isAccepted = await isStorePin(pin)
  writeFields({ 'sq-owner-pin-input': '' })
  showMessage('sq-pin-error-msg', isAccepted ? '' : 'PIN Owner salah! Periksa kembali 6 digit PIN keamanan toko Anda.')
  if (!isAccepted) return focusField('sq-owner-pin-input')
  await sessionGuardService.takeOver()
  redrawForStore()
}

async function isStorePin(pin: string): Promise<boolean> {
  const { ownerPin, supervisorPin, cosPin } = pos.settings
  if (!isOnline()) return matchesAnyPin(pin, [ownerPin, supervisorPin, cosPin])
  const storeId = sessionGuardService.getStoreId()
  if (!storeId) return false
  const { data, error } = await supabaseClient.rpc(DATABASE_RPC.VERIFY_STORE_PIN, { p_store_id: storeId, p_pin: pin })
  if (error) console.warn('[SessionGuard] RPC verify_store_pin error:', error)
  return toPlainRecord(data).success === true
}
