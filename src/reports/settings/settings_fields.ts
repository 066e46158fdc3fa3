import {
  deployment,
  INITIAL_SETTINGS,
  type StoreSettings,
  sanitizeStoreName,
  toTrimmedText,
} from '../../domain/index.js'
import { toPaperWidth } from '../../printing/escpos/paper.js'
import type { ReceiptProfile } from '../../printing/receipt_profile.js'
import { toDriverMode } from '../../printing/status/printer_status.js'
import { withoutTrailingSlashes } from '../../sync/connection/backend_url.js'
import { formatWhatsAppNumber } from './helpdesk_rules.js'
import { onePointPerStep, pointValueSettings, shownSpendStep } from './points_rules.js'

export type FieldValue = string | boolean

/** What the controls of the tab hold, by their ids. */
export type FormValues = Record<string, FieldValue>

export interface SettingsField {
  /** Of the control, or the name of its radio buttons. */
  id: string
  key: string
  isChoice?: boolean
  /** The control shows a borrowed or derived value: written back untouched, that would change what the store has set. */
  onlyIfEdited?: boolean
  show(settings: StoreSettings, profile: ReceiptProfile): FieldValue
  take(value: FieldValue, stored: StoreSettings): StoreSettings
}

export const FALLBACK_STORE_NAME = 'Toko Kasir'

/** Every control of the settings tab: what it shows of the settings, and what a save takes from it. */
export const SETTINGS_FIELDS: readonly SettingsField[] = [
  {
    id: 'setting-store-name',
    key: 'storeName',
    show: ({ storeName }, profile) => sanitizeStoreName(storeName, profile.storeName),
    take: (name, stored) => ({ storeName: String(name) || sanitizeStoreName(stored.storeName, FALLBACK_STORE_NAME) }),
  },
  textField('setting-store-tagline', 'storeTagline'),
  textField('setting-store-code', 'storeCode', 'T088'),
  textField('setting-pos-number', 'posNumber', '01'),
  receiptLine('setting-store-address', 'storeAddress'),
  receiptLine('setting-store-phone', 'storePhone'),
  receiptLine('setting-receipt-footer', 'receiptFooter'),
  { ...tickBox('setting-enable-sound', 'enableSound'), show: ({ enableSound }) => enableSound === true },
  tickBox('setting-scanner-auto-enter', 'scannerAutoEnter'),

  oneOf('setting-paper-width', 'paperWidth', toPaperWidth),
  { ...oneOf('printer-paper-size', 'paperWidth', toPaperWidth), isChoice: true, onlyIfEdited: true },
  { ...oneOf('printer-driver-mode', 'printerDriverMode', toDriverMode), isChoice: true },
  tickBox('setting-auto-print-receipt', 'autoPrintReceipt'),
  {
    ...textField('setting-printer-feed-lines', 'printerFeedLines', '3'),
    take: (lines) => ({ printerFeedLines: toFeedLines(lines) }),
  },

  {
    id: 'setting-member-point-step',
    key: 'memberPointSpendStep',
    onlyIfEdited: true,
    show: (settings) => String(shownSpendStep(settings)),
    take: (step) => onePointPerStep(String(step)),
  },
  {
    ...textField('setting-member-point-value', 'memberPointRedeemValue', '1'),
    take: (value) => pointValueSettings(Math.max(1, Number.parseInt(String(value), 10) || 1)),
  },

  textField('setting-qris-mode', 'qrisMode', 'MIDTRANS'),
  textField('setting-midtrans-env', 'midtransEnvironment', 'SANDBOX'),
  textField('setting-midtrans-client-key', 'midtransClientKey'),
  textField('setting-midtrans-server-key', 'midtransServerKey'),
  {
    ...textField('setting-qris-image-url', 'qrisStaticImageUrl'),
    take: (address, stored) => qrisPictureSettings(String(address), stored),
  },
  {
    ...textField('setting-qris-merchant-name', 'qrisMerchantName'),
    show: ({ qrisMerchantName, storeName }) => toTrimmedText(qrisMerchantName || storeName),
  },
  textField('setting-bank-name', 'bankName', INITIAL_SETTINGS.bankName),
  textField('setting-bank-account-no', 'bankAccountNumber'),
  textField('setting-bank-account-holder', 'bankAccountHolder'),

  {
    ...textField('setting-supabase-url', 'supabaseUrl', deployment.primaryUrl),
    take: (url, stored) => ({
      supabaseUrl: withoutTrailingSlashes(toTrimmedText(url || stored.supabaseUrl) || deployment.primaryUrl),
    }),
  },
  {
    ...textField('setting-supabase-key', 'supabaseKey', deployment.primaryAnonKey),
    take: (key, stored) => ({ supabaseKey: toTrimmedText(key || stored.supabaseKey) || deployment.primaryAnonKey }),
  },

  {
    id: 'setting-helpdesk-wa',
    key: 'helpdeskWa',
    onlyIfEdited: true,
    show: ({ helpdeskWa }) => formatWhatsAppNumber(helpdeskWa),
    take: (number) => (number ? { helpdeskWa: formatWhatsAppNumber(number) } : {}),
  },
  {
    ...textField('setting-helpdesk-email', 'helpdeskEmail', deployment.supportEmail),
    onlyIfEdited: true,
    take: (address) => (address ? { helpdeskEmail: String(address) } : {}),
  },
]

/**
 * What a save of the form writes. A control that wasn't edited counts with what is stored now, not with what it was
 * filled with: a dialog may have changed that since.
 */
export function settingsFromForm(edits: FormValues, stored: StoreSettings, profile: ReceiptProfile): StoreSettings {
  const changes = SETTINGS_FIELDS.filter(({ id, onlyIfEdited }) => id in edits || !onlyIfEdited).map((field) =>
    field.take(edits[field.id] ?? field.show(stored, profile), stored),
  )
  return Object.assign({}, ...changes)
}

export function toFeedLines(value: unknown): number {
  return Number.parseInt(String(value), 10) || 3
}

function textField(id: string, key: string, fallback = ''): SettingsField {
  return oneOf(id, key, (value) => value || fallback)
}

function oneOf(id: string, key: string, choose: (text: string) => string): SettingsField {
  return {
    id,
    key,
    show: (settings) => choose(toTrimmedText(settings[key])),
    take: (value) => ({ [key]: choose(String(value)) }),
  }
}

function receiptLine(id: string, key: keyof ReceiptProfile): SettingsField {
  return { ...textField(id, key), onlyIfEdited: true, show: (_settings, profile) => profile[key] }
}

function tickBox(id: string, key: string): SettingsField {
  return { id, key, show: (settings) => settings[key] !== false, take: (isTicked) => ({ [key]: isTicked }) }
}

function qrisPictureSettings(address: string, stored: StoreSettings): StoreSettings {
  const former = toTrimmedText(stored.qrisStaticImageUrl)
  // An uploaded picture exists nowhere else, so an emptied field doesn't remove it.
  if (address === '') return former.startsWith('data:image/') ? {} : { qrisStaticImageUrl: '' }
  // The former picture's code would go on printing, and lead the money to the former account.
  return { qrisStaticImageUrl: address, ...(address !== former && { qrisString: '' }) }
}
