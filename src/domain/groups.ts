/*
 * Gathers constants and functions of the domain into frozen objects, one for each group, without
 * adding logic of its own. The keys are written in shorthand, so renaming an import also renames
 * the key that embedders look up. The freeze is shallow: keys cannot be added, removed or
 * reassigned, but it does not reach into the objects that they hold.
 */
import {
  APP_CONFIG,
  DATABASE_RPC,
  DATABASE_TABLES,
  DOCUMENT_PREFIXES,
  INITIAL_CATEGORIES,
  INITIAL_PRODUCTS,
  INITIAL_STOCK_MUTATIONS,
  INITIAL_TRANSACTIONS,
  NETWORK_ENDPOINTS,
  PAYMENT_METHODS,
  SHIFT_STATUS,
  TERMINAL_SLOTS,
  USER_ROLES,
} from './base/constants.js'
import { formatDateIndonesian, formatDateIso, formatTimeIso, isDateMatchingToday } from './base/dates.js'
import { generateDocumentId } from './base/ids.js'
import { formatCompactRupiah, formatRupiah, formatRupiahSimple, parseRupiah } from './base/money.js'
import { STORAGE_KEYS } from './base/storage_keys.js'
import {
  isLegacyDemoStoreName,
  isLegacyDummyStoreId,
  isRealStoreId,
  LEGACY_DEMO_STORE_NAMES,
  normalizeStoreId,
  resolveCurrentStoreId,
  STORE_SENTINELS,
  sanitizeStoreName,
} from './base/store_identity.js'
import { CODE128_PATTERNS, generateCode128SafeHtml, generateCode128SVG } from './formats/code128.js'
import { INITIAL_SETTINGS } from './shop/settings.js'

/* The groups under which embedders find the domain in the page's namespace object. */

export const AppConstants = Object.freeze({
  APP_CONFIG,
  DOCUMENT_PREFIXES,
  INITIAL_CATEGORIES,
  INITIAL_PRODUCTS,
  INITIAL_SETTINGS,
  INITIAL_STOCK_MUTATIONS,
  INITIAL_TRANSACTIONS,
  LEGACY_DEMO_STORE_NAMES,
  PAYMENT_METHODS,
  SHIFT_STATUS,
  STORAGE_KEYS,
  STORE_SENTINELS,
  TERMINAL_SLOTS,
  USER_ROLES,
  isLegacyDemoStoreName,
  isLegacyDummyStoreId,
  isRealStoreId,
  normalizeStoreId,
  resolveCurrentStoreId,
  sanitizeStoreName,
})

export const SupabaseConstants = Object.freeze({ DATABASE_RPC, DATABASE_TABLES, NETWORK_ENDPOINTS })

/**
 * `formatRupiahSimple` is not in this group; embedders find it under `Barcode128Generator`.
 */
export const CurrencyFormatter = Object.freeze({ formatCompactRupiah, formatRupiah, parseRupiah })

/**
 * `generateDocumentId` belongs to this group although it comes from the id helpers. Moving it
 * would break embedders that call it here.
 */
export const DateFormatter = Object.freeze({
  formatDateIndonesian,
  formatDateIso,
  formatTimeIso,
  generateDocumentId,
  isDateMatchingToday,
})

/**
 * Carries a money formatter beside the barcode functions, so it has to stay here for callers that
 * reach it through this group.
 */
export const Barcode128Generator = Object.freeze({
  CODE128_PATTERNS,
  formatRupiahSimple,
  generateCode128SVG,
  generateCode128SafeHtml,
})
