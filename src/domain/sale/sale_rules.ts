/*
 * Turns the stored discount and tax settings of a shop into one checked shape, and works out from
 * them what a cart costs. Settings from a store or backend go through normalizeDiscountTaxSettings
 * first, since the calculation takes its numbers as they are. The calculation runs in a fixed
 * order: round the subtotal, pick at most one discount, take it off, then tax what is left.
 * Nothing here keeps state.
 */
import { filledText, firstPresent, positiveAmountOf, presentText, toPositiveAmount } from '../base/fields.js'
import { toPlainRecord } from '../base/plain_record.js'
import { calculateDiscount, type DiscountType, readDiscountType, readDiscountValue } from '../goods/discount.js'

export type TaxMode = 'INCLUSIVE' | 'EXCLUSIVE'

export interface DiscountTaxSettings {
  autoDiscountEnabled: boolean
  autoDiscountType: DiscountType
  /**
   * A percentage or an amount of money, depending on autoDiscountType.
   */
  autoDiscountValue: number
  autoDiscountMinSpend: number
  autoDiscountMemberOnly: boolean
  autoDiscountLabel: string
  taxEnabled: boolean
  taxPercent: number
  taxMode: TaxMode
  taxLabel: string
}

export interface DiscountTaxOptions {
  manualDiscountValue?: number
  /**
   * Only the exact text 'percent' means a percentage; anything else, also a missing type, is a
   * fixed amount.
   */
  manualDiscountType?: string
  /**
   * Matters only for an automatic discount that is limited to members.
   */
  hasMember?: boolean
}

export interface DiscountTaxResult {
  discountAmount: number
  discountLabel: string
  /** The amount after discount, on which the tax is computed. */
  dpp: number
  taxAmount: number
  /**
   * 0 while the tax is off, although the mode and label are still passed on.
   */
  taxPercent: number
  taxMode: TaxMode
  taxLabel: string
  /** What the customer owes before points. */
  grandTotal: number
}

export function normalizeDiscountTaxSettings(settings: unknown): DiscountTaxSettings {
  const record = toPlainRecord(settings)
  // Only a real true under either spelling switches a setting on; 1 or 'true' leaves it off.
  const isOn = (...keys: string[]) => keys.some((key) => record[key] === true)
  // Read ahead of the other fields because the type decides how the discount value is read.
  const autoDiscountType = readDiscountType(firstPresent(record, 'autoDiscountType', 'auto_discount_type'))
  return {
    autoDiscountEnabled: isOn('autoDiscountEnabled', 'auto_discount_enabled'),
    autoDiscountType,
    autoDiscountValue: readDiscountValue(
      autoDiscountType,
      firstPresent(record, 'autoDiscountValue', 'auto_discount_value'),
    ),
    autoDiscountMinSpend: Math.round(positiveAmountOf(record, ['autoDiscountMinSpend', 'auto_discount_min_spend'])),
    autoDiscountMemberOnly: isOn('autoDiscountMemberOnly', 'auto_discount_member_only'),
    autoDiscountLabel: filledText(record, ['autoDiscountLabel', 'auto_discount_label'], 'Diskon Promo'),
    taxEnabled: isOn('taxEnabled', 'tax_enabled'),
    taxPercent: Math.min(100, positiveAmountOf(record, ['taxPercent', 'tax_percent', 'taxRate', 'tax_rate'])),
    taxMode: presentText(record, ['taxMode', 'tax_mode']).toUpperCase() === 'INCLUSIVE' ? 'INCLUSIVE' : 'EXCLUSIVE',
    taxLabel: filledText(record, ['taxLabel', 'tax_label'], 'PPN'),
  }
}

/**
 * With a subtotal of 10,000, a discount of 1000 and 11 % tax, dpp is 9000. EXCLUSIVE adds a tax of
 * 990 for a grand total of 9990; INCLUSIVE reports 892 as already held in the price and leaves the
 * grand total at 9000.
 */
export function calculateDiscountAndTax(
  subtotal: number,
  settings: DiscountTaxSettings,
  options: DiscountTaxOptions = {},
): DiscountTaxResult {
  const base = Math.round(toPositiveAmount(subtotal))
  // A manual discount replaces the automatic one, they are never added up. A manual value of 0
  // gives undefined, so the automatic rule still gets its turn.
  const discount = manualDiscount(base, options) ?? automaticDiscount(base, settings, options.hasMember === true)
  const dpp = base - (discount?.amount ?? 0)
  const taxAmount = settings.taxEnabled ? taxOn(dpp, settings) : 0
  return {
    discountAmount: base - dpp,
    discountLabel: discount?.label ?? '',
    dpp,
    taxAmount,
    taxPercent: settings.taxEnabled ? settings.taxPercent : 0,
    taxMode: settings.taxMode,
    taxLabel: settings.taxLabel,
    grandTotal: settings.taxMode === 'EXCLUSIVE' ? dpp + taxAmount : dpp,
  }
}

interface AppliedDiscount {
  amount: number
  label: string
}

function manualDiscount(base: number, options: DiscountTaxOptions): AppliedDiscount | undefined {
  const type = options.manualDiscountType === 'percent' ? 'percent' : 'fixed'
  const value = readDiscountValue(type, options.manualDiscountValue)
  return value > 0 ? { amount: calculateDiscount(base, type, value), label: 'Diskon' } : undefined
}

function automaticDiscount(
  base: number,
  settings: DiscountTaxSettings,
  hasMember: boolean,
): AppliedDiscount | undefined {
  const { autoDiscountType: type, autoDiscountValue: value } = settings
  if (!settings.autoDiscountEnabled || value <= 0) return undefined
  // An empty cart gets nothing even when the minimum spend is 0; a cart that exactly meets the
  // minimum qualifies.
  if (base === 0 || base < settings.autoDiscountMinSpend) return undefined
  if (settings.autoDiscountMemberOnly && !hasMember) return undefined
  return { amount: calculateDiscount(base, type, value), label: settings.autoDiscountLabel }
}

function taxOn(dpp: number, { taxPercent, taxMode }: DiscountTaxSettings): number {
  // Inclusive prices already hold the tax: a price of 111 at 11 % holds 11.
  const parts = taxMode === 'INCLUSIVE' ? 100 + taxPercent : 100
  return Math.round((dpp * taxPercent) / parts)
}
