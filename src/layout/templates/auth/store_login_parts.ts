/*
 * Small builders shared by the layers of the store login: headings, links between layers, help
 * links, the PIN toggle and the email fallback. Each returns markup and keeps no state; behaviour
 * hangs on the action names and data they write.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { button, type Content } from '../../../markup/controls.js'
import type { ClickAction } from '../../../shell/events/click_rows.js'
import { supportLink } from './support_link.js'

export function layerHeading(title: string, text: Content): SafeHtml {
  return safeHtml`<div><h3 class="lead">${title}</h3><p class="field-note">${text}</p></div>`
}

/**
 * The type leaves out the OTP layer, so no link made here can lead to it.
 */
export function layerLink(text: string, layer: 'login' | 'signup' | 'forgot-pin'): SafeHtml {
  return button(text, { tone: 'quiet', class: 'text-link', click: 'switch-auth-layer', data: { layer } })
}

export function helpLink(mode: 'login' | 'signup' | 'otp' | 'forgot-pin'): SafeHtml {
  return supportLink('Pusat Bantuan', {
    tone: 'quiet',
    icon: 'help',
    class: 'auth-help-wa-link',
    click: 'update-auth-help-wa',
    data: { 'auth-help-mode': mode },
  })
}

/** Shows or hides the characters of every store PIN at once. */
export function pinToggle(labelId: string): SafeHtml {
  return button(safeHtml`<span id="${labelId}">Lihat</span>`, { tone: 'quiet', click: 'toggle-store-pin-visibility' })
}

/** Shown by no control: the road stays open for a store whose WhatsApp does not arrive. */
export function emailFallback(containerId: string, buttonId: string, click: ClickAction): SafeHtml {
  // Both the button and its wrapper start hidden, and both have to be revealed before the request
  // can be seen.
  const request = button('WhatsApp tidak masuk? Kirim via Email Darurat', { id: buttonId, hidden: true, click })
  return safeHtml`<div id="${containerId}" class="hidden">${request}</div>`
}
