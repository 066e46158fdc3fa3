/*
 * Greets a newly signed-in store with a dialog and remembers on the device that this was done. The
 * check reads two storage keys and asks for a store account before it shows the dialog, while the
 * direct way in skips both questions. The keys are written on leaving the dialog, not on showing
 * it, so a greeting that was never closed comes again at the next check. Errors on the way to
 * showing it are logged and count as not shown.
 */
import { STORAGE_KEYS } from '../../domain/index.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { isShown, openModal } from '../dialogs/overlays.js'
import { optional, setShown, writeText } from '../page_elements.js'
import { isAnyoneSignedIn } from '../signed_in.js'
import { openWelcomeUserGuide } from './about_guide.js'

const WELCOME_ID = 'modal-welcome-onboarding'

/** True when the dialog is shown. The greeting names the store's accounts, never the owner's PIN. */
export function showWelcomeOnboardingModal(_pin?: string, storeId?: string, storeName?: string): boolean {
  return falseOnError('showing', () => showWelcome(storeId, storeName))
}

/** Once for each device, when its first store has signed in. */
export function checkAndShowWelcomeModal(pin?: string, storeId?: string, storeName?: string): boolean {
  return falseOnError('checking', () => {
    const seen = readStorageItem(STORAGE_KEYS.ONBOARDING_SEEN) || readStorageItem(STORAGE_KEYS.WELCOME_SEEN)
    // Both `1` and `true` count, since the two keys are written with different values. Without an
    // account nothing is stored, so a later check can still greet.
    if (seen === '1' || seen === 'true' || !callGlobal('getStoredStoreAccount')) return false
    return showWelcomeOnboardingModal(pin, storeId, storeName)
  })
}

export function handleWelcomeDismiss(): void {
  leaveWelcome()
  // The class stays while nobody is signed in or the employee login is open, because that dialog
  // still needs it.
  if (isAnyoneSignedIn() && !isShown('modal-employee-login')) document.body.classList.remove('modal-open')
  refreshScreens('renderEmployeeHeader', 'updateCashierShiftButtonState')
}

export function handleWelcomeGuideOpen(): void {
  // Opening the guide counts as having seen the greeting too. The welcome dialog is hidden first,
  // so the two do not lie over each other.
  leaveWelcome()
  openWelcomeUserGuide()
}

function showWelcome(storeId?: string, storeName?: string): boolean {
  // A page without this dialog reports false before anything is written.
  if (!optional(WELCOME_ID)) return false
  const account = callGlobal('getStoredStoreAccount')
  const { settings } = pos
  // The first name that is not empty wins: the caller's, the account's, the settings', then a
  // general one.
  const name = storeName || account?.clientName || settings.storeName || 'Toko Kasir'
  const id = storeId || account?.storeId || settings.storeId
  writeText('welcome-owner-pin-badge', '🔒 PIN Rahasia (Cek WA)')
  writeText('welcome-store-info-text', `Toko "${name}" siap digunakan! Akun operasional bawaan:`)
  // Without an id the element keeps the text it has.
  if (id) writeText('welcome-meta-store-id', id)
  openModal(WELCOME_ID)
  return true
}

function leaveWelcome(): void {
  writeStorageItem(STORAGE_KEYS.WELCOME_SEEN, '1')
  writeStorageItem(STORAGE_KEYS.ONBOARDING_SEEN, 'true')
  setShown(WELCOME_ID, false)
}

/** A greeting that fails must not spoil the sign-in it follows. */
function falseOnError(doing: string, run: () => boolean): boolean {
  // `run` has to be synchronous: a promise that is rejected later would not be caught here.
  try {
    return run()
  } catch (error) {
    console.warn(`[Onboarding] Error ${doing} welcome modal:`, error)
    return false
  }
}
