/*
 * Builds the settings of a device that has no store, from fixed defaults and those stored values
 * that describe the device itself. The two lists of names are apart because a switch and a text
 * count as set in different ways.
 */
import { normalizeSettingsRecord, STORE_SENTINELS, type StoreSettings } from '../../domain/index.js'
import { GUEST_STORE_NAME } from './repairs/settings_repair.js'

export const DEFAULT_RECEIPT_FOOTER = 'Terima kasih atas kunjungan Anda'

const DEVICE_SETTINGS = [
  'paperWidth',
  'printerDriverMode',
  'printerIp',
  'printerBaudRate',
  'barcodeScannerMode',
  'theme',
  'supabaseUrl',
  'supabaseKey',
]
const DEVICE_SWITCHES = ['autoPrintReceipt', 'cashDrawerAutoOpen']

/** The settings of a device without a store: what describes its hardware stays, all else goes. */
export function guestSettings(stored: unknown): StoreSettings {
  // A switch that is false was still set, so it is kept; an empty paperWidth is dropped and leaves
  // the default of 58mm.
  const kept = Object.entries(normalizeSettingsRecord(stored)).filter(([name, value]) =>
    DEVICE_SWITCHES.includes(name) ? value !== undefined : DEVICE_SETTINGS.includes(name) && value,
  )
  return {
    storeId: STORE_SENTINELS.GUEST,
    storeName: GUEST_STORE_NAME,
    storeAddress: '',
    storePhone: '',
    receiptHeader: '',
    receiptFooter: DEFAULT_RECEIPT_FOOTER,
    qrisPayload: '',
    qrisNmid: '',
    qrisMerchantName: '',
    qrisCity: '',
    taxRate: 0,
    serviceCharge: 0,
    memberPointSpendStep: 200,
    pointsEarned: 1,
    autoSyncEnabled: true,
    paperWidth: '58mm',
    printerDriverMode: 'bluetooth',
    ...Object.fromEntries(kept),
  }
}
