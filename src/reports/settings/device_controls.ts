/*
 * Saves a single printer or scanner setting as soon as its control changes, and confirms it with a
 * toast. Each handler goes through saveAtOnce, which reports whether the save was accepted. After
 * a refusal the handler stops without its toast, and the control is filled again from the stored
 * settings.
 */
import type { StoreSettings } from '../../domain/index.js'
import { toPaperWidth } from '../../printing/escpos/paper.js'
import { toast } from '../../shell/notices/toast.js'
import { fillControls } from './form_controls.js'
import { saveSettings } from './save_settings.js'

/* The controls that save at once. The printer is this device's own, so its settings aren't marked for the sync. */

const DRIVER_LABELS = new Map([
  ['bluetooth', 'Direct Web Bluetooth (RUV BLE)'],
  ['webusb', 'Direct WebUSB (Kabel USB ESC/POS)'],
  ['rawbt', 'Jembatan RawBT Android'],
  ['system', 'Dialog Sistem OS / Kabel USB'],
])

export async function changePrinterDriverMode(mode: string): Promise<void> {
  if (!(await saveAtOnce({ printerDriverMode: mode }, { markDirty: false }))) return
  toast(`Metode cetak printer diatur ke: ${DRIVER_LABELS.get(mode) ?? mode}`, 'info')
}

export async function changePaperWidth(width: string): Promise<void> {
  // The converted width is both stored and announced: "80mm" is reported with 48 columns, any
  // other result with 32.
  const paperWidth = toPaperWidth(width)
  if (!(await saveAtOnce({ paperWidth }, { markDirty: false }))) return
  toast(`Ukuran kertas thermal diatur ke: ${paperWidth} (${paperWidth === '80mm' ? 48 : 32} Kolom Karakter)`, 'info')
}

export async function toggleScannerAutoEnter(isOn: boolean): Promise<void> {
  // Marked for the sync, unlike the printer's settings.
  if (!(await saveAtOnce({ scannerAutoEnter: isOn }, { markDirty: true }))) return
  if (isOn) toast('Scanner Auto-Enter Aktif! Produk langsung masuk list belanja saat scan.')
  else toast('Scanner Auto-Enter Nonaktif (perlu Enter untuk memasukkan).', 'info')
}

/** A control whose change was refused springs back. */
async function saveAtOnce(change: StoreSettings, options: { markDirty: boolean }): Promise<boolean> {
  const isSaved = await saveSettings(change, options)
  // Only the keys of this change are refilled, so unsaved typing in other fields stays.
  if (!isSaved) fillControls(Object.keys(change))
  return isSaved
}
