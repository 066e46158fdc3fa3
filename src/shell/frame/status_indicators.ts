import { formatTimeIso } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { writeText } from '../page_elements.js'
import { showToast, type ToastType } from '../toast.js'

type Tone = 'ok' | 'warn' | 'bad'

const DATE = new Intl.DateTimeFormat('id-ID', { weekday: 'long', day: '2-digit', month: 'short', year: 'numeric' })
const LAST_SYNC = '--:--:--'
const PRINTER_CHECK_MS = 800

let isCheckingPrinter = false

function updateClock(): void {
  const now = new Date()
  const time = formatTimeIso(now)
  writeText('header-clock', time)
  writeText('mobile-live-clock', time)
  writeText('header-date', DATE.format(now))
}

function updateNetworkStatus(state = 'online', label = ''): void {
  if (state === 'online') {
    const hint = `Cloud Terhubung • Auto-Sync Tiap 30 Detik • Terakhir: ${LAST_SYNC} • Klik untuk Sinkron Manual`
    showCloud('ok', label || 'AUTO 30s', label ? `Sync ${label}` : 'Cloud Online', hint)
    writeText('drawer-last-sync', `Sync: ${LAST_SYNC}`)
  } else if (state === 'syncing') {
    showCloud('warn', 'SYNC...', 'Syncing...', 'Sedang menyinkronkan data penjualan, LPB, retur & stock opname...')
  } else showCloud('bad', 'OFFLINE', 'Offline', 'Status: Terputus / Offline (Mode Kasir Standalone)')
}

function showMockupToast(message: string, type: ToastType = 'success'): void {
  const show = lookup('showToast') ?? showToast
  show(message, type)
}

async function triggerMockupManualSync(): Promise<unknown> {
  const syncRepository = lookup('syncRepository')
  return syncRepository
    ? syncRepository.triggerManualSync()
    : callGlobal('syncToSupabase', false, true, { reason: 'HEADER_MANUAL_SYNC', showToast: true })
}

/** Shows what the printer services know; they reconnect by themselves. */
async function triggerQuickPrinterReconnect(): Promise<void> {
  if (isCheckingPrinter) return
  isCheckingPrinter = true
  setTone('printer-status-dot', 'warn')
  await new Promise((resolve) => setTimeout(resolve, PRINTER_CHECK_MS))
  isCheckingPrinter = false
  const isConnected = callGlobal('isBluetoothConnected') || callGlobal('isUsbConnected')
  setTone('printer-status-dot', isConnected ? 'ok' : 'bad')
  if (isConnected) showMockupToast('Printer terhubung')
  else showMockupToast('Gagal menyambungkan ke printer', 'error')
}

/** The small services of a page's header. */
export const SystemStatusService = Object.freeze({
  updateClock,
  updateNetworkStatus,
  showMockupToast,
  triggerMockupManualSync,
  triggerQuickPrinterReconnect,
})

function showCloud(tone: Tone, label: string, mobileLabel: string, hint: string): void {
  setTone('cloud-status-dot', tone)
  setTone('mobile-cloud-dot', tone)
  writeText('cloud-status-label', label)
  writeText('mobile-cloud-label', mobileLabel)
  document.getElementById('cloud-status-indicator')?.setAttribute('title', hint)
}

function setTone(id: string, tone: Tone): void {
  const dot = document.getElementById(id)
  if (dot) dot.dataset.tone = tone
}
