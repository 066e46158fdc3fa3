/*
 * Holds the fixed names, keys and starting lists that other code looks up instead of repeating
 * literals. The endpoints alone aren't literals: they are copied from `deployment` when this
 * module loads, so the settings must be in place by then. Every export is a string or a flat
 * frozen object or list, so no importer can change what another one sees.
 */
import { deployment } from './deployment.js'

export const APP_CONFIG = Object.freeze({
  APP_NAME: 'Velmoran Duzud',
  LEGACY_APP_NAME: 'DroviPOS',
  APP_VERSION: 'v1.6.22',
  APP_BUILD: 395,
  CURRENT_EPOCH: '2026-09-28_RESET_01',
})

export const TERMINAL_SLOTS = Object.freeze({ K1: 'K1', K2: 'K2' })

/**
 * `generateDocumentId` picks INBOUND_LOGISTICS and KLERK_SHIFT by these very keys and gives any
 * other type the TRANSACTION prefix, so a key added here changes no id until that function handles
 * it.
 */
export const DOCUMENT_PREFIXES = Object.freeze({ TRANSACTION: 'TRX', INBOUND_LOGISTICS: 'INV', KLERK_SHIFT: 'KLR' })

export const USER_ROLES = Object.freeze({ OWNER: 'OWNER', KEPALA_TOKO: 'KEPALA TOKO', KASIR: 'KASIR' })

export const PAYMENT_METHODS = Object.freeze({
  CASH: 'CASH',
  QRIS: 'QRIS',
  DEBIT: 'DEBIT',
  TRANSFER: 'TRANSFER',
  SPLIT: 'SPLIT',
})

export const SHIFT_STATUS = Object.freeze({ OPEN: 'OPEN', CLOSED: 'CLOSED' })

export const DATABASE_TABLES = Object.freeze({
  PRODUCTS: 'products',
  TRANSACTIONS: 'transactions',
  STORE_LICENSES: 'store_licenses',
  KLERK_RECORDS: 'klerk_records',
  LPB_RECORDS: 'lpb_records',
  REPACK_LOGS: 'repack_logs',
  MEMBERS: 'members',
  EMPLOYEES: 'employees',
  RETURNS: 'returns',
  SUPPLIER_RETURNS: 'supplier_returns',
  WASTE_RECORDS: 'waste_records',
  STOCK_MUTATIONS: 'stock_mutations',
})

export const DATABASE_RPC = Object.freeze({
  STORE_LOGIN: 'store_login',
  VERIFY_STORE_PIN: 'verify_store_pin',
  SET_STORE_PIN: 'set_store_pin',
  APPLY_STOCK_DELTA: 'apply_stock_delta',
})

/**
 * A setting that is absent or isn't a text arrives here as an empty string, not as undefined.
 */
export const NETWORK_ENDPOINTS = Object.freeze({
  DEFAULT_LOCAL_URL: deployment.primaryUrl,
  DEFAULT_CLOUD_URL: deployment.mirrorUrl,
  DEFAULT_WEB_URL: deployment.webUrl,
})

/** The banks whose card terminals a store can choose from. */
export const EDC_BANKS: readonly string[] = Object.freeze(['BCA', 'BRI', 'Mandiri', 'BNI', 'BSI'])

/** Where a product goes for which no category was named. */
export const DEFAULT_CATEGORY = 'Makanan Ringan & Biskuit'

export const INITIAL_CATEGORIES: readonly string[] = Object.freeze([
  'Semua Kategori',
  DEFAULT_CATEGORY,
  'Minuman Segar & Kopi',
  'Mie Instan & Cepat Saji',
  'Sembako & Bumbu Dapur',
  'Perawatan Tubuh (Personal Care)',
  'Kebersihan Rumah (Home Care)',
  'Kesehatan & Obat Bebas',
  'Lain-lain / ATK',
])

/**
 * The type `never[]` lets these empty lists stand in for a readonly list of any item type. Being
 * frozen, they must be copied before anything is added.
 */
export const INITIAL_PRODUCTS: readonly never[] = Object.freeze([])
export const INITIAL_TRANSACTIONS: readonly never[] = Object.freeze([])
export const INITIAL_STOCK_MUTATIONS: readonly never[] = Object.freeze([])
