import {
  APP_CONFIG,
  deployment,
  isLegacyDemoStoreName,
  isPlainObject,
  isRealStoreId,
  NETWORK_ENDPOINTS,
  normalizeStoreAccountRecord,
  PAGE_ADDRESSES,
  STORAGE_KEYS,
} from '../domain/index.js'
import { isObsoleteBackendUrl, resolveOfficialSupabaseUrl } from '../store/backend_address.js'
import { readJson, readStorageItem, writeStorageItem } from '../store/disk/key_value.js'
import { isOwnerPage } from '../store/disk/owner_session.js'
import { forgetStore } from '../store/state/forget_store.js'
import { recoverStore } from '../store/state/recover_store.js'
import { showFailureScreen } from './notices/failure_screen.js'

const ACCOUNT_KEYS = [STORAGE_KEYS.LICENSE, STORAGE_KEYS.LEGACY_LICENSE]

/** Runs before anything reads store data, so that a new store never sees the records of another one. */
// biome-ignore lint/complexity/noStaticOnlyClass: embedders know it as a class
export class AppBootstrapService {
  static readonly CURRENT_APP_EPOCH = APP_CONFIG.CURRENT_EPOCH
  static readonly DEFAULT_BACKEND_URL = NETWORK_ENDPOINTS.DEFAULT_LOCAL_URL
  static readonly DEFAULT_SUPABASE_KEY = deployment.primaryAnonKey
  static readonly detectOfficialHost = resolveOfficialSupabaseUrl

  static cleanSlatePromise: Promise<void> | null = null
  static cleanSlateError: Error | null = null

  static readonly initBootstrap = initBootstrap
  static readonly initAppEpoch = initAppEpoch
  static readonly initGlobalConfig = initGlobalConfig
  static readonly waitForCleanSlate = waitForCleanSlate
  static readonly showCleanSlateFailure = showCleanSlateFailure
}

function initBootstrap(): void {
  initAppEpoch()
  initGlobalConfig()
  console.log('🛡️ [AppBootstrapService] Inisialisasi konfigurasi sistem & runtime selesai.')
}

/** Wipes a device that was never set up and holds no store. A wipe that has failed is tried at the next start. */
function initAppEpoch(): void {
  const wasStarted = AppBootstrapService.cleanSlatePromise !== null
  if (readStorageItem(STORAGE_KEYS.INSTALLED)) renewEpoch()
  else if (!wasStarted && isSignedInToStore()) markInstalled()
  else AppBootstrapService.cleanSlatePromise ??= runCleanSlate()
  // A failed wipe is told to the callers of waitForCleanSlate.
  AppBootstrapService.cleanSlatePromise?.catch(() => {})
}

async function waitForCleanSlate(): Promise<void> {
  await AppBootstrapService.cleanSlatePromise
}

function showCleanSlateFailure(): void {
  showFailureScreen(
    'clean-slate-error',
    'Data toko belum dapat dibersihkan. POS dihentikan agar data tidak tercampur. Periksa penyimpanan lalu coba lagi.',
  )
}

function initGlobalConfig(): void {
  const url = resolveOfficialSupabaseUrl()
  const key = deployment.primaryAnonKey
  Object.assign(globalThis, { OFFICIAL_BACKEND_URL: url, OFFICIAL_SUPABASE_URL: url, OFFICIAL_SUPABASE_KEY: key })
  repairStoredSettings(url, key)

  const cameByOwnerLink = readStorageItem(STORAGE_KEYS.ACCESS_SOURCE, true) === 'link'
  // The owner page sends a new Google account here to sign up.
  const isSigningUp = new URLSearchParams(location.search).has('google_reg')
  if (cameByOwnerLink && !isSigningUp && !isOwnerPage() && !isTill()) location.replace(PAGE_ADDRESSES.OWNER)
}

/** Whoever types the owner page's address at a till must find the way back. */
function isTill(): boolean {
  return isSignedInToStore() || Boolean(readStorageItem(STORAGE_KEYS.TAB_ID, true))
}

async function runCleanSlate(): Promise<void> {
  try {
    if (!globalThis.localStorage) throw new Error('Penyimpanan perangkat tidak tersedia.')
    if (await recoverStore()) return markInstalled(' (data toko dipulihkan)')
    await forgetStore()
    markInstalled(' (Clean Slate executed)')
  } catch (error) {
    const failure = error instanceof Error ? error : new Error(String(error))
    console.error('[AppBootstrapService] Clean slate gagal:', failure)
    AppBootstrapService.cleanSlateError = failure
    throw failure
  }
}

function renewEpoch(): void {
  const { CURRENT_EPOCH } = APP_CONFIG
  if (readStorageItem(STORAGE_KEYS.EPOCH) === CURRENT_EPOCH) return
  writeStorageItem(STORAGE_KEYS.EPOCH, CURRENT_EPOCH)
  console.log('[Velmoran Duzud] Epoch aplikasi diperbarui ke:', CURRENT_EPOCH)
}

function markInstalled(how = ''): void {
  writeStorageItem(STORAGE_KEYS.INSTALLED, 'true')
  writeStorageItem(STORAGE_KEYS.EPOCH, APP_CONFIG.CURRENT_EPOCH)
  console.log(`[Velmoran Duzud] Instalasi pertama kali berhasil diinisialisasi${how}.`)
}

function isSignedInToStore(): boolean {
  return ACCOUNT_KEYS.some((key) => isRealStoreId(normalizeStoreAccountRecord(readJson(key))?.storeId))
}

function repairStoredSettings(supabaseUrl: string, supabaseKey: string): void {
  const settings = readJson(STORAGE_KEYS.SETTINGS)
  if (!isPlainObject(settings)) return
  const repaired = {
    ...settings,
    ...(isLegacyDemoStoreName(settings.storeName) && { storeName: '' }),
    ...(isObsoleteBackendUrl(String(settings.supabaseUrl ?? '')) && { supabaseUrl, supabaseKey }),
  }
  const text = JSON.stringify(repaired)
  if (text !== JSON.stringify(settings)) writeStorageItem(STORAGE_KEYS.SETTINGS, text)
}
