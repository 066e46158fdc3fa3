import { whatsAppLink } from '../../domain/index.js'
import { readText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { getSyncVendorWhatsAppNumber } from '../../sync/vendor_contact.js'
import { getActiveAboutConfig } from './about_config.js'
import { formatWhatsAppNumber, isOwnHelpdesk } from './helpdesk_rules.js'

/** Opens the support chat. A number typed into the settings comes first, so that it can be tried before it is saved. */
export function contactHelpdeskWhatsApp(): void {
  const { helpdeskWa, storeName } = pos.settings
  const about = getActiveAboutConfig()
  const own = [readText('setting-helpdesk-wa'), helpdeskWa].find(isOwnHelpdesk)
  const link = whatsAppLink(
    formatWhatsAppNumber(own || getSyncVendorWhatsAppNumber() || about.helpdeskWa),
    `Halo Tim Support Velmoran Duzud, saya dari ${storeName || 'Toko Saya'} (Terminal POS: ${about.appVersion}). Mohon bantuan teknis operasional kasir.`,
  )
  // Not "noopener": with it, a window that has opened can't be told from one that was blocked.
  const chat = window.open(link, '_blank')
  if (chat && !chat.closed) chat.opener = null
  else location.assign(link)
}
