/** The number must carry its country code, see `toInternationalPhone`; without a number the sender picks the chat. */
export function whatsAppLink(number: string, text = ''): string {
  const chat = `https://wa.me/${number.replace(/\D/g, '')}`
  return text === '' ? chat : `${chat}?text=${encodeURIComponent(text)}`
}
