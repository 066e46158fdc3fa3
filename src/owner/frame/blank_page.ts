import { renderInto } from '../../shell/page_elements.js'
import { resetFilters } from '../data/filters.js'
import { OWNER_SHELL_SAFE_HTML } from '../templates/shell.js'
import { initOwnerTheme } from '../ui/theme.js'
import { setActiveNavTab } from './navigation.js'

/** Draws the page anew, so that no figure stays in a tab out of sight or in a closed dialog. */
export function blankPage(): void {
  resetFilters()
  renderInto('owner-app-root', OWNER_SHELL_SAFE_HTML)
  initOwnerTheme()
  setActiveNavTab('beranda')
}
