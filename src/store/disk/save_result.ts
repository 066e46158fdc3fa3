import { callGlobal } from '../../globals.js'

export type SaveResult = { success: true } | RefusedSave

export interface RefusedSave {
  success: false
  error: string
}

const STORAGE_FULL = 'Penyimpanan perangkat penuh. Data tidak tersimpan.'
const DATABASE_LOCKED = 'Data toko di perangkat ini tidak dapat dibuka. Data tidak tersimpan.'
export const DATABASE_OUTDATED = 'Aplikasi telah diperbarui di tab lain. Muat ulang halaman ini.'
export const WRITE_FAILED = 'Gagal menyimpan ke database lokal.'

/** The answer to a write that went wrong. A full device is also told by a notice, since many saves have no dialog. */
export function failedSave(what: string, error: unknown): RefusedSave {
  console.error(`[IndexedDbHelper] Gagal menulis ${what}:`, error)
  return isOutOfSpace(error) ? storageFull() : { success: false, error: WRITE_FAILED }
}

/** The answer to every write while a database that exists can't be opened. */
export function failedOpening(error: unknown): RefusedSave {
  console.error('[IndexedDbHelper] Database lokal tidak dapat dibuka:', error)
  if (isOutOfSpace(error)) return storageFull()
  callGlobal('showStorageNotice', 'locked')
  return { success: false, error: DATABASE_LOCKED }
}

export function storageFull(): RefusedSave {
  callGlobal('showStorageNotice', 'full')
  return { success: false, error: STORAGE_FULL }
}

/** A disk without room has a name of its own only in some of Chromium's errors. */
function isOutOfSpace(error: unknown): boolean {
  return error instanceof DOMException && (error.name === 'QuotaExceededError' || error.message.includes('NO_SPACE'))
}
