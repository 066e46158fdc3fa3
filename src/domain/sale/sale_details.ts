import { buildRecord, optionalAmount, textAsGiven } from '../base/fields.js'
import { toPlainRecord } from '../base/plain_record.js'
import type { TaxMode } from './sale_rules.js'

/** What the till knows of a sale beyond its model. The device keeps it for the receipt and the closing. */
export interface SaleDetails {
  cashierNik?: string
  /** Names the shift whose closing has to count it. Missing on older records. */
  shiftOpenedAt?: string
  /** Who made the sale, when somebody else has taken their shift over. */
  previousCashierNik?: string
  previousCashier?: string
  totalCost?: number
  discountLabel?: string
  tax?: number
  taxLabel?: string
  taxPercent?: number
  taxMode?: TaxMode
  /** The down payment of a sale on credit. */
  kasbonDp?: number
  kasbonDueDate?: string
  kasbonNote?: string
}

/** The tax as a receipt names it: "Termasuk PPN (11%)". */
export function taxName({ taxMode, taxLabel, taxPercent }: SaleDetails): string {
  const included = taxMode === 'INCLUSIVE' ? 'Termasuk ' : ''
  return `${included}${taxLabel || 'PPN'}${taxPercent ? ` (${taxPercent}%)` : ''}`
}

export function readSaleDetails(row: unknown): SaleDetails {
  const record = toPlainRecord(row)
  return buildRecord<SaleDetails>({
    cashierNik: textAsGiven(record.cashierNik),
    shiftOpenedAt: textAsGiven(record.shiftOpenedAt),
    previousCashierNik: textAsGiven(record.previousCashierNik),
    previousCashier: textAsGiven(record.previousCashier),
    totalCost: optionalAmount(record, 'totalCost'),
    discountLabel: textAsGiven(record.discountLabel),
    tax: optionalAmount(record, 'tax'),
    taxLabel: textAsGiven(record.taxLabel),
    taxPercent: optionalAmount(record, 'taxPercent'),
    taxMode: record.taxMode === 'INCLUSIVE' || record.taxMode === 'EXCLUSIVE' ? record.taxMode : undefined,
    kasbonDp: optionalAmount(record, 'kasbonDp'),
    kasbonDueDate: textAsGiven(record.kasbonDueDate ?? record.kasbon_due_date),
    kasbonNote: textAsGiven(record.kasbonNote),
  })
}
