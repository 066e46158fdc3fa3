/*
 * Turns settings under mixed field names into a record with camelCase names, and holds the
 * defaults and the choice of card-machine banks. normalizeSettingsRecord renames each entry
 * through the alias table, settles clashes with isUnset, and brings the store id into its normal
 * form last. It doesn't mix in INITIAL_SETTINGS, so a field that the input lacks stays missing.
 * edcBanksOf reads one field of such a record and matches it against the known banks.
 */
import { EDC_BANKS } from '../base/constants.js'
import { deployment } from '../base/deployment.js'
import { toTrimmedText } from '../base/fields.js'
import { toPlainRecord } from '../base/plain_record.js'
import { normalizeStoreId } from '../base/store_identity.js'

/** An open record: screens and services keep fields of their own in it, which pass through unchanged. */
export interface StoreSettings {
  /**
   * Because of this signature a misspelt field name compiles and reads as unknown, so the compiler
   * won't point it out.
   */
  [field: string]: unknown
  storeId?: string
  storeName?: string
  storeTagline?: string
  storeAddress?: string
  /** Printed on receipts. */
  storePhone?: string
  /** Signs in and resets the PIN: released by the owner, and kept here until the backend has it. */
  newAccountPhone?: string
  /** The printed number, when somebody has said that it is for the receipt alone. */
  receiptOnlyPhone?: string
  /**
   * Filled only under this very name: store_code is an alias of storeId, so a record with both
   * store_code and storeCode yields two fields.
   */
  storeCode?: string
  posNumber?: string
  receiptHeader?: string
  receiptFooter?: string
  cashierName?: string
  cashierNik?: string
  shiftName?: string
  /**
   * Three aliases lead here; the first in the record's own order that isn't empty wins, unless
   * terminalSlot itself is given.
   */
  terminalSlot?: string
  defaultInitialCash?: number
  paperWidth?: string
  enableSound?: boolean
  scannerAutoEnter?: boolean
  printerDriverMode?: string
  autoPrintReceipt?: boolean
  printerFeedLines?: number
  taxRate?: number
  taxPercent?: number
  taxEnabled?: boolean
  taxMode?: string
  taxLabel?: string
  autoDiscountEnabled?: boolean
  autoDiscountType?: string
  autoDiscountValue?: number
  autoDiscountMinSpend?: number
  autoDiscountMemberOnly?: boolean
  autoDiscountLabel?: string
  serviceChargeRate?: number
  /**
   * Starts at the same 200 as pointsSpendThreshold and pointsPerSpend. Normalizing doesn't carry a
   * change of one over to the others.
   */
  memberPointSpendStep?: number
  pointsSpendThreshold?: number
  pointsPerSpend?: number
  pointsEarned?: number
  memberPointRedeemValue?: number
  pointValue?: number
  pointValueRupiah?: number
  minRedeemPoints?: number
  pointsEnabled?: boolean
  supabaseUrl?: string
  supabaseKey?: string
  autoSyncEnabled?: boolean
  autoSyncInterval?: number
  /**
   * A null is kept when the record is normalized, though an alias with a value may still fill it.
   */
  lastSyncTime?: string | null
  qrisMode?: string
  qrisMerchantName?: string
  qrisMerchantCity?: string
  qrisNmid?: string
  qrisNsp?: string
  qrisPayload?: string
  qrisString?: string
  qrisStaticImageUrl?: string
  midtransClientKey?: string
  midtransServerKey?: string
  midtransEnvironment?: string
  bankName?: string
  bankAccountNumber?: string
  bankAccountHolder?: string
  edcBanks?: string[]
  helpdeskWa?: string
  helpdeskEmail?: string
}

/**
 * The freeze is shallow, which is enough while the values are primitives; an array added here
 * could still be changed. With satisfies the fields are checked against StoreSettings but keep
 * their narrower types, so storeName is a string and not optional.
 */
export const INITIAL_SETTINGS = Object.freeze({
  storeName: '',
  storeTagline: '',
  storeId: '',
  storeCode: 'POS-01',
  posNumber: '01',
  storeAddress: '',
  storePhone: '',
  cashierName: 'Kasir Toko',
  shiftName: 'Shift 1',
  receiptFooter: 'Terima kasih atas kunjungan Anda!\nBarang yang sudah dibeli tidak dapat ditukar/dikembalikan.',
  paperWidth: '58mm',
  enableSound: true,
  taxPercent: 0,
  scannerAutoEnter: true,
  memberPointSpendStep: 200,
  pointsSpendThreshold: 200,
  pointsPerSpend: 200,
  pointsEarned: 1,
  memberPointRedeemValue: 1,
  pointValue: 1,
  pointValueRupiah: 1,
  minRedeemPoints: 100,
  supabaseUrl: deployment.primaryUrl,
  supabaseKey: deployment.primaryAnonKey,
  autoSyncEnabled: true,
  autoSyncInterval: 60,
  lastSyncTime: null,
  qrisMode: 'SIMULATION',
  qrisStaticImageUrl: '',
  qrisMerchantName: '',
  midtransClientKey: '',
  midtransServerKey: '',
  midtransEnvironment: 'SANDBOX',
  bankName: 'BCA',
  bankAccountNumber: '',
  bankAccountHolder: '',
}) satisfies StoreSettings

