import { attempt } from '../../attempt.js'
import { normalizeStoreId, STORAGE_KEYS, TERMINAL_SLOTS } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { ensurePosLandingView } from '../../shell/frame/landing_view.js'
import { toast } from '../../shell/notices/toast.js'
import { setShown } from '../../shell/page_elements.js'
import { readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { DEFAULT_RECEIPT_FOOTER } from '../../store/state/guest_settings.js'
import { pos } from '../../store/state/pos.js'
import { forgetLeftStore } from '../../store/state/recover_store.js'
import { saveStoreAccount, signedInAccount } from '../account/account_record.js'
import { isStoreLetGo, leaveLetGoStore, logoutStoreAccount } from '../account/logout.js'
import { provisionOwner } from '../account/owner_account.js'
import { redrawForStore } from '../account/store_screens.js'
import { wouldLoseRecords } from '../account/unsent.js'
import { sessionGuardService } from '../guard/session_guard.js'
import { startAfresh } from '../guard/start_afresh.js'
import { renderStoreAccountInfo } from './account_dialog.js'
import { askBesideLogin, closeStoreLoginModal, forgetTypedSecrets } from './login_dialog.js'
import { askWhetherSecondTill } from './second_till.js'
import type { StoreLoginData } from './sign_in_rules.js'

const FIRST_SYNC_AFTER_MS = 1_200

/** Where every sign-in ends. Rejects when the device stays in its former store. */
export async function completeStoreTerminalLogin(store: StoreLoginData, pin = ''): Promise<void> {
  await leaveFormerStore(store, logoutStoreAccount)
  await enterStore(store, pin)
}

/** Where every sign-up ends, which has asked already whether the former store lets the device go. */
export async function completeSignup(store: StoreLoginData, pin: string): Promise<void> {
  await leaveFormerStore(store, leaveLetGoStore)
  await enterStore(store, pin)
}

/** Asked before a sign-up makes another store: its owner, or unsent records, may keep the device where it is. */
export async function isFormerStoreLetGo(): Promise<boolean> {
  return !signedInAccount() || askBesideLogin(isStoreLetGo)
}

/** Rejects, and changes nothing, when the former store would lose records or its owner doesn't let the device go. */
async function leaveFormerStore(next: StoreLoginData, leave: () => Promise<boolean>): Promise<void> {
  const former = signedInAccount()?.storeId
  // Asked for the same store too: it brings the page up to date before its settings and staff are saved.
  const hasUnsent = await wouldLoseRecords()
  if (!former || former === normalizeStoreId(next.store_id)) return
  if (hasUnsent) refuseSwitch(former)
  if (!(await askBesideLogin(leave))) {
    throw new Error(`Gagal berganti toko: perangkat ini masih masuk di toko ${former}.`)
  }
}

async function enterStore(store: StoreLoginData, pin: string): Promise<void> {
  const storeId = normalizeStoreId(store.store_id)
  const isNewHere = signedInAccount()?.storeId !== storeId
  await bindTo({ ...store, store_id: storeId }, pin.trim())
  if (isNewHere) await askWhetherSecondTill(storeId)
  if (sessionGuardService.hasServedAnotherStore) {
    writeStorageItem(STORAGE_KEYS.STORE_JUST_CHANGED, '1', true)
    return startAfresh()
  }

  closeStoreLoginModal()
  forgetTypedSecrets()
  setShown('modal-employee-login', false)
  ensurePosLandingView()
  redrawForStore()
  renderStoreAccountInfo()
  void attempt('[StoreAccount]', () => sessionGuardService.restart().then(pullStore))
  callGlobal('triggerBackgroundSync', FIRST_SYNC_AFTER_MS)
}

/** Ends a sign-in for which the page was loaded anew. */
export async function finishStoreChange(): Promise<void> {
  if (!readStorageItem(STORAGE_KEYS.STORE_JUST_CHANGED, true)) return
  removeStorageItem(STORAGE_KEYS.STORE_JUST_CHANGED, true)
  welcome(pos.settings.storeName ?? '')
  await pullStore()
}

export function welcome(storeName: string): void {
  toast(`✅ Selamat Datang! Kasir ${storeName} siap digunakan.`)
}

/** A background cycle only sends: without this pull, members and debts would come minutes later. */
async function pullStore(): Promise<void> {
  await callGlobal('syncToSupabase', true, false, { forcePull: true, reason: 'STORE_LOGIN' })
}

function refuseSwitch(former: string): never {
  alert(
    `⚠️ PERINGATAN: Masih ada transaksi atau mutasi dari Toko "${former}" yang belum tersinkron ke cloud.\n\nHarap sinkronkan terlebih dahulu sebelum berganti ke toko baru agar data omzet tidak hilang.`,
  )
  throw new Error(`Gagal berganti toko: masih ada transaksi offline belum tersinkron pada toko ${former}.`)
}

async function bindTo(store: StoreLoginData, pin: string): Promise<void> {
  const { store_id: storeId, store_name: storeName, whatsapp = '' } = store
  // The second till stays the second when its own store signs in again: two on K1 never see each other's sales.
  const slot = signedInAccount()?.activeSlot ?? TERMINAL_SLOTS.K1
  saveStoreAccount({
    storeId,
    clientName: storeName,
    ownerPhone: whatsapp,
    ownerEmail: store.owner_email ?? '',
    activeSlot: slot,
    registeredAt: store.created_at || new Date().toISOString(),
  })
  removeStorageItem(STORAGE_KEYS.LEGACY_VERIFIED_OWNER_PIN)
  writeStorageItem(STORAGE_KEYS.WELCOME_SEEN, '1')
  writeStorageItem(STORAGE_KEYS.ONBOARDING_SEEN, 'true')

  pos.settings = {
    ...pos.settings,
    storeId,
    storeName,
    terminalSlot: slot,
    receiptFooter: pos.settings.receiptFooter || DEFAULT_RECEIPT_FOOTER,
    storePhone: pos.settings.storePhone || whatsapp,
  }
  const saved = pos.saveSettings()
  if (pin) await provisionOwner(storeName, pin, whatsapp)
  pos.syncOwnerPinEverywhere(pin)
  await saved
  await forgetLeftStore()
}
