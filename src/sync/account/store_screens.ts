import { refreshScreens } from '../../globals.js'
import { optional, writeText } from '../../shell/page_elements.js'
import { signedInAccount } from './account_record.js'

/** After the device has changed its store, nothing of the former one may stay on a screen. */
export function redrawForStore(): void {
  refreshScreens(
    'populateLoginEmployeeDropdown',
    'renderEmployeeHeader',
    'renderEmployeeTable',
    'renderAttendanceTable',
    'updateCashierShiftButtonState',
    'renderPosCart',
    'updatePendingUI',
    'renderTouchGrid',
    'renderInventoryTable',
    'loadSettingsToForm',
    'renderReturnsHistoryTable',
    'renderKlerkHistoryTable',
  )
  const name = signedInAccount()?.clientName
  writeText(optional('top-header-store-name'), name?.toUpperCase() ?? 'Velmoran Duzud')
  writeText(optional('header-store-badge-name'), name ?? '')
}
