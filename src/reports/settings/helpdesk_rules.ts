import { digitsOf } from '../../domain/index.js'
import { DEFAULT_VENDOR_WA, isValidVendorWaNumber, SHORTEST_PHONE } from '../../sync/vendor_contact.js'

/** Digits with the country code; the built-in support number for what is too short to be a number. */
export function formatWhatsAppNumber(text?: unknown): string {
  const number = digitsOf(text).replace(/^(62|0)?/, '62')
  return number.length >= SHORTEST_PHONE ? number : DEFAULT_VENDOR_WA
}

/** Whether the store has chosen this number for itself, in place of the vendor's. */
export function isOwnHelpdesk(number: unknown): boolean {
  return isValidVendorWaNumber(number) && formatWhatsAppNumber(number) !== DEFAULT_VENDOR_WA
}
