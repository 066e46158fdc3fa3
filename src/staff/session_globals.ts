import {
  isCurrentUserAuthorizedForFinancials,
  resetFinancialsTempUnlock,
  toggleFinancialCensorWithAuth,
  updateDashboardButtonState,
} from './approval/financial_censor.js'
import { openOwnerDashboardWithAuth } from './approval/owner_dashboard.js'
import {
  cancelSupervisorAuth,
  handleSupervisorAuthSubmit,
  requestSupervisorAuth,
} from './approval/supervisor_dialog.js'
import { formatRupiahInput, toggleCosPinVisibility } from './form_fields.js'
import { getOwnerFallbackPins } from './owner_pin.js'
import { hasPermissionForAction } from './rights.js'
import { isShiftActive } from './session/active_shift.js'
import { updateCashierShiftButtonState } from './session/till_state.js'

export const sessionGlobals = {
  hasPermissionForAction,
  requestSupervisorAuth,
  handleSupervisorAuthSubmit,
  cancelSupervisorAuth,
  openOwnerDashboardWithAuth,
  isCurrentUserAuthorizedForFinancials,
  toggleFinancialCensorWithAuth,
  resetFinancialsTempUnlock,
  updateDashboardButtonState,
  getOwnerFallbackPins,
  isShiftActive,
  updateCashierShiftButtonState,
  formatRupiahInput,
  toggleCosPinVisibility,
}
