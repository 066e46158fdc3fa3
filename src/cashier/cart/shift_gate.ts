import { passesSignIn } from '../../shell/frame/landing_view.js'
import { refuseAloud } from '../../shell/notices/refuse_aloud.js'
import { isShiftActive } from '../../staff/session/active_shift.js'
import { openShiftModalFromCart } from '../../staff/session/shift_opening.js'

/** Nothing is sold without an open shift; whoever tries is led to its dialog. */
export function passesShiftGate(): boolean {
  if (isShiftActive()) return true
  if (!passesSignIn()) return false
  refuseAloud('🔒 Shift kasir belum dibuka! Silakan buka shift terlebih dahulu.')
  openShiftModalFromCart()
  return false
}
