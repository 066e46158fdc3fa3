/*
 * Lets the owner switch stores by typing an id, starting from the remembered one. Applying it ends
 * the current session, remembers the new id and navigates to the page with that id in its address.
 */
import { normalizeStoreId, STORAGE_KEYS } from '../../domain/index.js'
import { focusOnOpening, readText, writeFields } from '../../shell/page_elements.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { clearOwnerDashboardSession } from '../../store/disk/owner_session.js'
import { closeModal, openModal } from '../ui/dialogs.js'
import { showToast } from '../ui/toast.js'

const DIALOG = 'modal-owner-store-selector'
const FIELD = 'input-select-store-id'

export function openStoreSelectorModal(): void {
  writeFields({ [FIELD]: readStorageItem(STORAGE_KEYS.OWNER_STORE_ID) ?? '' })
  openModal(DIALOG)
  focusOnOpening(FIELD)
}

export function closeStoreSelectorModal(): void {
  closeModal(DIALOG)
}

/** The page starts anew for the chosen store, which needs its own sign-in. */
export function applySelectedStoreId(): void {
  const storeId = normalizeStoreId(readText(FIELD))
  // Returns before the session is cleared, so an empty id costs nobody their sign-in.
  if (storeId === '') return showToast('Masukkan ID Toko yang valid!', 'warning')
  clearOwnerDashboardSession()
  writeStorageItem(STORAGE_KEYS.OWNER_STORE_ID, storeId)
  closeStoreSelectorModal()
  const address = new URL(location.href)
  // getActiveStoreId asks the address before the remembered id, so an old id left there would win.
  address.searchParams.set('store', storeId)
  location.assign(address)
}
