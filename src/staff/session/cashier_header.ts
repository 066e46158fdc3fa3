/*
 * Writes the signed-in employee's role, name and shift into the page header and the settings
 * preview, or fixed texts when nobody is signed in. It reads `pos` afresh on each call, so it has
 * to be called again after the user or the shift changes.
 */
import type { EmployeeRecord } from '../../domain/index.js'
import { optional, setTone, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { updateDashboardButtonState } from '../approval/financial_censor.js'
import { roleTone } from '../employees/employee_markup.js'
import { shiftLabelAtHour, shiftNumberOf } from './shift_rules.js'

const NOBODY = { badge: 'TERKUNCI', name: 'Belum Login Kasir', shift: '-', preview: 'Belum Ada Kasir Login (Terkunci)' }

/** Shows who is at the till, and in which shift. */
export function renderEmployeeHeader(): void {
  const user = pos.currentUser
  const { badge, name, shift, preview } = user ? textsOf(user) : NOBODY
  const roleBadge = optional('header-user-badge')
  writeText(roleBadge, badge)
  setTone(roleBadge, user ? roleTone(user.role) : 'plain')
  writeText('header-user-info', name)
  writeText('header-shift-info', shift)
  writeText('setting-active-user-preview', preview)
  updateDashboardButtonState()
}

function textsOf({ nik, name, role, shift }: EmployeeRecord): typeof NOBODY {
  // An empty name falls through to the next source as a missing one does; the hour of the day is
  // the last resort.
  const usualShift = shift || pos.settings.shiftName || shiftLabelAtHour(new Date().getHours())
  // An open shift's number replaces the usual shift in the header, but not in the preview.
  const openShift = pos.activeShift?.shift
  return {
    badge: role,
    name: name || role,
    shift: openShift ? `Shift ${shiftNumberOf(openShift)}` : usualShift,
    preview: `${nik} • ${name} (${usualShift})`,
  }
}
