/*
 * Fills the settings tab from the stored settings and saves what was edited in it. A save turns
 * the edits into settings, adds the reading of an uploaded QRIS picture, and stores both through
 * saveSettings. Only when that succeeds is the form filled again and the cloud told.
 */
import { type EmployeeRecord, resolveCurrentStoreId } from '../../domain/index.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import { resolveEffectiveReceiptProfile } from '../../printing/receipt_profile.js'
import { toast } from '../../shell/notices/toast.js'
import { writeFields, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { applyAboutConfigToUI } from './about_config.js'
import { offerToAccount } from './account_phone.js'
import { editedControls, fillControls } from './form_controls.js'
import { withOwnerRight } from './owner_right.js'
import { readingOfUpload, resetQrisControls } from './qris_controls.js'
import { saveSettings } from './save_settings.js'
import { settingsFromForm } from './settings_fields.js'
import { updateSettingsStatusBadges } from './status_badges.js'
import { syncStoreProfileToCloud } from './store_identity.js'

const SAVING = {
  prompt: 'Otorisasi Simpan Profil Toko (Khusus Pejabat)',
  refusal: 'Akses ditolak: penyimpanan profil toko memerlukan otorisasi Owner.',
}

/** Fills the tab from the stored settings, over whatever was typed and not saved. */
export function loadSettingsToForm(): void {
  const profile = resolveEffectiveReceiptProfile()
  fillControls()
  writeFields({
    'setting-store-id': resolveCurrentStoreId(),
    'vel-profile-tagline': profile.storeTagline,
    'vel-profile-address': profile.storeAddress,
    'vel-profile-phone': profile.storePhone,
    'vel-profile-footer': profile.receiptFooter,
  })
  writeText('setting-active-user-preview', describeUser(pos.currentUser))
  writeText('top-header-store-name', pos.settings.storeName ?? '')
  // Has to follow fillControls, because it picks the payment block by the mode that the control
  // holds now. It also discards the reading of an upload, which a successful save has stored
  // before it comes here.
  resetQrisControls()
  refreshScreens('renderEmployeeHeader', 'renderAttendanceTable')
  updateSettingsStatusBadges()
  applyAboutConfigToUI()
}

export function saveStoreSettingsWithAuth(): Promise<void> {
  return withOwnerRight(SAVING, executeSaveStoreSettings)
}

/** Every save button saves all sections. */
export async function executeSaveStoreSettings(): Promise<void> {
  const changes = settingsFromForm(editedControls(), pos.settings, resolveEffectiveReceiptProfile())
  // The reading is spread after the form's changes on purpose: a new picture address makes
  // settingsFromForm empty `qrisString`, and the reading then puts the decoded code in its place.
  // After a refusal the typed values stay in the form, and saveSettings has already shown the
  // reason.
  if (!(await saveSettings({ ...changes, ...readingOfUpload(), storeId: resolveCurrentStoreId() }))) return
  loadSettingsToForm()
  // Not awaited, so the success message doesn't wait for the cloud.
  void syncStoreProfileToCloud()
  callGlobal('triggerBackgroundSync', 1000)
  toast('Pengaturan Toko, Payment Gateway & Scanner berhasil disimpan!')
  void offerToAccount()
}

function describeUser(user: EmployeeRecord | null): string {
  return user ? `${user.nik} • ${user.name} (${user.shift || 'Shift 1'})` : 'Belum Ada Kasir Login (Terkunci)'
}
