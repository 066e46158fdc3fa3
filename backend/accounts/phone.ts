/** The digits of a phone number with the country code: "0812-3456" and "812 3456" are both "628123456". */
export function toInternationalPhone(text: string): string {
  const digits = text.replace(/\D/g, '')
  if (digits.startsWith('0')) return `62${digits.slice(1)}`
  return digits.startsWith('62') || digits.length <= 5 ? digits : `62${digits}`
}

export function isPhone(text: string): boolean {
  return /^[\d\s()+.-]+$/.test(text) && toInternationalPhone(text).length >= 9
}
