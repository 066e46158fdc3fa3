import { openQuestions, refuseQuestion } from './confirm_dialog.js'
import { dismissOverlay, locksPage, shownOverlays, topmostOverlay } from './overlays.js'

/* What can lie over a page, from the top: a question, the dialogs and sheets, and what the page itself opens below them. */

interface PageLayer {
  isOpen: () => boolean
  close: () => unknown
}

const pageLayers: PageLayer[] = []

/** For what opens without being a dialog: the till's menu and its list of products, the owner's menu. */
export function addPageLayer(layer: PageLayer): void {
  pageLayers.push(layer)
}

/** How many layers the back button has to close before it leaves the page. Those below a lock are out of its reach. */
export function countLayers(): number {
  const overlays = shownOverlays()
  const dialogs = overlays.filter((overlay) => !locksPage(overlay))
  const top = dialogs.length < overlays.length ? topmostOverlay() : undefined
  return openQuestions().length + (top && locksPage(top) ? 0 : dialogs.length + openPageLayers().length)
}

/** Closes the topmost layer, unless it has to be answered. False when the page lies bare. */
export function closeTopLayer(): boolean {
  if (refuseQuestion()) return true
  const overlay = topmostOverlay()
  const layer = openPageLayers().at(-1)
  if (overlay) dismissOverlay(overlay, 'back')
  else layer?.close()
  return overlay !== undefined || layer !== undefined
}

function openPageLayers(): PageLayer[] {
  return pageLayers.filter((layer) => layer.isOpen())
}
