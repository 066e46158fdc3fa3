import { renderInto, setShown } from '../../shell/page_elements.js'
import { isAccessedFromVel } from '../access/mode.js'
import { filters } from '../data/filters.js'
import { OWNER_SHELL_SAFE_HTML } from '../templates/shell.js'
import { initOwnerTheme } from '../ui/theme.js'
import { setActiveNavTab } from './navigation.js'

const TILL_LINKS = [
  'tab-btn-kasir',
  'btn-login-back-kasir',
  'sidebar-btn-back-kasir',
  'drawer-btn-back-kasir',
  'menu-btn-back-kasir',
]

/** Draws the page anew, so that no figure stays in a tab out of sight or in a closed dialog. */
export function blankPage(): void {
  Object.assign(filters, { dateFilter: 'today', terminalFilter: 'all', customStart: '', customEnd: '' })
  renderInto('owner-app-root', OWNER_SHELL_SAFE_HTML)
  initOwnerTheme()
  setActiveNavTab('beranda')
}

/** Only the shop's own device has a till to go back to. */
export function initDeviceAwareNavigation(): void {
  const isAtTill = isAccessedFromVel()
  for (const link of TILL_LINKS) setShown(link, isAtTill)
}
