/*
 * Edits the texts that head and close a receipt: name, tagline, address, phone and footer.
 * `initProfileModal` fills the fields from the effective profile, and the inline preview, the
 * sample receipt and the save all read them back through `typedProfile`, so the previews show
 * unsaved input. Saving asks for the owner's right, writes the settings, and only then touches the
 * header, the cloud and the dialog. `getProfile` and `saveProfile` work on the stored settings and
 * leave the fields alone.
 */
import {
  formatLocalIsoDate,
  formatTimeIso,
  resolveCurrentStoreId,
  STORE_SENTINELS,
  safeHtml,
  toTrimmedText,
} from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { DEFAULT_STORE_NAME } from '../../printing/layouts/slip_parts.js'
import { type ReceiptProfile, resolveEffectiveReceiptProfile } from '../../printing/receipt_profile.js'
import { soundEffectsService } from '../../shell/device/sound.js'
import { closeVelModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, readText, refuse, renderInto, setShown, writeFields, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { offerToAccount } from '../settings/account_phone.js'
import { withOwnerRight } from '../settings/owner_right.js'
import { saveSettings } from '../settings/save_settings.js'
import { syncStoreProfileToCloud } from '../settings/store_identity.js'

export const PROFILE_DIALOG = 'vel-modal-profile'

/**
 * The store id is left out because it isn't typed here; the sample receipt takes it from the
 * settings.
 */
type StoreProfile = Omit<ReceiptProfile, 'storeId'>

const THANKS = 'Terima kasih atas kunjungan Anda.'

const SAVING = {
  prompt: 'Otorisasi Simpan Profil Toko (Khusus Pejabat)',
  refusal: 'Akses ditolak: perubahan profil toko memerlukan otorisasi Owner.',
}

/**
 * The amounts have to agree with each other, as nothing here works them out: 2 × 5.000 makes
 * 10.000, and 20.000 in cash leaves 10.000 change.
 */
const SAMPLE_SALE = {
  id: 'CONTOH-STRUK',
  invoiceNumber: 'CONTOH-STRUK',
  cashier: 'Contoh Kasir',
  shift: 'Contoh',
  terminalId: 'K1',
  items: [{ productId: 'CONTOH', name: 'Contoh Produk', price: 5000, qty: 2, subtotal: 10_000 }],
  subtotal: 10_000,
  discountAmount: 0,
  grandTotal: 10_000,
  profit: 0,
  paymentMethod: 'CASH',
  cashTendered: 20_000,
  changeAmount: 10_000,
}

export function initProfileModal(): void {
  // The default name is shown as an empty field, so that a store that never chose a name has to
  // type one before it can save.
  const { storeName, storeTagline, storeAddress, storePhone, receiptFooter } = resolveEffectiveReceiptProfile()
  writeFields({
    'vel-profile-store-name': storeName === DEFAULT_STORE_NAME ? '' : storeName,
    'vel-profile-tagline': storeTagline,
    'vel-profile-address': storeAddress,
    'vel-profile-phone': storePhone,
    'vel-profile-footer': receiptFooter,
  })
  syncInlineProfilePreview()
}

export function syncInlineProfilePreview(): void {
  const { storeName, storeTagline, storeAddress, storePhone, receiptFooter } = typedProfile()
  // Fallbacks belong to the preview alone. An empty name shows the default here, yet
  // `executeSaveProfile` refuses it.
  writeText('vel-profile-live-name', storeName.toUpperCase() || DEFAULT_STORE_NAME)
  writeText('vel-profile-live-tagline', storeTagline)
  setShown('vel-profile-live-tagline', storeTagline !== '')
  writeText('vel-profile-live-address', storeAddress || 'Alamat toko')
  // With no phone the text would still read "WA: ", which is why the whole line is hidden below.
  writeText('vel-profile-live-phone', `WA: ${storePhone}`)
  setShown('vel-profile-live-phone', storePhone !== '')
  writeText('vel-profile-live-footer', receiptFooter || THANKS)
}

/** Drawn by the till's own renderer, so that it can't differ from a real receipt. */
export function previewProfileReceipt(): void {
  // The typed texts are laid over the sample, so the receipt shows what is in the fields even
  // before a save.
  const sale = {
    ...SAMPLE_SALE,
    ...typedProfile(),
    storeId: resolveCurrentStoreId(pos.settings.storeId, STORE_SENTINELS.GUEST),
    date: formatLocalIsoDate(),
    time: formatTimeIso().slice(0, 5),
  }
  const paper = byId('vel-profile-receipt-preview-content')
  // A width that is unset or anything but 80mm gives the 58mm paper.
  paper.className = `thermal-receipt ${pos.settings.paperWidth === '80mm' ? 'width-80' : 'width-58'}`
  // If no checkout widget is registered, the dialog opens with an empty paper instead of failing.
  renderInto(paper, lookup('checkoutModalWidget')?.renderReceiptSafeHtml(sale) ?? safeHtml``)
  openModal('vel-profile-receipt-preview')
}

export function saveProfileWithAuth(): Promise<void> {
  return withOwnerRight(SAVING, executeSaveProfile)
}

export async function executeSaveProfile(): Promise<void> {
  const profile = typedProfile()
  // Checked before the write, so a refused name changes neither the settings nor the header.
  if (!profile.storeName) {
    soundEffectsService.warning()
    return refuse('⚠️ Nama toko tidak boleh kosong!', 'vel-profile-store-name')
  }
  // Everything below relies on the stored profile. When the write is refused, the header keeps the
  // former name and the dialog stays open.
  if (!(await saveSettings(profile))) return
  writeText('top-header-store-name', profile.storeName)
  // Not awaited: the toast and the closing don't wait for the cloud.
  void syncStoreProfileToCloud()
  callGlobal('triggerBackgroundSync', 1000)
  toast('🏪 Profil Toko & Struk Berhasil Disimpan!')
  closeVelModal(PROFILE_DIALOG)
  void offerToAccount()
}

export function getProfile(): StoreProfile {
  // The `= ''` defaults stand in for missing texts, while `||` below also replaces an empty name
  // or footer. A cleared tagline therefore stays empty, but a cleared footer comes back as the
  // thanks.
  const { storeName, storeTagline = '', storeAddress = '', storePhone = '', receiptFooter } = pos.settings
  return {
    storeName: storeName || 'Velmoran Duzud',
    storeTagline,
    storeAddress,
    storePhone,
    receiptFooter: receiptFooter || THANKS,
  }
}

/** For embedders: writes the texts that are given, but never an empty name. */
export function saveProfile(given: Partial<StoreProfile>): Promise<boolean> {
  const texts = Object.entries(given)
    .filter(([key, value]) => key in getProfile() && value !== undefined)
    .map(([key, value]) => [key, toTrimmedText(value)])
  // Other texts may be emptied: `{ storeName: '', storeTagline: '' }` clears the tagline and
  // leaves the name as it was.
  return saveSettings(Object.fromEntries(texts.filter(([key, text]) => text || key !== 'storeName')))
}

function typedProfile(): StoreProfile {
  return {
    storeName: readText('vel-profile-store-name'),
    storeTagline: readText('vel-profile-tagline'),
    storeAddress: readText('vel-profile-address'),
    storePhone: readText('vel-profile-phone'),
    receiptFooter: readText('vel-profile-footer'),
  }
}
