/* The door of the domain: other rooms import from here, never from the files behind it. */

export { canViewFinancialsFor, isActionPermitted } from './access.js'
export {
  type AttendanceRecord,
  type AttendanceShiftRow,
  formatDurationMinutes,
  mergeAttendanceRecords,
  normalizeAttendanceRecord,
  summarizeAttendanceShifts,
  toAttendanceDatabaseRow,
} from './attendance.js'
export { type CartItemData, CartItemModel } from './cart_item.js'
export {
  type CashDropRecord,
  isCashDropMutation,
  mergeCashDropRecords,
  normalizeCashDropRecord,
  toCashDropDatabaseRow,
  toCashDropMutationRow,
} from './cash_drop.js'
export { generateCode128SafeHtml } from './code128.js'
export {
  APP_CONFIG,
  DATABASE_RPC,
  DATABASE_TABLES,
  INITIAL_CATEGORIES,
  INITIAL_SETTINGS,
  NETWORK_ENDPOINTS,
  STORAGE_KEYS,
  TERMINAL_SLOTS,
  USER_ROLES,
} from './constants.js'
export { csvEscape } from './csv.js'
export {
  type DateLike,
  formatDateIso,
  formatDateIsoLocal,
  formatLocalIsoDate,
  formatTimeIso,
  isDateInRange,
  isDateMatchingToday,
  normalizeDateKey,
  normalizeRecordDate,
} from './dates.js'
export { deployment } from './deployment.js'
export {
  defaultPermissions,
  type EmployeeOptions,
  type EmployeePermissions,
  type EmployeeRecord,
  normalizeEmployeeRecord,
} from './employee.js'
export {
  type ExpenseRecord,
  type ExpenseSummary,
  type FundingSource,
  isExpenseMutation,
  normalizeExpenseRecord,
  normalizeFundingSource,
  summarizeExpenses,
  toExpenseMutationRow,
} from './expense.js'
export {
  buildRecord,
  dedupeById,
  firstPresent,
  isRecordOfStore,
  type PriceTier,
  positiveAmountOf,
  readRecordStoreId,
  toFiniteNumber,
  toPositiveAmount,
  toTrimmedText,
  withStoreId,
} from './fields.js'
export { domainGlobals } from './globals.js'
export { LpbModel } from './goods_receipt_model.js'
export { type LpbLine, type LpbRecord, normalizeLpbRecord } from './goods_receipt_record.js'
export { AppConstants, Barcode128Generator, CurrencyFormatter, DateFormatter, SupabaseConstants } from './groups.js'
export { generateNumericCode, generateRandomToken, generateScopedDocumentId } from './ids.js'
export {
  calculateKasbonBalance,
  generateKasbonId,
  generateKasbonPaymentId,
  isKasbonMutation,
  isKasbonPaymentMethod,
  type KasbonBalance,
  type KasbonPaymentRecord,
  type KasbonRecord,
  normalizeKasbonPaymentRecord,
  normalizeKasbonRecord,
  resolveKasbonDownPayment,
  toKasbonDatabaseRow,
  toKasbonPaymentDatabaseRow,
} from './kasbon.js'
export { buildKasbonReminderText } from './kasbon_reminder.js'
export { calculateMarkupPercent, calculatePriceFromMarkup } from './markup.js'
export { MemberModel, type MemberRecord, normalizeMemberRecord } from './member.js'
export type { ModelValidationResult } from './model_validation.js'
export { formatRupiah, formatRupiahCurrency, formatRupiahSimple } from './money.js'
export { toInternationalPhone, toLocalPhone } from './phone.js'
export { isPinDigest, matchesAnyPin, pinDigest, pinMatches } from './pin.js'
export { isPlainObject, type PlainRecord, toPlainRecord } from './plain_record.js'
export { calculatePointsEarned, type PointsRules, resolvePointsRules } from './points.js'
export { ProductModel } from './product_model.js'
export { type ProductPromo, resolveProductPromo } from './product_promo.js'
export { normalizeProductRecord, type ProductRecord, splitTierDescription } from './product_record.js'
export { calculateReturnRefund, type ReturnRefundInput, type ReturnRefundResult } from './refund.js'
export { normalizeRepackRecord, type RepackRecord } from './repack.js'
export { normalizeRole } from './roles.js'
export { joinSafeHtml, rawHtml, renderSafeHtml, SafeHtml, safeHtml } from './safe_html.js'
export { sanitizeImageUrl, sanitizeLinkUrl } from './safe_url.js'
export {
  calculateDiscountAndTax,
  type DiscountTaxOptions,
  type DiscountTaxResult,
  type DiscountTaxSettings,
  normalizeDiscountTaxSettings,
} from './sale_rules.js'
export { normalizeReturnRecord, type ReturnLine, type ReturnRecord } from './sales_return.js'
export { normalizeSettingsRecord, type StoreSettings } from './settings.js'
export { sha256Pure } from './sha256.js'
export { calculateExpectedCash } from './shift_cash.js'
export { KlerkModel } from './shift_closing_model.js'
export { type KlerkRecord, normalizeKlerkRecord } from './shift_closing_record.js'
export {
  comesFromOwnerPage,
  dismissSplashScreen,
  playAppEntranceAnimation,
  runAfterSplashDrawn,
} from './splash.js'
export {
  isManualAdjustmentMutation,
  normalizeStockMutationRecord,
  type StockMutationRecord,
  type StockMutationType,
} from './stock_mutation.js'
export { normalizeStoreAccountRecord, type StoreAccountRecord } from './store_account.js'
export {
  isLegacyDemoStoreName,
  isLegacyDummyStoreId,
  isRealStoreId,
  LEGACY_DEMO_STORE_NAMES,
  normalizeStoreId,
  resolveCurrentStoreId,
  STORE_SENTINELS,
  sanitizeStoreName,
} from './store_identity.js'
export {
  describeCompensation,
  isMonetaryCompensation,
  normalizeSupplierReturnRecord,
  type SupplierReturnLine,
  type SupplierReturnRecord,
} from './supplier_return.js'
export { normalizeShiftLabel, resolveActiveTerminalSlot, resolveRecordTerminalSlot } from './terminal.js'
export { TransactionModel } from './transaction_model.js'
export { normalizeTransactionRecord, type TransactionLine, type TransactionRecord } from './transaction_record.js'
export { isCancelledRecord, isVoidedRecord } from './voided.js'
export { normalizeWasteRecord, type WasteRecord } from './waste.js'
