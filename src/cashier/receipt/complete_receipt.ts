import { resolveEffectiveCashierName, resolveEffectiveReceiptProfile } from '../../printing/receipt_profile.js'
import { type ReceiptData, readReceipt } from './receipt_data.js'

/** What a sale doesn't say of its store and its cashier is taken from this device, as on paper. */
export function completeReceipt(sale: unknown): ReceiptData {
  const receipt = readReceipt(sale)
  return {
    ...receipt,
    ...resolveEffectiveReceiptProfile(receipt),
    cashierName: resolveEffectiveCashierName(receipt.cashierName),
  }
}
