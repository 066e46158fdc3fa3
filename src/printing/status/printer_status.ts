/*
 * Derives every text and tone about the printer from one snapshot. The functions only compute:
 * they touch neither page nor printer, so the same snapshot gives the same words wherever it is
 * shown. One result serves the pill and the dialog, another the Bluetooth sheet and a third the
 * receipt button. Each of them passes the mode through toDriverMode first, which keeps an unknown
 * mode from reaching the tables.
 */
import type { Tone } from '../../shell/page_elements.js'
import type { DiscoveredBluetoothDevice } from '../drivers/ble_device_list.js'
import type { PrintProgress } from '../drivers/send_queue.js'
import { columnsOf, toPaperWidth } from '../escpos/paper.js'

/**
 * The type, the check in toDriverMode and the dialog's driver buttons all derive from this list. A
 * new mode also needs its entry in both tables below and a case in both switches.
 */
export const DRIVER_MODES = ['bluetooth', 'webusb', 'system', 'rawbt'] as const

export type DriverMode = (typeof DRIVER_MODES)[number]

/**
 * Takes any value, such as a stored setting: "rawbt" comes back as it is, while "usb" or undefined
 * gives "bluetooth".
 */
export function toDriverMode(value: unknown): DriverMode {
  return DRIVER_MODES.find((mode) => mode === value) ?? 'bluetooth'
}

/** All that the views show; they keep nothing themselves. */
export interface PrinterUiSnapshot {
  /**
   * A plain string that may hold an unknown mode, so it goes through toDriverMode before it picks
   * a table entry or a case.
   */
  mode: string
  paper: string
  isBluetoothConnected: boolean
  isUsbConnected: boolean
  isScanningBluetoothDevices: boolean
  hasNativeLeScan: boolean
  bluetoothDeviceId: string
  bluetoothDeviceName: string
  usbProductName: string
  lastBtName: string
  lastUsbName: string
  discoveredBluetoothDevices: readonly DiscoveredBluetoothDevice[]
  /**
   * While this is false, a missing printer raises no warning on the pill, and the sheet offers no
   * disconnect button for it.
   */
  expectsPrinter: boolean
  progress: PrintProgress
}

export interface PrinterStatusView {
  mode: string
  modeText: string
  paper: string
  paperLabel: string
  /**
   * For system and rawbt this is true without any device, so it means ready to print rather than
   * linked.
   */
  connected: boolean
  deviceName: string
  badgeText: string
  badgeClass: Tone
  dotClass: Tone
}

/** The texts of the Bluetooth sheet. */
export interface SheetTexts {
  deviceName: string
  status: string
  detail: string
  switchText: string
  /** Empty where there is nothing to connect. */
  connectText: string
}

type Link = Pick<PrinterStatusView, 'modeText' | 'connected' | 'deviceName' | 'badgeText'>

/**
 * These tones apply only to a connected mode; getConnectionStatus gives every disconnected one
 * "plain". As rawbt always counts as connected, its badge is always "warn".
 */
const READY_TONES: Readonly<Record<DriverMode, Tone>> = { bluetooth: 'ok', webusb: 'ok', system: 'info', rawbt: 'warn' }
/** What the receipt's button says, and where that leads. */
const PRINT_ROADS: Readonly<Record<DriverMode, readonly [text: string, target: string]>> = {
  bluetooth: ['Cetak Bluetooth', 'printer RUV Bluetooth'],
  webusb: ['Cetak USB', 'printer USB'],
  system: ['Cetak struk', 'dialog cetak sistem'],
  rawbt: ['Cetak RawBT', 'aplikasi RawBT'],
}
const TO_BLUETOOTH = 'Beralih ke Bluetooth BLE'

/**
 * The mode is returned as given, while the link and tone come from its checked form. With paper
 * "80mm" the label reads "80mm (48 Kolom)".
 */
export function getConnectionStatus(snapshot: PrinterUiSnapshot): PrinterStatusView {
  const { mode, paper } = snapshot
  const link = linkOf(snapshot)
  const tone = link.connected ? READY_TONES[toDriverMode(mode)] : 'plain'
  const paperLabel = `${toPaperWidth(paper)} (${columnsOf(paper)} Kolom)`
  return { mode, paper, paperLabel, ...link, badgeClass: tone, dotClass: tone }
}

export function printRoadOf({ mode }: PrinterUiSnapshot): readonly [text: string, target: string] {
  return PRINT_ROADS[toDriverMode(mode)]
}

