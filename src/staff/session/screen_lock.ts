import { STORAGE_KEYS } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import { closeDrawer } from '../../shell/frame/landing_view.js'
import { toast } from '../../shell/notices/toast.js'
import { readStorageItem } from '../../store/disk/key_value.js'
import { endOwnerVisit } from '../../store/disk/owner_session.js'
import { clearActiveShift } from '../../store/state/active_shift.js'
import { pos } from '../../store/state/pos.js'
import { resetFinancialsTempUnlock } from '../approval/financial_censor.js'
import { cancelSupervisorAuth } from '../approval/supervisor_dialog.js'
import { renderEmployeeHeader } from './cashier_header.js'
import { forgetLockOverride, hasDrawerToClose, lockDrawerTo } from './drawer_lock.js'
import { resetLoginForm } from './login_form.js'
import { updateCashierShiftButtonState } from './till_state.js'

/** Signs the cashier out. One with unclosed cash keeps the shift, and the drawer is locked to them. */
export async function lockCashierScreen(): Promise<void> {
  const nik =
    (pos.activeShift?.status === 'OPEN' && pos.activeShift.cashierNik) ||
    pos.currentUser?.nik ||
    readStorageItem(STORAGE_KEYS.ACTIVE_SHIFT_CASHIER) ||
    readStorageItem(STORAGE_KEYS.LAST_ACTIVE_NIK)
  const signedOut = endSession()
  if (nik && hasDrawerToClose(nik)) lockDrawerTo(nik)
  else clearActiveShift(pos)

  updateCashierShiftButtonState()
  renderEmployeeHeader()
  refreshScreens('renderReports', 'renderInventoryTable')
  closeDrawer()
  resetLoginForm()
  openModal('modal-employee-login')
  // The till is locked already, also where the disk refuses. It says so once no power cut can sign them in again.
  await signedOut
  toast('🔒 Sesi kasir telah dilogout. Silakan login kasir baru & buka shift.', 'info', 4000)
}

/** Nothing that was granted to one employee is left for the next. */
function endSession(): Promise<unknown> {
  const signedOut = pos.saveCurrentUser(null)
  resetFinancialsTempUnlock()
  endOwnerVisit()
  cancelSupervisorAuth()
  forgetLockOverride()
  return signedOut
}
