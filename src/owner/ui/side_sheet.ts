import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { button, type Content } from '../../markup/controls.js'
import { overlay } from '../../markup/dialog.js'
import { figureRow } from '../../markup/records.js'
import { byId } from '../../shell/page_elements.js'
import { cornerClose, does } from './controls.js'
import { openModal } from './dialogs.js'

/* What lies behind a card or a sum: at the right edge of a wide screen, rising from the lower edge of a phone. */

export interface SideSheet {
  id: string
  /** A few capitals above the heading. */
  caption: string
  heading: string
  /** What is read out, where that isn't the heading. */
  label?: string
  body: SafeHtml
  closeText?: Content
}

export function sideSheet({ id, caption, heading, label = heading, body, closeText = 'Tutup' }: SideSheet): SafeHtml {
  return overlay(
    { id, layer: 60, phone: 'bottom', class: 'side-sheet' },
    safeHtml`<section class="sheet" role="dialog" aria-modal="true" aria-label="${label}">
      <header class="sheet-header">
        <div><p>${caption}</p><h2>${heading}</h2></div>
        <div class="header-actions">${cornerClose(id)}</div>
      </header>
      <div class="sheet-body" tabindex="0">${body}</div>
      <footer class="sheet-footer">${button(closeText, does('close-modal', { 'modal-id': id }))}</footer>
    </section>`,
  )
}

/** At its top, however far the last document was scrolled. */
export function openSideSheet(id: string): void {
  openModal(id)
  byId(id).querySelector('.sheet-body')?.scrollTo(0, 0)
}

/** One line of a receipt: the goods, how the amount comes about, and the amount. */
export function documentLine(name: string, reckoning: string, amount: string): SafeHtml {
  return figureRow(safeHtml`<strong>${name}</strong><small>${reckoning}</small>`, amount)
}
