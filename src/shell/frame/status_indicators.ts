/*
 * Writes the clock, the state of the cloud and the state of the printer into a page's header, and
 * starts a manual sync. The functions look their elements up by id at each call and keep no
 * reference to them, so they work on whatever the page holds at that moment. The cloud's state is
 * handed in by the caller, while the printer's is asked for through global functions. The one
 * thing remembered between calls is whether a printer check is running.
 */
import { formatTimeIso } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { toast } from '../notices/toast.js'
import { optional, setTone, type Tone, writeText } from '../page_elements.js'

/**
 * Gives dates such as `Rabu, 05 Agu 2026`, in the device's own time zone.
 */
const DATE = new Intl.DateTimeFormat('id-ID', { weekday: 'long', day: '2-digit', month: 'short', year: 'numeric' })
const LAST_SYNC = '--:--:--'
const PRINTER_CHECK_MS = 800

let isCheckingPrinter = false

function updateClock(): void {
  const now = new Date()
  const time = formatTimeIso(now)
  writeText(optional('header-clock'), time)
  writeText(optional('mobile-live-clock'), time)
  writeText(optional('header-date'), DATE.format(now))
}

/**
 * A label of `10:15` is shown as it is in the header and as `Sync 10:15` on mobile; without one
 * they read `AUTO 30s` and `Cloud Online`. States other than `online` and `syncing` are shown as
 * offline.
 */
function updateNetworkStatus(state = 'online', label = ''): void {
  if (state === 'online') {
    const hint = `Cloud Terhubung • Auto-Sync Tiap 30 Detik • Terakhir: ${LAST_SYNC} • Klik untuk Sinkron Manual`
    showCloud('ok', label || 'AUTO 30s', label ? `Sync ${label}` : 'Cloud Online', hint)
    writeText(optional('drawer-last-sync'), `Sync: ${LAST_SYNC}`)
  } else if (state === 'syncing') {
    showCloud('warn', 'SYNC...', 'Syncing...', 'Sedang menyinkronkan data penjualan, LPB, retur & stock opname...')
  } else showCloud('bad', 'OFFLINE', 'Offline', 'Status: Terputus / Offline (Mode Kasir Standalone)')
}

/**
 * Prefers the repository when one is published, and otherwise falls back to the global sync
 * function.
 */
async function triggerMockupManualSync(): Promise<unknown> {
  const syncRepository = lookup('syncRepository')
  return syncRepository
    ? syncRepository.triggerManualSync()
    : callGlobal('syncToSupabase', false, true, { reason: 'HEADER_MANUAL_SYNC', showToast: true })
}

/** Shows what the printer services know; they reconnect by themselves. */
async function triggerQuickPrinterReconnect(): Promise<void> {
  // A second press during the pause is dropped, or each press would bring its own toast.
  if (isCheckingPrinter) return
  isCheckingPrinter = true
  setTone(optional('printer-status-dot'), 'warn')
  await new Promise((resolve) => setTimeout(resolve, PRINTER_CHECK_MS))
  // Cleared before the printers are asked, so an error there cannot block later checks. Nothing is
  // awaited from here on, so no other call can slip in between.
  isCheckingPrinter = false
  const isConnected = callGlobal('isBluetoothConnected') || callGlobal('isUsbConnected')
  setTone(optional('printer-status-dot'), isConnected ? 'ok' : 'bad')
  if (isConnected) toast('Printer terhubung')
  else toast('Gagal menyambungkan ke printer', 'error')
}

/** The small services of a page's header. Both pages run them, and each has only some of the elements. */
export const SystemStatusService = Object.freeze({
  updateClock,
  updateNetworkStatus,
  showMockupToast: toast,
  triggerMockupManualSync,
  triggerQuickPrinterReconnect,
})

function showCloud(tone: Tone, label: string, mobileLabel: string, hint: string): void {
  setTone(optional('cloud-status-dot'), tone)
  setTone(optional('mobile-cloud-dot'), tone)
  writeText(optional('cloud-status-label'), label)
  writeText(optional('mobile-cloud-label'), mobileLabel)
  optional('cloud-status-indicator')?.setAttribute('title', hint)
}
