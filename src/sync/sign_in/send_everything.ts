/*
 * Repeats sync cycles until no change is pending, and reports success only then. The outer loop
 * compares the pending count before and after a cycle and stops once it no longer falls; the inner
 * loop waits while another cycle is running. The last cycle's mode, reason and error travel in the
 * outcome, from which the user's explanation is made.
 */
import { syncToSupabase } from '../cycle/sync_cycle.js'
import { hasPendingSyncChanges } from '../pending/pending_changes.js'
import { getPendingSyncDetails } from '../pending/pending_details.js'
import { getErrorMessage } from '../rows/backend_errors.js'

const MOST_PASSES = 10
const MOST_TRIES = 4
const BUSY_WAIT_MS = 900
const LONGEST_ERROR = 150

export interface SendOutcome {
  success: boolean
  reason?: string | undefined
  mode?: string | undefined
  error?: unknown
}

/** Runs cycles until nothing is left, or until one gets no further. */
export async function sendEverything(tell: (progress: string) => void): Promise<SendOutcome> {
  for (let pass = 1; ; pass++) {
    const before = pendingCount()
    const result = await syncWhenFree(tell)
    const left = pendingCount()
    // Going from 120 to 70 earns another pass; 120 to 120 or 125 ends the loop, even after a
    // successful cycle.
    const isStuck = !result.success || result.mode === 'CLOUD_MIRROR' || left >= before || pass === MOST_PASSES
    if (left === 0 || isStuck) return { ...result, success: result.success && left === 0 }
    tell(`Mengirim batch data berikutnya (${left} item tersisa)...`)
  }
}

/** Why records are still waiting, for an outcome that isn't a refused session. */
export function explainUnsent({ mode, reason, error }: SendOutcome): string {
  if (mode === 'CLOUD_MIRROR') {
    return 'Data sudah tersimpan ke Cloud Cadangan, tetapi Server Utama belum terjangkau. Coba lagi saat Server Utama online atau gunakan Opsi Darurat Owner.'
  }
  if (reason === 'NETWORK_OFFLINE') return 'Perangkat sedang offline. Hubungkan koneksi internet lalu coba lagi.'
  if (reason === 'ALREADY_SYNCING') return 'Sinkronisasi lain masih berjalan. Tunggu beberapa detik lalu klik ulang.'
  const text = getErrorMessage(error)
  if (text === '') return 'Sebagian data belum tersinkron. Periksa koneksi internet lalu coba lagi.'
  return `Sebagian data gagal tersinkron: ${text.length > LONGEST_ERROR ? `${text.slice(0, LONGEST_ERROR - 3)}...` : text}`
}

async function syncWhenFree(tell: (progress: string) => void): Promise<SendOutcome> {
  for (let tries = 1; ; tries++) {
    const result: SendOutcome = await syncToSupabase(false, true, { showToast: false })
    if (result.reason !== 'ALREADY_SYNCING') return result
    tell('Menunggu proses sinkronisasi latar belakang selesai...')
    await new Promise((resolve) => setTimeout(resolve, BUSY_WAIT_MS))
    // The other cycle may have sent everything meanwhile, so this check comes before giving up.
    // Four tries wait about 3.6 seconds in all.
    if (!hasPendingSyncChanges()) return { success: true }
    if (tries === MOST_TRIES) return result
  }
}

function pendingCount(): number {
  const { items, dirtyFlags } = getPendingSyncDetails()
  // The flag decides about zero. If it reports changes that the details don't list, 1 keeps them
  // from passing as sent.
  return hasPendingSyncChanges() ? Math.max(1, items.length + dirtyFlags.length) : 0
}