/**
 * Where several names lead to one field, the order in the incoming record decides, not the order
 * in this table.
 */
const SETTINGS_FIELD_ALIASES: Readonly<Record<string, string>> = {
  store_id: 'storeId',
  store_code: 'storeId',
  store_name: 'storeName',
  store_tagline: 'storeTagline',
  store_address: 'storeAddress',
  store_phone: 'storePhone',
  pos_number: 'posNumber',
  receipt_header: 'receiptHeader',
  receipt_footer: 'receiptFooter',
  cashier_name: 'cashierName',
  cashier_nik: 'cashierNik',
  shift_name: 'shiftName',
  terminal_id: 'terminalSlot',
  terminal_slot: 'terminalSlot',
  terminal_slot_id: 'terminalSlot',
  default_initial_cash: 'defaultInitialCash',
  paper_width: 'paperWidth',
  enable_sound: 'enableSound',
  tax_rate: 'taxRate',
  tax_percent: 'taxPercent',
  tax_enabled: 'taxEnabled',
  tax_mode: 'taxMode',
  tax_label: 'taxLabel',
  auto_discount_enabled: 'autoDiscountEnabled',
  auto_discount_type: 'autoDiscountType',
  auto_discount_value: 'autoDiscountValue',
  auto_discount_min_spend: 'autoDiscountMinSpend',
  auto_discount_member_only: 'autoDiscountMemberOnly',
  auto_discount_label: 'autoDiscountLabel',
  service_charge: 'serviceChargeRate',
  service_charge_rate: 'serviceChargeRate',
  auto_sync_enabled: 'autoSyncEnabled',
  auto_sync_interval: 'autoSyncInterval',
  last_sync_time: 'lastSyncTime',
  qris_mode: 'qrisMode',
  qris_merchant_name: 'qrisMerchantName',
  qris_merchant_city: 'qrisMerchantCity',
  qris_nmid: 'qrisNmid',
  qris_payload: 'qrisPayload',
  qris_static_image_url: 'qrisStaticImageUrl',
  bank_name: 'bankName',
  bank_account_number: 'bankAccountNumber',
  bank_account_holder: 'bankAccountHolder',
}

/**
 * Input that isn't a record, such as the string 'broken', gives an empty result instead of an
 * error.
 */
export function normalizeSettingsRecord(settings: unknown, storeIdFallback?: unknown): StoreSettings {
  const result: StoreSettings = {}
  for (const [name, value] of Object.entries(toPlainRecord(settings))) {
    // A name without an alias stands for itself and so overwrites below. With terminal_slot 'K2'
    // before terminal_slot_id 'K1', the second alias finds the field filled and K2 stays.
    const field = SETTINGS_FIELD_ALIASES[name] ?? name
    // A field's own name beats its aliases, whichever comes first; an alias only fills what is empty.
    if (field === name || isUnset(result[field])) result[field] = value
  }
  // Only undefined and null let the fallback in; an id of '' counts as given.
  const storeId = normalizeStoreId(result.storeId ?? storeIdFallback)
  // When no id comes out, the field is left as the record had it, and no storeId is added where
  // there was none.
  if (storeId !== '') result.storeId = storeId
  return result
}

/**
 * 0 and false are settings in their own right: a service_charge of 0 isn't replaced by a later
 * service_charge_rate of 5.
 */
function isUnset(value: unknown): boolean {
  return value === undefined || value === null || value === ''
}

/** The banks whose card machines stand on the counter: all that there are, until the store has ticked some. */
export function edcBanksOf({ edcBanks }: StoreSettings): readonly string[] {
  // The field may hold anything at run time; what isn't an array counts as nothing ticked.
  const ticked = Array.isArray(edcBanks) ? edcBanks.map((bank) => toTrimmedText(bank).toLowerCase()) : []
  // Filtering the known banks, not the ticked names, keeps their order and spelling, ignores
  // unknown names and lists a bank once even if it was ticked twice.
  const banks = EDC_BANKS.filter((bank) => ticked.includes(bank.toLowerCase()))
  // Ticks that match no known bank also bring back the whole list, so the choice never narrows to
  // nothing.
  return banks.length > 0 ? banks : EDC_BANKS
}
