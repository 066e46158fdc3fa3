/*
 * Keeps the printer dialog in step with the printer service and passes the user's choices on to
 * it. Data flows one way: a choice goes to the service, and the update function reads the
 * resulting status back and writes every field from it.
 */
import { toast } from '../../shell/notices/toast.js'
import { setPressed, setShown, setTone, writeFields, writeText } from '../../shell/page_elements.js'
import { printerService } from '../printer_service.js'
import { DRIVER_MODES, toDriverMode } from './printer_status.js'

export function updateVelPrinterModalUI(): void {
  const status = printerService.getConnectionStatus()
  // An unknown mode becomes bluetooth, so exactly one driver button is pressed and that driver's
  // panel is shown.
  const mode = toDriverMode(status.mode)
  writeText('vel-printer-device-name', status.deviceName)
  writeText('vel-printer-status-badge', status.badgeText)
  writeText('vel-printer-mode-text', status.modeText)
  writeText('vel-printer-paper-text', status.paperLabel)
  setTone('vel-printer-status-dot', status.dotClass)
  setTone('vel-printer-status-badge', status.badgeClass)

  for (const each of DRIVER_MODES) setPressed(`vel-driver-btn-${each}`, each === mode)
  // Any width other than "80mm" counts as 58, so one of the two buttons is always pressed.
  setPressed('vel-paper-58-btn', status.paper !== '80mm')
  setPressed('vel-paper-80-btn', status.paper === '80mm')
  writeFields({ 'vel-printer-autoprint-toggle': printerService.isAutoPrintEnabled() })

  setShown('vel-printer-bluetooth-actions', mode === 'bluetooth')
  // Being connected is not enough, because system and rawbt report it too and have nothing to
  // disconnect.
  setShown('vel-printer-btn-disconnect', mode === 'bluetooth' && status.connected)
  setShown('vel-printer-webusb-actions', mode === 'webusb')
  setShown('vel-printer-btn-disconnect-usb', mode === 'webusb' && status.connected)
  setShown('vel-printer-system-info', mode === 'system')
}

export function selectVelPrinterDriver(mode: string): void {
  printerService.setDriverMode(mode)
}

export function selectVelPaperWidth(paper: string): void {
  printerService.setPaperWidth(paper)
  printerService.updatePrinterStatusBadge()
}

export function toggleVelAutoPrintReceipt(value: boolean): void {
  // The message and the settings form follow the value the service returns, not the one that was
  // asked for.
  const isOn = printerService.setAutoPrint(value)
  writeFields({ 'setting-auto-print-receipt': isOn })
  if (isOn) toast('🖨️ Cetak otomatis struk AKTIF')
  else toast('🌱 Cetak otomatis struk NONAKTIF (Hemat Kertas)', 'info')
}
