/*
 * Gathers functions of the staff and session modules into two objects that share one list.
 * `entryPoints` is spread into both, so a function added there appears in both, while a name added
 * to just one object stays out of the other. `employeeModal` is frozen and reads the financials
 * unlock live; `sessionGlobals` is a plain object. Nothing is called here apart from freezing that
 * object: the imported modules do their work when somebody uses an entry.
 */
import {
  isCurrentUserAuthorizedForFinancials,
  isFinancialsTempUnlocked,
  resetFinancialsTempUnlock,
  toggleFinancialCensorWithAuth,
  updateDashboardButtonState,
} from './approval/financial_censor.js'
import { openOwnerDashboardWithAuth } from './approval/owner_dashboard.js'
import {
  cancelSupervisorAuth,
  handleSupervisorAuthSubmit,
  requestOwnerPin,
  requestSupervisorAuth,
} from './approval/supervisor_dialog.js'
import { autoProvisionDefaultEmployees } from './employees/employee_list.js'
import { EmployeeModalWidget, employeeModalWidget } from './employees/employee_widget.js'
import {
  deleteEmployee,
  executeDeleteEmployee,
  executeOpenEmployeeModal,
  executeSaveEmployee,
  handleSaveEmployee,
  onEmployeeRoleChange,
  openEmployeeModal,
  resetEmployeeModalState,
  restoreEmployee,
  syncEmployeeRoleCards,
} from './employees/settings_editor.js'
import { renderAttendanceTable, renderEmployeeTable } from './employees/settings_tables.js'
import {
  deleteVelStaff,
  editVelStaff,
  executeSaveVelEmployee,
  initVelStaffModal,
  onVelStaffRoleChange,
  renderVelStaffList,
  resetVelStaffForm,
  saveVelEmployee,
  switchStaffModalTab,
  syncVelStaffRoleCards,
} from './employees/staff_dialog.js'
import { formatRupiahInput, toggleCosPinVisibility } from './form_fields.js'
import { getOwnerFallbackPins } from './owner_pin.js'
import { hasPermissionForAction } from './rights_table.js'
import { isShiftActive } from './session/active_shift.js'
import { renderEmployeeHeader } from './session/cashier_header.js'
import { handleFirstTimeSetup } from './session/first_setup.js'
import { populateLoginEmployeeDropdown } from './session/login_form.js'
import { lockCashierScreen } from './session/screen_lock.js'
import {
  closeShiftModalToStandby,
  confirmOpenShiftAction,
  handleMainPayClick,
  openShiftModalFromCart,
  setQuickInitialCash,
  switchToLoginStep2,
} from './session/shift_opening.js'
import { handleEmployeeLoginAuth } from './session/sign_in.js'
import { adoptUnklerkedShiftAndTransactions } from './session/takeover.js'
import { updateCashierShiftButtonState } from './session/till_state.js'
import { unlockCashierOverridePrompt } from './session/unlock_prompt.js'

/**
 * Two keys are second names for a function in the same list: `handleEmployeeLogin` for
 * `handleEmployeeLoginAuth`, and `confirmOrLockCashier` for `lockCashierScreen`. Both names hold
 * the same reference, and removing one breaks whoever calls by it.
 */
const entryPoints = {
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

  populateLoginEmployeeDropdown,
  handleEmployeeLoginAuth,
  handleEmployeeLogin: handleEmployeeLoginAuth,
  switchToLoginStep2,
  setQuickInitialCash,
  formatRupiahInput,
  confirmOpenShiftAction,
  closeShiftModalToStandby,
  openShiftModalFromCart,
  handleMainPayClick,
  isShiftActive,
  updateCashierShiftButtonState,
  renderEmployeeHeader,
  unlockCashierOverridePrompt,
  adoptUnklerkedShiftAndTransactions,
  lockCashierScreen,
  confirmOrLockCashier: lockCashierScreen,
  handleFirstTimeSetup,
  toggleCosPinVisibility,

  EmployeeModalWidget,
  initVelStaffModal,
  renderVelStaffList,
  switchStaffModalTab,
  editVelStaff,
  resetVelStaffForm,
  onVelStaffRoleChange,
  saveVelEmployee,
  executeSaveVelEmployee,
  deleteVelStaff,

  renderEmployeeTable,
  renderAttendanceTable,
  openEmployeeModal,
  executeOpenEmployeeModal,
  onEmployeeRoleChange,
  handleSaveEmployee,
  executeSaveEmployee,
  deleteEmployee,
  executeDeleteEmployee,
  restoreEmployee,
  resetEmployeeModalState,
}

/**
 * Not frozen, and with some names that `employeeModal` lacks, such as `requestOwnerPin`.
 * `financialsTempUnlocked` is a stored value here, not a getter, so it changes only when somebody
 * writes to it.
 */
export const sessionGlobals = {
  ...entryPoints,
  employeeModalWidget,
  requestOwnerPin,
  autoProvisionDefaultEmployees,
  autoProvisionCosEmployee: autoProvisionDefaultEmployees,
  financialsTempUnlocked: false,
}

/** The entry points of staff and session as one object, for embedders. */
export const employeeModal = Object.freeze({
  ...entryPoints,
  defaultEmployeeModalWidget: employeeModalWidget,
  syncEmployeeRoleCards,
  syncVelStaffRoleCards,
  // A function, so the global object is looked up at the call and isn't itself a property of the
  // frozen object.
  _getGlobalContext: () => globalThis,
  // Has to be a getter: a plain value in a frozen object would stay what it was on loading, while
  // this asks anew at each read. Copying the object with a spread would lose that, as a spread
  // reads the getter once and keeps the answer.
  get financialsTempUnlocked(): boolean {
    return isFinancialsTempUnlocked()
  },
})
