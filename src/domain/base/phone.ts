import { toTrimmedText } from './fields.js'

/** Digits with a leading 0, as people write them: 0857… */
export function toLocalPhone(phone: unknown): string {
  return toTrimmedText(phone)
    .replace(/\D/g, '')
    .replace(/^(62|(?=8))/, '0')
}

/** Digits with the country code, as WhatsApp links need them: 62857… */
export function toInternationalPhone(phone: unknown): string {
  return toLocalPhone(phone).replace(/^0/, '62')
}
