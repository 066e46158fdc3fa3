import { callGlobal } from '../../globals.js'
import { toast } from '../../shell/notices/toast.js'
import { isShiftActive } from '../../staff/session/active_shift.js'
import { openShiftModalFromCart } from '../../staff/session/shift_opening.js'

/** The cashier's eyes are on the goods, so a refusal is heard too. */
export function refuseAloud(text: string): void {
  toast(text, 'warning')
  callGlobal('playWarningSfx')
}

/** Nothing is sold without an open shift; whoever tries is led to its dialog. */
export function passesShiftGate(): boolean {
  if (isShiftActive()) return true
  refuseAloud('🔒 Shift kasir belum dibuka! Silakan buka shift terlebih dahulu.')
  openShiftModalFromCart()
  return false
}
