/*
 * Runs the dialog of a tab that isn't the till, where the owner's PIN makes it the till after all.
 * A submitted PIN goes through takeOverWith, which asks refusalOf for a verdict: an empty text
 * lets the tab take over, any other is shown as the reason. The way out without a PIN leads to the
 * login for another store.
 */
import { activeOwner, DATABASE_RPC, matchesAnyPin, toPlainRecord } from '../../domain/index.js'
import { isShown, openModal } from '../../shell/dialogs/overlays.js'
import { focusField, focusOnOpening, readText, whileBusy, writeFields, writeText } from '../../shell/page_elements.js'
import { forgetWrongPins, noteWrongPin, pauseText } from '../../store/state/pin_brake.js'
import { pos } from '../../store/state/pos.js'
import { redrawForStore } from '../account/store_screens.js'
import { SHORTEST_PIN } from '../connection/local_credentials.js'
import { isOnline } from '../connection/online.js'
import { supabaseClient } from '../connection/rest_client.js'
import { closeIfShown, showMessage } from '../sign_in/form_parts.js'
import { askForAnotherStore } from '../sign_in/login_dialog.js'
import { type DuplicateTabDialog, sessionGuardService } from './session_guard.js'

const DIALOG = 'modal-duplicate-instance'
const WRONG_PIN = 'PIN Owner salah! Periksa kembali 6 digit PIN keamanan toko Anda.'
const NO_ANSWER = 'Server tidak menjawab, dan PIN ini belum dikenal di perangkat ini. Periksa koneksi internet.'

export const duplicateTabDialog: DuplicateTabDialog = {
  show(label) {
    writeText('sq-active-dev-name', label || 'Tab Kasir Lain di Komputer Ini')
    // An open dialog gets the new label but keeps the PIN that is being typed.
    if (isShown(DIALOG)) return
    writeFields({ 'sq-owner-pin-input': '' })
    showMessage('sq-pin-error-msg', '')
    openModal(DIALOG)
    focusOnOpening('sq-owner-pin-input')
  },

  hide() {
    closeIfShown(DIALOG)
  },

  async submitPin() {
    const pin = readText('sq-owner-pin-input')
    // Too short a PIN is turned away before the brake, so it doesn't count as a wrong try.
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
  const nik = activeOwner(pos.employees)?.nik ?? ''
  // During a pause the PIN isn't checked at all, nor is another wrong try noted.
  const pause = pauseText([nik])
  const refusal = pause || (await refusalOf(pin))
  if (refusal === '') forgetWrongPins(nik)
  else if (!pause) noteWrongPin([nik])
  writeFields({ 'sq-owner-pin-input': '' })
  showMessage('sq-pin-error-msg', refusal)
  if (refusal) return focusField('sq-owner-pin-input')
  // Must come before the redraw: a tab that had stepped down reads the device anew in here, and
  // would otherwise draw its old lists.
  await sessionGuardService.takeOver()
  redrawForStore()
}

/** Empty for the store's PIN. Where the server doesn't answer, the PINs of this device decide, as offline. */
async function refusalOf(pin: string): Promise<string> {
  const { ownerPin, supervisorPin, cosPin } = pos.settings
  const isKnown = matchesAnyPin(pin, [ownerPin, supervisorPin, cosPin])
  if (!isOnline()) return isKnown ? '' : WRONG_PIN
  const storeId = sessionGuardService.getStoreId()
  if (!storeId) return WRONG_PIN
  const { data, error } = await supabaseClient.rpc(DATABASE_RPC.VERIFY_STORE_PIN, { p_store_id: storeId, p_pin: pin })
  // An answer from the server outweighs the device: a PIN that matches locally is still refused
  // unless success is exactly true.
  if (!error) return toPlainRecord(data).success === true ? '' : WRONG_PIN
  console.warn('[SessionGuard] RPC verify_store_pin error:', error)
  return isKnown ? '' : NO_ANSWER
}
