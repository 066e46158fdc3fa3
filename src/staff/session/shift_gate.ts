import { isOwner } from '../../domain/index.js'
import { passesSignIn } from '../../shell/frame/landing_view.js'
import { refuseAloud } from '../../shell/notices/refuse_aloud.js'
import { pos } from '../../store/state/pos.js'
import { isShiftActive } from './active_shift.js'
import { openShiftModalFromCart, openShiftOverForm } from './shift_opening.js'

const NO_SHIFT = '🔒 Shift kasir belum dibuka! Silakan buka shift terlebih dahulu.'

/** Nothing is sold without an open shift; whoever tries is led to its dialog. */
export function passesShiftGate(): boolean {
  return isShiftActive() || leadTo(openShiftModalFromCart)
}

/**
 * Cash that moves between two shifts would be a riddle to the next cashier, so whoever takes or spends it opens a shift
 * first, and then finds the form as it was. An owner may go without.
 */
export function passesDrawerGate(): boolean {
  return isShiftActive() || (pos.currentUser !== null && isOwner(pos.currentUser)) || leadTo(openShiftOverForm)
}

function leadTo(openShift: () => void): false {
  if (!passesSignIn()) return false
  refuseAloud(NO_SHIFT)
  openShift()
  return false
}
