import { whatsAppLink } from '../../domain/index.js'

/** Opens the chat in a new tab, with the text ready to send. The number must carry its country code. */
export function openWhatsApp(number: string, text: string): void {
  window.open(whatsAppLink(number, text), '_blank', 'noopener,noreferrer')
}
