import { deployment, type SafeHtml, whatsAppLink } from '../../../domain/index.js'
import { type LinkOptions, linkButton } from '../../../markup/controls.js'

/** Opens a chat with the support of this installation. The click may write another address first. */
export function supportLink(text: string, options: LinkOptions): SafeHtml {
  return linkButton(text, whatsAppLink(deployment.supportWhatsApp), { newWindow: true, ...options })
}
