import { callGlobal } from '../../globals.js'

export type SaveResult = { success: true } | { success: false; error: string }

const STORAGE_FULL = 'Penyimpanan perangkat penuh. Data tidak tersimpan.'
export const DATABASE_OUTDATED = 'Aplikasi telah diperbarui di tab lain. Muat ulang halaman ini.'
const WRITE_FAILED = 'Gagal menyimpan ke database lokal.'

/** The answer to a write that went wrong. A full device is also told by a notice, since many saves have no dialog. */
export function failedSave(what: string, error: unknown): SaveResult & { success: false } {
  console.error(`[IndexedDbHelper] Gagal menulis ${what}:`, error)
  const isFull = error instanceof DOMException && error.name === 'QuotaExceededError'
  return isFull ? storageFull() : { success: false, error: WRITE_FAILED }
}

export function storageFull(): SaveResult & { success: false } {
  callGlobal('showStorageFullNotice')
  return { success: false, error: STORAGE_FULL }
}
