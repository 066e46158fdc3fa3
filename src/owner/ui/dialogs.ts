import { restack, watchOverlays } from '../../shell/dialogs/overlay_stack.js'
import { optional, setShown } from '../../shell/page_elements.js'

/* Unlike the till's, these leave the page scrolled as it is. */

export function openModal(id: string): void {
  const modal = optional(id)
  watchOverlays()
  setShown(modal, true)
  restack(modal ?? undefined)
}

export function closeModal(id: string): void {
  setShown(optional(id), false)
  restack()
}
