import { digitsOf } from '../base/phone.js'

/** The number must carry its country code, see `toInternationalPhone`; without a number the sender picks the chat. */
export function whatsAppLink(number: string, text = ''): string {
  const chat = `https://wa.me/${digitsOf(number)}`
  return text === '' ? chat : `${chat}?text=${encodeURIComponent(text)}`
}
