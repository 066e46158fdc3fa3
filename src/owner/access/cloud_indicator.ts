/*
 * Shows the state of the connection in the header, sidebar and drawer at once. A load is framed by
 * the busy state and its end, while the update in between picks one of three looks: offline,
 * mirror or in sync. All of them share the timer's text.
 */
import { byId, setShown, setTone, type Tone, writeText } from '../../shell/page_elements.js'
import { isOnMirror } from './endpoint.js'

const SYNCING = 'Sync...'
const HINT = 'Klik tombol Sync untuk segarkan data'

export function updateOwnerCloudIndicator(isConnected: boolean, label?: string): void {
  // Offline wins over the mirror. Once connected, a label containing Mirror is enough, even if the
  // mirror is not noted as active.
  if (!isConnected) {
    const text = label || 'Data Offline (Tersimpan)'
    show('plain', 'Mode Offline', `${text} • Klik untuk Segarkan Data`, text)
  } else if (label?.includes('Mirror') || isOnMirror()) {
    show('warn', 'Cloud Mirror', `Auto-Failover: Cloud Mirror Supabase • ${HINT}`, label)
  } else show('ok', 'Tersinkron', `${label ? `Terhubung: ${label}` : 'Cloud Online'} • ${HINT}`, label)
}

export function showSyncing(): void {
  byId('refresh-spinner').ariaBusy = byId('owner-cloud-dot').ariaBusy = 'true'
  setTone('owner-cloud-dot', 'warn')
  writeText('refresh-timer', SYNCING)
}

export function endSyncing(): void {
  byId('refresh-spinner').ariaBusy = byId('owner-cloud-dot').ariaBusy = null
  // Replaces only the busy text, so a label written during the load stays.
  if (byId('refresh-timer').textContent === SYNCING) writeText('refresh-timer', 'Siap')
}

function show(tone: Tone, status: string, tooltip: string, label?: string): void {
  for (const place of ['owner', 'owner-sidebar', 'owner-drawer']) setTone(`${place}-cloud-dot`, tone)
  writeText('owner-sidebar-sync-text', status)
  writeText('owner-drawer-sync-text', status)
  setShown('owner-cloud-text', tone === 'ok')
  byId('owner-cloud-indicator').title = tooltip
  byId('owner-cloud-indicator').toggleAttribute('data-offline', tone === 'plain')
  // Without a label the timer keeps its text, which may still be the busy one.
  if (label) writeText('refresh-timer', label)
}
