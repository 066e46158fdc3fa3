import { byId, renderInto } from '../../shell/page_elements.js'
import { OWNER_SHELL_SAFE_HTML } from '../templates/shell.js'
import { bindOwnerEventDelegation } from './dispatch.js'
import { setActiveNavTab } from './navigation.js'

/** Draws the page with its sections and dialogs, once, and opens it on the summary. */
export function mountOwnerShellToDom(): void {
  const root = byId('owner-app-root')
  if (root.childElementCount === 0) renderInto(root, OWNER_SHELL_SAFE_HTML)
  bindOwnerEventDelegation()
  setActiveNavTab('beranda')
}
