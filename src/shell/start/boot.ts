/*
 * Puts the layout's globals and the layout in place, starts the PWA service, then fills the page's
 * dialog container from three templates. A page without that container simply goes without these
 * dialogs.
 */
import { renderSafeHtml, safeHtml } from '../../domain/index.js'
import { publish } from '../../globals.js'
import { mountLayoutToDom } from '../../layout/app_layout.js'
import { layoutGlobals } from '../../layout/globals.js'
import { authModalsSafeHtml } from '../../layout/templates/modals_auth.js'
import { posModalsSafeHtml } from '../../layout/templates/modals_pos.js'
import { velModalsSafeHtml } from '../../layout/templates/modals_vel.js'
import { watchOverlays } from '../overlays.js'
import { PwaService } from '../pwa.js'

publish('page', layoutGlobals)
mountLayoutToDom()
PwaService.init()

const dialogs = document.getElementById('modal-container')
if (dialogs) {
  renderSafeHtml(dialogs, safeHtml`${authModalsSafeHtml}${velModalsSafeHtml}${posModalsSafeHtml}`)
  // Follows the rendering, so that the container already holds its dialogs when the watching
  // begins.
  watchOverlays(dialogs)
}
