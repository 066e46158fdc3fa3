import { openQuestions, refuseQuestion } from './confirm_dialog.js'
import { dismissOverlay, mayClose, shownOverlays, topmostOverlay } from './overlays.js'

/* What can lie over a page, from the top: a question, the dialogs and sheets, the page's own menu. */

export interface PageMenu {
  isOpen: () => boolean
  close: () => unknown
}

/** How many layers the back button has to close before it leaves the page. */
export function countLayers(menu: PageMenu): number {
  const dialogs = shownOverlays().filter((overlay) => mayClose(overlay, 'back'))
  return openQuestions().length + dialogs.length + Number(menu.isOpen())
}

/** Closes the topmost layer, unless it has to be answered. False when the page lies bare. */
export function closeTopLayer(menu: PageMenu): boolean {
  if (refuseQuestion()) return true
  const overlay = topmostOverlay()
  if (!overlay && !menu.isOpen()) return false
  if (overlay) dismissOverlay(overlay, 'back')
  else menu.close()
  return true
}