/**
 * Unlike the dialog's card, the sheet does not fall back to the last printer's name. With "RPP02N"
 * remembered but not connected and no current name, the card says "RPP02N (Siaga)" and the sheet
 * "Printer RUV".
 */
export function sheetTextsOf(snapshot: PrinterUiSnapshot): SheetTexts {
  const { paper, isUsbConnected, isBluetoothConnected } = snapshot
  // The switch has no default on purpose of its return type: a mode added without a case leaves a
  // path that returns nothing, which strict type checking rejects.
  switch (toDriverMode(snapshot.mode)) {
    case 'webusb':
      return {
        deviceName: snapshot.usbProductName || 'Printer USB (FP-2000C)',
        status: isUsbConnected ? 'USB Terhubung & Siap' : 'USB Terputus',
        detail: isUsbConnected ? `Kabel USB aktif • Format: ${paper}` : 'Hubungkan kabel USB printer ke PC/Laptop',
        switchText: TO_BLUETOOTH,
        connectText: 'Hubungkan Printer USB (WebUSB)',
      }
    case 'system':
      return {
        deviceName: 'Dialog Cetak Sistem / Kabel USB',
        status: 'Mode Sistem Aktif (Bebas BT)',
        detail: 'Mencetak via jendela print browser (USB/PDF/Android)',
        switchText: TO_BLUETOOTH,
        connectText: '',
      }
    case 'rawbt':
      return {
        deviceName: 'RawBT Android Print Service',
        status: 'Jembatan RawBT Aktif',
        detail: 'Mengirim data cetak via aplikasi RawBT',
        switchText: TO_BLUETOOTH,
        connectText: '',
      }
    case 'bluetooth':
      return {
        deviceName: snapshot.bluetoothDeviceName || 'Printer RUV',
        status: isBluetoothConnected ? 'Terhubung & Siap' : 'Terputus',
        detail: isBluetoothConnected
          ? `GATT BLE aktif • Format: ${paper}`
          : "Klik 'Cari & Hubungkan' di bawah untuk menyambungkan.",
        switchText: 'Ganti ke Mode Direct WebUSB (PC)',
        connectText: searchText(snapshot),
      }
  }
}

function linkOf(snapshot: PrinterUiSnapshot): Link {
  const { lastUsbName, lastBtName } = snapshot
  switch (toDriverMode(snapshot.mode)) {
    case 'webusb': {
      const modeText = 'Direct WebUSB (PC/Laptop)'
      // This name is used only while connected. A disconnected printer is named by waiting, from
      // the last name alone.
      const name = snapshot.usbProductName || lastUsbName || 'Printer USB'
      return snapshot.isUsbConnected ? ready(modeText, name, 'TERHUBUNG (USB)') : waiting(modeText, lastUsbName)
    }
    case 'system':
      return ready('Dialog Sistem OS', 'Printer USB / Dialog OS / PDF', 'SIAP (SISTEM)')
    case 'rawbt':
      return ready('RawBT Android', 'RawBT Print Service', 'SIAP (RAWBT)')
    case 'bluetooth': {
      const modeText = 'Web Bluetooth BLE'
      const name = snapshot.bluetoothDeviceName || lastBtName || 'Printer RUV'
      return snapshot.isBluetoothConnected ? ready(modeText, name, 'TERHUBUNG') : waiting(modeText, lastBtName)
    }
  }
}

function ready(modeText: string, deviceName: string, badgeText: string): Link {
  return { modeText, connected: true, deviceName, badgeText }
}

/**
 * A remembered "RPP02N" gives "RPP02N (Siaga)"; without a remembered name the text is "Belum
 * Terhubung".
 */
function waiting(modeText: string, lastName: string): Link {
  return {
    modeText,
    connected: false,
    deviceName: lastName ? `${lastName} (Siaga)` : 'Belum Terhubung',
    badgeText: 'TERPUTUS',
  }
}

/**
 * A running scan comes first, whichever way of searching the device has. The native scan then
 * offers another scan, and the browser offers its search.
 */
function searchText({ isScanningBluetoothDevices, hasNativeLeScan }: PrinterUiSnapshot): string {
  if (isScanningBluetoothDevices) return 'Memindai Printer di Sekitar...'
  return hasNativeLeScan ? 'Pindai Ulang Printer Bluetooth' : 'Cari & Hubungkan Printer RUV (BLE)'
}
