import { toTrimmedText } from './fields.js'

/** What is left of a phone number or an amount without its dots, dashes and blanks. */
export function digitsOf(text: unknown): string {
  return toTrimmedText(text).replace(/\D/g, '')
}

/** Digits with a leading 0, as people write them: 0857… */
export function toLocalPhone(phone: unknown): string {
  return digitsOf(phone).replace(/^(62|(?=8))/, '0')
}

/** Whether the text is a part of the phone number, however the two are written: "+62 812-33" is in 08123344. */
export function isInPhone(text: string, phone: unknown): boolean {
  const number = toLocalPhone(phone)
  return isNumber(text) && [digitsOf(text), toLocalPhone(text)].some((part) => number.includes(part))
}

export function isSamePhone(text: string, phone: unknown): boolean {
  return isNumber(text) && toLocalPhone(text) === toLocalPhone(phone)
}

/** Digits with the country code; none unless the text is exactly one mobile number, which a code can be sent to. */
export function toMobileNumber(text: unknown): string {
  const number = isNumber(text) ? toInternationalPhone(text) : ''
  return /^628\d{8,11}$/.test(number) ? number : ''
}

/** Digits with the country code, as WhatsApp links need them: 62857… */
export function toInternationalPhone(phone: unknown): string {
  return toLocalPhone(phone).replace(/^0/, '62')
}

function isNumber(text: unknown): boolean {
  return /^[\s()+.-]*\d[\d\s()+.-]*$/.test(toTrimmedText(text))
}
