/*
 * Puts a connect question before a print and, once the user agrees, picks the route to a printer.
 * USB mode goes straight to the USB driver. Otherwise the radio is settled first, then the
 * browser's chooser or the scanning sheet takes over. On the sheet route the job is parked on the
 * shared printer state, and connecting a device from the list prints it later, so the answer there
 * is false although the job may still come out.
 */
import { formatLocalIsoDate, STORAGE_KEYS } from '../domain/index.js'
import { showAppConfirmDialog } from '../shell/dialogs/confirm_dialog.js'
import { optional } from '../shell/page_elements.js'
import { readStorageItem, writeStorageItem } from '../store/disk/key_value.js'
import { connectByChooser, searchPrinters } from './drivers/ble_connect.js'
import { ensureBluetoothEnabledWithPrompt, isRadioOn } from './drivers/ble_radio.js'
import { hasNativeLeScan } from './drivers/native_ble_plugin.js'
import { connectUsb } from './drivers/usb_driver.js'
import type { PendingPrintJob } from './jobs/print_job.js'
import type { PrinterState } from './printer_state.js'
import { showBluetoothSheet } from './status/printer_actions.js'

export interface ConnectPromptOptions {
  silent?: boolean
  pendingJob?: PendingPrintJob
  /**
   * True skips the radio check and asks for the radio at once, false skips the check too, and
   * undefined has the radio looked up.
   */
  precheckedBluetoothOff?: boolean
}

const QUESTIONS = {
  usb: {
    title: 'Printer USB Belum Terhubung',
    message: 'Printer USB belum tersambung untuk mencetak. Sambungkan printer USB sekarang?',
    confirmLabel: 'Sambungkan Printer',
  },
  radioOff: {
    title: 'Bluetooth & Printer Belum Aktif',
    message:
      'Printer belum tersambung dan Bluetooth perangkat masih mati. Izinkan menyalakan Bluetooth lalu sambungkan printer sekarang?',
    confirmLabel: 'Nyalakan & Sambungkan',
  },
  bluetooth: {
    title: 'Printer Belum Terhubung',
    message:
      'Printer Bluetooth belum tersambung untuk mencetak. Sambungkan printer sekarang? Jika Bluetooth belum menyala, aplikasi akan meminta izin menghidupkan Bluetooth.',
    confirmLabel: 'Sambungkan Printer',
  },
}

/** Whether a printer is ready afterwards. In the app the answer is no: the job waits until one is picked from the list. */
export async function promptConnect(printer: PrinterState, options: ConnectPromptOptions = {}): Promise<boolean> {
  if (printer.getConnectionStatus().connected) return true
  if (options.silent || printer.isPromptingPrinterConnect) return false
  if (printer.getDriverMode() === 'webusb') return (await ask(printer, 'usb')) && connectUsb(printer)

  // The radio state picks the wording of the question and is then passed on as `force`, so a radio
  // known to be off isn't queried again.
  const isRadioOff = options.precheckedBluetoothOff ?? !(await isRadioOn())
  if (!(await ask(printer, isRadioOff ? 'radioOff' : 'bluetooth'))) return false
  if (!(await ensureBluetoothEnabledWithPrompt(isRadioOff))) return false
  if (!optional('modal-bluetooth-quick')) return connectByChooser(printer)

  showBluetoothSheet(printer)
  if (!hasNativeLeScan()) return connectByChooser(printer)
  // This has to come after `ask`, which clears the parked job when it ends, and before the search,
  // since a pick from the list prints whatever is parked.
  printer.pendingPrintJob = options.pendingJob ?? null
  await searchPrinters(printer)
  return false
}

/** A shop without a printer hears the question once a day, and not after each save that has a slip. */
export function wasAskedForPrinterToday(): boolean {
  return readStorageItem(STORAGE_KEYS.PRINTER_ASKED_ON) === formatLocalIsoDate()
}

/** Whatever the answer, a job that an earlier question has parked is given up. */
async function ask(printer: PrinterState, question: keyof typeof QUESTIONS): Promise<boolean> {
  // Checked again because the radio lookup is awaited after the first check, so two callers can
  // both get this far.
  if (printer.isPromptingPrinterConnect) return false
  printer.isPromptingPrinterConnect = true
  // Written before the dialog is answered, so a refusal counts as asked today as well.
  writeStorageItem(STORAGE_KEYS.PRINTER_ASKED_ON, formatLocalIsoDate())
  try {
    return await showAppConfirmDialog({
      id: 'velmoran-printer-connect-confirm',
      variant: 'primary',
      ...QUESTIONS[question],
    })
  } finally {
    printer.isPromptingPrinterConnect = false
    printer.pendingPrintJob = null
  }
}
