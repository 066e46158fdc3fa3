/* The entrance of the domain: other folders import from here, never from the files behind it. */

export { compareNames } from './base/compare_names.js'
export {
  APP_CONFIG,
  DATABASE_RPC,
  DATABASE_TABLES,
  DEFAULT_CATEGORY,
  EDC_BANKS,
  INITIAL_CATEGORIES,
  NETWORK_ENDPOINTS,
  PAYMENT_METHODS,
  TERMINAL_SLOTS,
  USER_ROLES,
} from './base/constants.js'
export {
  type DateLike,
  formatDateIndonesian,
  formatDateIso,
  formatDateIsoLocal,
  formatDayAndTime,
  formatDottedTime,
  formatDottedTimeWithSeconds,
  formatLocalIsoDate,
  formatNumericDate,
  formatShortDate,
  formatTimeIso,
  isDateInRange,
  isDateMatchingToday,
  normalizeDateKey,
  normalizeRecordDate,
  readDateKey,
} from './base/dates.js'
export { deployment } from './base/deployment.js'
export { messageOf } from './base/error_message.js'
export {
  amountOf,
  buildRecord,
  dedupeById,
  filledText,
  firstNonBlankText,
  firstPresent,
  isRecordOfStore,
  optionalAmount,
  type PriceTier,
  parseJsonText,
  parseRecordList,
  positiveAmountOf,
  presentText,
  readRecordStoreId,
  toFiniteNumber,
  toPositiveAmount,
  toTrimmedText,
  withStoreId,
} from './base/fields.js'
export {
  generateMillisecondId,
  generateNumericCode,
  generateRandomToken,
  generateScopedDocumentId,
  randomBetween,
} from './base/ids.js'
export { inChunks } from './base/in_chunks.js'
export type { ModelValidationResult } from './base/model_validation.js'
export {
  formatCompactRupiah,
  formatRupiah,
  formatRupiahCurrency,
  formatRupiahSimple,
  formatRupiahWithPlus,
  groupThousands,
  parseRupiah,
} from './base/money.js'
export { PAGE_ADDRESSES } from './base/page_addresses.js'
export { digitsOf, isInPhone, isSamePhone, toInternationalPhone, toLocalPhone, toMobileNumber } from './base/phone.js'
export { fieldsOf, isPlainObject, type PlainRecord, toPlainRecord } from './base/plain_record.js'
export { ACCOUNT_KEYS, SHOP_KEYS, STORAGE_KEYS } from './base/storage_keys.js'
export {
  isLegacyDemoStoreName,
  isLegacyDummyStoreId,
  isRealStoreId,
  LEGACY_DEMO_STORE_NAMES,
  normalizeStoreId,
  resolveCurrentStoreId,
  STORE_SENTINELS,
  sanitizeStoreName,
} from './base/store_identity.js'
export { sumBy } from './base/sum_by.js'
export { normalizeShiftLabel, resolveActiveTerminalSlot, resolveRecordTerminalSlot } from './base/terminal.js'
export { Turns } from './base/turns.js'
export { isCancelledRecord, isVoidedRecord } from './base/voided.js'
export { generateCode128SafeHtml } from './formats/code128.js'
export { csvEscape } from './formats/csv.js'
export { joinSafeHtml, rawHtml, renderSafeHtml, SafeHtml, safeHtml } from './formats/safe_html.js'
export { sanitizeImageUrl, sanitizeLinkUrl } from './formats/safe_url.js'
export { whatsAppLink } from './formats/whatsapp_link.js'
export { domainGlobals } from './globals.js'
export { calculateDiscount, readDiscountType, readDiscountValue } from './goods/discount.js'
export { LpbModel } from './goods/goods_receipt_model.js'
export {
  DAYS_TO_ENTER_ANEW,
  type LpbLine,
  type LpbRecord,
  normalizeLpbRecord,
  receiptVoidNote,
  sumReceivedQty,
  sumReceivedValue,
} from './goods/goods_receipt_record.js'
export { getEffectiveUnitCost, plainQuantity, ruleOfMutation, signedQuantity } from './goods/mutation_rules.js'
export {
  computeStockOpnameFinancialImpact,
  isStockOpnameMutation,
  type StockOpnameImpact,
} from './goods/opname_impact.js'
export { calculateMarkupPercent, calculatePriceFromMarkup, marginPercent } from './goods/price_markup.js'
export { findPricingTier } from './goods/price_tiers.js'
export { codesOf, findScannedProduct, isNamedBy, type ScanHit } from './goods/product_codes.js'
export { currentRecords, findProduct, productFinder, successorOf } from './goods/product_match.js'
export { ProductModel } from './goods/product_model.js'
export { type ProductPromo, resolveProductPromo } from './goods/product_promo.js'
export {
  normalizeProductRecord,
  type ProductRecord,
  splitTierDescription,
  TIER_MARKER,
} from './goods/product_record.js'
export { searchProducts } from './goods/product_search.js'
export { randomBarcode, randomShortBarcode } from './goods/random_barcode.js'
export { normalizeRepackRecord, type RepackRecord } from './goods/repack.js'
export {
  isManualAdjustmentMutation,
  normalizeStockMutationRecord,
  type StockMutationRecord,
  type StockMutationType,
} from './goods/stock_mutation.js'
export {
  describeCompensation,
  isClaimSettled,
  isMonetaryCompensation,
  normalizeSupplierReturnRecord,
  type SupplierReturnLine,
  type SupplierReturnRecord,
} from './goods/supplier_return.js'
export { normalizeWasteRecord, type WasteRecord } from './goods/waste.js'
export { AppConstants, Barcode128Generator, CurrencyFormatter, DateFormatter, SupabaseConstants } from './groups.js'
export { type CartItemData, CartItemModel } from './sale/cart_item.js'
export {
  calculateKasbonBalance,
  generateKasbonId,
  generateKasbonPaymentId,
  isKasbonMutation,
  type KasbonBalance,
  type KasbonDownPayment,
  type KasbonPaymentRecord,
  type KasbonRecord,
  normalizeKasbonPaymentRecord,
  normalizeKasbonRecord,
  resolveKasbonDownPayment,
  toKasbonDatabaseRow,
  toKasbonPaymentDatabaseRow,
} from './sale/kasbon.js'
export { buildKasbonReminderText, describeKasbonPaymentMethod } from './sale/kasbon_reminder.js'
export { type CostedLine, type CostLookup, catalogCosts, costOfLines, unitCostOf } from './sale/line_cost.js'
export {
  type AgreedMember,
  agreedFieldsOf,
  MemberModel,
  type MemberRecord,
  normalizeMemberRecord,
  searchMembers,
} from './sale/member.js'
export { netProfitOf } from './sale/net_profit.js'
export {
  isKasbonPaymentMethod,
  isPaymentKind,
  kindOfPayment,
  type PaymentKind,
  paymentKinds,
} from './sale/payment_kinds.js'
export { type PaymentTotals, totalsByPayment } from './sale/payment_totals.js'
export { calculatePointsEarned, type PointsRules, resolvePointsRules } from './sale/points.js'
export { addedTaxOn, calculateReturnRefund, type ReturnRefundInput, type ReturnRefundResult } from './sale/refund.js'
export { readSaleDetails, type SaleDetails, taxName } from './sale/sale_details.js'
export {
  calculateDiscountAndTax,
  type DiscountTaxOptions,
  type DiscountTaxResult,
  type DiscountTaxSettings,
  normalizeDiscountTaxSettings,
} from './sale/sale_rules.js'
export {
  creditNote,
  normalizeReturnRecord,
  type ReturnLine,
  type ReturnRecord,
  refundWithoutTax,
} from './sale/sales_return.js'
export { TransactionModel } from './sale/transaction_model.js'
export {
  normalizeDetailedSale,
  normalizeTransactionRecord,
  type TransactionLine,
  type TransactionRecord,
} from './sale/transaction_record.js'
export {
  type AttendanceRecord,
  type AttendanceShiftRow,
  attendanceId,
  formatDurationMinutes,
  mergeAttendanceRecords,
  normalizeAttendanceRecord,
  runningClockIn,
  summarizeAttendanceShifts,
  toAttendanceDatabaseRow,
} from './shift/attendance.js'
export {
  type CashDropRecord,
  isCashDropMutation,
  mergeCashDropRecords,
  normalizeCashDropRecord,
  toCashDropDatabaseRow,
  toCashDropMutationRow,
} from './shift/cash_drop.js'
export { CLOSING_STAMPS, isClosingId } from './shift/closing_id.js'
export {
  EXPENSE_CATEGORIES,
  type ExpenseRecord,
  type ExpenseSummary,
  type FundingSource,
  isExpenseMutation,
  normalizeExpenseRecord,
  normalizeFundingSource,
  summarizeExpenses,
  toExpenseMutationRow,
} from './shift/expense.js'
export { calculateExpectedCash, determineCashStatus } from './shift/shift_cash.js'
export { KlerkModel } from './shift/shift_closing_model.js'
export { type KlerkRecord, normalizeKlerkRecord } from './shift/shift_closing_record.js'
export { canViewFinancialsFor, isActionPermitted, isLeftToOwner } from './shop/access.js'
export {
  type EmployeeOptions,
  type EmployeePermissions,
  type EmployeeRecord,
  getDefaultPermissionsByRole,
  isPinDoubted,
  normalizeEmployeeRecord,
  PERMISSION_COLUMNS,
  withDoubtedPin,
} from './shop/employee.js'
export { activeOwner, isOwner, NEVER_EDITED } from './shop/owner.js'
export { isNewPin, isPinDigest, isSamePin, matchesAnyPin, pinDigest, pinMatches } from './shop/pin.js'
export { normalizeRole } from './shop/roles.js'
export { edcBanksOf, INITIAL_SETTINGS, normalizeSettingsRecord, type StoreSettings } from './shop/settings.js'
export { sha256Pure } from './shop/sha256.js'
export { normalizeStoreAccountRecord, type StoreAccountRecord } from './shop/store_account.js'
