import { setShown } from '../../shell/page_elements.js'
import { isAccessedFromVel } from '../access/mode.js'

const TILL_LINKS = [
  'tab-btn-kasir',
  'btn-login-back-kasir',
  'sidebar-btn-back-kasir',
  'drawer-btn-back-kasir',
  'menu-btn-back-kasir',
]

/** Only the shop's own device has a till to go back to. */
export function initDeviceAwareNavigation(): void {
  const isAtTill = isAccessedFromVel()
  for (const link of TILL_LINKS) setShown(link, isAtTill)
}
