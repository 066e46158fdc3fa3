import {
  APP_CONFIG,
  deployment,
  isLegacyDemoStoreName,
  isPlainObject,
  isRealStoreId,
  NETWORK_ENDPOINTS,
  normalizeStoreAccountRecord,
} from '../domain/index.js'
import { isObsoleteBackendUrl, resolveOfficialSupabaseUrl } from '../store/backend_address.js'
import { readJson, readStorageItem, writeStorageItem } from '../store/disk/key_value.js'
import { forgetStore } from '../store/state/forget_store.js'
import { showFailureScreen } from './failure_screen.js'

const INSTALLED_KEY = 'drovi_pos_installed'
const EPOCH_KEY = 'drovi_pos_epoch'
const SETTINGS_KEY = 'drovi_pos_settings'
const ACCOUNT_KEYS = ['drovi_pos_license', 'drovipos_license_data']

/** Runs before anything reads store data, so that a new store never sees the records of another one. */
// biome-ignore lint/complexity/noStaticOnlyClass: embedders know it as a class
export class AppBootstrapService {
  static readonly CURRENT_APP_EPOCH = APP_CONFIG.CURRENT_EPOCH
  static readonly DEFAULT_BACKEND_URL = NETWORK_ENDPOINTS.DEFAULT_LOCAL_URL
  static readonly DEFAULT_SUPABASE_KEY = deployment.primaryAnonKey
  static readonly detectOfficialHost = resolveOfficialSupabaseUrl

  static cleanSlatePromise: Promise<void> | null = null
  static cleanSlateError: Error | null = null

  static initBootstrap(): void {
    AppBootstrapService.initAppEpoch()
    AppBootstrapService.initGlobalConfig()
    console.log('🛡️ [AppBootstrapService] Inisialisasi konfigurasi sistem & runtime selesai.')
  }

  /** Wipes a device that was never set up and serves no store. A wipe that has failed is tried at the next start. */
  static initAppEpoch(): void {
    const wasStarted = AppBootstrapService.cleanSlatePromise !== null
    if (readStorageItem(INSTALLED_KEY)) renewEpoch()
    else if (!wasStarted && isSignedInToStore()) markInstalled()
    else AppBootstrapService.cleanSlatePromise ??= AppBootstrapService.#runCleanSlate()
    // Those that wait for it hear of a failure.
    AppBootstrapService.cleanSlatePromise?.catch(() => {})
  }

  static async waitForCleanSlate(): Promise<void> {
    await AppBootstrapService.cleanSlatePromise
  }

  static showCleanSlateFailure(): void {
    showFailureScreen(
      'clean-slate-error',
      'Data toko belum dapat dibersihkan. POS dihentikan agar data tidak tercampur. Periksa penyimpanan lalu coba lagi.',
    )
  }

  static initGlobalConfig(): void {
    const url = AppBootstrapService.detectOfficialHost()
    const key = AppBootstrapService.DEFAULT_SUPABASE_KEY
    Object.assign(globalThis, { OFFICIAL_BACKEND_URL: url, OFFICIAL_SUPABASE_URL: url, OFFICIAL_SUPABASE_KEY: key })
    repairStoredSettings(url, key)

    const cameByOwnerLink = readStorageItem('drovi_pos_access_source', true) === 'link'
    if (cameByOwnerLink && !location.pathname.includes('owner')) location.replace('owner.html')
  }

  static async #runCleanSlate(): Promise<void> {
    try {
      await wipeDevice()
      markInstalled(' (Clean Slate executed)')
    } catch (error) {
      const failure = error instanceof Error ? error : new Error(String(error))
      console.error('[AppBootstrapService] Clean slate gagal:', failure)
      AppBootstrapService.cleanSlateError = failure
      throw failure
    }
  }
}

function renewEpoch(): void {
  const { CURRENT_EPOCH } = APP_CONFIG
  if (readStorageItem(EPOCH_KEY) === CURRENT_EPOCH) return
  writeStorageItem(EPOCH_KEY, CURRENT_EPOCH)
  console.log('[Velmoran Duzud] Epoch aplikasi diperbarui ke:', CURRENT_EPOCH)
}

function markInstalled(how = ''): void {
  writeStorageItem(INSTALLED_KEY, 'true')
  writeStorageItem(EPOCH_KEY, APP_CONFIG.CURRENT_EPOCH)
  console.log(`[Velmoran Duzud] Instalasi pertama kali berhasil diinisialisasi${how}.`)
}

function isSignedInToStore(): boolean {
  return ACCOUNT_KEYS.some((key) => isRealStoreId(normalizeStoreAccountRecord(readJson(key))?.storeId))
}

async function wipeDevice(): Promise<void> {
  if (!globalThis.localStorage) throw new Error('Penyimpanan perangkat tidak tersedia.')
  await forgetStore()
}

function repairStoredSettings(supabaseUrl: string, supabaseKey: string): void {
  const settings = readJson(SETTINGS_KEY)
  if (!isPlainObject(settings)) return
  const repaired = {
    ...settings,
    ...(isLegacyDemoStoreName(settings.storeName) && { storeName: '' }),
    ...(isObsoleteBackendUrl(String(settings.supabaseUrl ?? '')) && { supabaseUrl, supabaseKey }),
  }
  const text = JSON.stringify(repaired)
  if (text !== JSON.stringify(settings)) writeStorageItem(SETTINGS_KEY, text)
}
