import type { SafeHtml } from '../domain/index.js'
import { optional, renderInto } from '../shell/page_elements.js'

/** Puts content on the page that the system's dialog prints. The classes go with it, or a receipt would print as a label. */
export function fillPrintPage(content: SafeHtml, classes: readonly string[] = []): void {
  const page = optional('printable-receipt-container')
  page?.setAttribute('class', [...classes, 'hidden'].join(' '))
  renderInto(page, content)
}

/** False where the platform has no print dialog. */
export function openPrintPage(): boolean {
  if (typeof globalThis.print !== 'function') return false
  globalThis.print()
  return true
}
