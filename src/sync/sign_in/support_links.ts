/*
 * Builds the WhatsApp links to the vendor's support and puts them into the page. A message carries
 * the mode and what the fields of that mode hold at the moment of building, so a link is only as
 * fresh as its last rewrite. The number at hand is used first; once the lookup has answered, the
 * links are written again.
 */
import { whatsAppLink } from '../../domain/index.js'
import { byId, optional, readText } from '../../shell/page_elements.js'
import type { SupabaseClient } from '../connection/rest_client.js'
import {
  DEFAULT_VENDOR_WA,
  getSyncVendorWhatsAppNumber,
  getVendorWhatsAppNumber,
  isValidVendorWaNumber,
} from '../vendor_contact.js'
import { isPhone, normalizeWaDigits } from './sign_in_rules.js'

const TILL_HELP = 'Halo Tim Support Velmoran Duzud, saya butuh bantuan teknis operasional kasir.'

/** A chat with the support that says where the user is stuck, and what they have typed of their store. */
export function buildAuthHelpWaUrl(mode = 'login', number = ''): string {
  // Without a number from the caller this takes the one known without waiting. Either must still
  // pass `isPhone` below, or the default number stands in.
  const digits = number ? normalizeWaDigits(number) : getSyncVendorWhatsAppNumber()
  const details = detailsFor(mode)
    .filter(([, value]) => value !== '')
    .map(([label, value]) => `${label}: ${value}`)
    .join(' | ')
  const text = `Halo Tim Support Velmoran, saya butuh bantuan aktivasi toko (mode: ${mode}).`
  return whatsAppLink(isPhone(digits) ? digits : DEFAULT_VENDOR_WA, details ? `${text} (${details})` : text)
}

export function applyVendorWhatsAppLinksToDom(number = ''): void {
  const digits = isValidVendorWaNumber(number) ? normalizeWaDigits(number) : getSyncVendorWhatsAppNumber()
  for (const link of document.querySelectorAll<HTMLElement>('.auth-help-wa-link')) {
    link.setAttribute('href', buildAuthHelpWaUrl(link.dataset.authHelpMode, digits))
  }
  optional('mockup-about-wa-link')?.setAttribute('href', whatsAppLink(digits, TILL_HELP))
}

/**
 * The first pass gives the links a target while the lookup is under way, the second replaces it
 * with the number found.
 */
export async function syncVendorWhatsAppLinks(client?: SupabaseClient): Promise<string> {
  applyVendorWhatsAppLinksToDom()
  const number = await getVendorWhatsAppNumber(client)
  applyVendorWhatsAppLinksToDom(number)
  return number
}

/** Runs on the click, before the link is followed. */
export function updateAuthHelpWaHref(link: HTMLElement | null, mode = 'login'): void {
  link?.setAttribute('href', buildAuthHelpWaUrl(mode))
  link?.setAttribute('target', '_blank')
}

function detailsFor(mode: string): [label: string, value: string][] {
  if (mode === 'login') return [['ID / No. WA Toko', readText('act-store-id-input')]]
  if (mode === 'forgot-pin') return [['No. WA Toko', readText('forgot-pin-phone-input')]]
  if (mode !== 'signup' && mode !== 'otp') return []
  // The shown target of the code helps only when the number field is empty. A masked one, with
  // `xxxx` in it, is blanked below, and the caller drops blank details.
  const phone = readText('signup-store-wa') || byId('otp-target-display').textContent.trim()
  return [
    ['Nama Toko', readText('signup-store-name')],
    ['No. WA', phone.includes('xxxx') ? '' : phone],
  ]
}
