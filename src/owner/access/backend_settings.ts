/*
 * Fills the settings dialog from storage, and on saving cleans the pasted address and key, stores
 * both and starts a fresh load. The two cleaning functions work on text alone and can be called
 * apart from the dialog. The healing step works on the same two storage entries and removes each
 * one on its own grounds, so one can survive without the other.
 */
import { deployment, STORAGE_KEYS } from '../../domain/index.js'
import { readText, writeFields } from '../../shell/page_elements.js'
import { isObsoleteBackendUrl } from '../../store/backend_address.js'
import { readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import {
  isProviderUrl,
  isTrustedBackendUrl,
  PRIMARY_ENDPOINT,
  providerProjectIn,
  withoutTrailingSlashes,
} from '../../sync/connection/backend_url.js'
import { fetchDashboardData } from '../loading/load.js'
import { closeModal, openModal } from '../ui/dialogs.js'
import { showToast } from '../ui/toast.js'
import { initOwnerSupabase } from './realtime.js'

/* What is saved here is only kept: the deployment's settings say where the page connects. */

const DIALOG = 'modal-owner-settings'
/**
 * The limit is inclusive: a stored key of 49 characters is removed, one of 50 stays.
 */
const SHORTEST_KEY = 50

export function openSettingsModal(): void {
  writeFields({
    'owner-supabase-url': readStorageItem(STORAGE_KEYS.OWNER_SUPABASE_URL) ?? '',
    'owner-supabase-key': readStorageItem(STORAGE_KEYS.OWNER_SUPABASE_KEY) ?? '',
  })
  openModal(DIALOG)
}

/**
 * Both fields are checked after cleaning, so a key of nothing but quotes counts as empty. Either
 * one missing leaves both stored values untouched.
 */
export function saveOwnerSupabaseSettings(): void {
  const url = cleanSupabaseUrl(readText('owner-supabase-url'))
  const key = cleanSupabaseKey(readText('owner-supabase-key'))
  if (url === '' || key === '') return showToast('Harap isi URL dan Anon Key Supabase Anda!', 'warning')
  writeStorageItem(STORAGE_KEYS.OWNER_SUPABASE_URL, url)
  writeStorageItem(STORAGE_KEYS.OWNER_SUPABASE_KEY, key)
  // Runs after both writes and before the load, which is not awaited: the dialog closes without
  // knowing whether the load succeeds.
  initOwnerSupabase()
  closeModal(DIALOG)
  showToast('Koneksi Supabase berhasil disimpan! Memuat data...')
  void fetchDashboardData()
}

/** The base address in whatever was pasted. */
export function cleanSupabaseUrl(url = ''): string {
  if (url === '') return ''
  // Comes before the project lookup, so an obsolete address gives the primary endpoint even if it
  // also names a project.
  if (isObsoleteBackendUrl(url) || url.includes('capacitor')) return PRIMARY_ENDPOINT.url
  const project = providerProjectIn(url)
  if (project) return `https://${project}.${deployment.mirrorProviderDomain}`
  // Cuts /rest/v1 with everything after it, then the trailing slashes, then the scheme; a pasted
  // http address therefore comes out as https.
  return `https://${withoutTrailingSlashes(url.replace(/\/rest\/v1.*$/i, '')).replace(/^https?:\/\//i, '')}`
}

/**
 * Trimming comes first, because the pattern finds quotes only at the very ends; spaces inside the
 * quotes stay.
 */
export function cleanSupabaseKey(key = ''): string {
  return key.trim().replace(/^['"]+|['"]+$/g, '')
}

/** Earlier versions stored the mirror's address and key as the page's own. */
export function autoHealLegacyOwnerSupabaseStorage(): void {
  const url = readStorageItem(STORAGE_KEYS.OWNER_SUPABASE_URL) ?? ''
  if (isProviderUrl(url) || !isTrustedBackendUrl(url)) removeStorageItem(STORAGE_KEYS.OWNER_SUPABASE_URL)
  const key = readStorageItem(STORAGE_KEYS.OWNER_SUPABASE_KEY) ?? ''
  // The third dot-separated part of a JWT is its signature. A mirror key with fewer parts gives
  // none, and then the length alone decides.
  const mirrorSignature = deployment.mirrorAnonKey.split('.')[2]
  const isOfMirror = mirrorSignature && key.includes(mirrorSignature)
  if (isOfMirror || key.length < SHORTEST_KEY) removeStorageItem(STORAGE_KEYS.OWNER_SUPABASE_KEY)
}
