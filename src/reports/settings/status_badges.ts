/*
 * Fills the short labels on the settings sections from `pos`, so that a closed section still tells
 * its state. It reads everything afresh on a call and keeps nothing itself, so it has to run again
 * after a change. The printer's own badge is left to `printerService`.
 */
import { groupThousands, type StoreSettings } from '../../domain/index.js'
import { printerService } from '../../printing/printer_service.js'
import { setTone, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { shownSpendStep } from './points_rules.js'

/** What each closed section of the settings tab tells of its content. */
export function updateSettingsStatusBadges(): void {
  const { settings, employees, attendance } = pos
  const { storeName, paperWidth, scannerAutoEnter } = settings
  const step = shownSpendStep(settings)
  writeText('badge-status-sec-store', `${storeName || 'Toko'} • ${paperWidth || '58mm'}`)
  // Only an explicit `false` counts as off, so a shop that never stored this setting shows
  // auto-enter as active.
  writeText('badge-scanner-mode', scannerAutoEnter === false ? 'Auto-Enter Nonaktif' : 'Auto-Enter Aktif')
  writeText('badge-paper-width', paperWidth === '80mm' ? 'Kertas: 80mm (48 Karakter)' : 'Kertas: 58mm (32 Karakter)')
  writeText('badge-employees-count', `${employees.filter(({ isActive }) => isActive).length} Karyawan`)
  writeText('badge-attendance-status', attendance.length > 0 ? `${attendance.length} Log Absen` : 'Log Presensi')
  writeText('badge-member-points', step > 0 ? `Aktif (Rp ${groupThousands(step)})` : 'Poin Nonaktif')
  setTone('badge-member-points', step > 0 ? 'ok' : 'plain')
  writeText('badge-payment-gateway', gatewayName(settings))
  printerService.updatePrinterStatusBadge()
}

/**
 * A missing mode counts as Midtrans, and any environment other than `PRODUCTION` is shown as
 * Sandbox.
 */
function gatewayName({ qrisMode, midtransEnvironment }: StoreSettings): string {
  if (qrisMode === 'STATIC') return 'QRIS Statis Toko'
  if (qrisMode && qrisMode !== 'MIDTRANS') return 'Simulasi Kasir'
  return `Midtrans (${midtransEnvironment === 'PRODUCTION' ? 'Live' : 'Sandbox'})`
}
