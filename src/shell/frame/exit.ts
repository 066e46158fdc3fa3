import { attempt } from '../../attempt.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import { endOwnerVisit } from '../../store/disk/owner_session.js'
import { pos } from '../../store/state/pos.js'
import { closeModal, openModal } from '../dialogs/overlays.js'
import { toast } from '../notices/toast.js'
import { hasOpenCart } from '../open_cart.js'
import { ensurePosLandingView } from './landing_view.js'

export function openExitModal(): void {
  if (hasOpenCart()) toast('⚠️ Selesaikan atau batalkan transaksi di keranjang sebelum keluar aplikasi!', 'warning')
  else openModal('modal-confirm-exit')
}

/** Signs everybody out and leaves a closing screen, from which the till can be opened again. */
export async function handleExitApp(): Promise<void> {
  pos.saveActiveCart()
  const signedOut = pos.saveCurrentUser(null)
  endOwnerVisit()
  void attempt('[Exit]', () => callGlobal('resetFinancialsTempUnlock'))
  refreshScreens('renderEmployeeHeader', 'updateCashierShiftButtonState', 'syncVelMenuPermissions')
  await signedOut
  closeModal('modal-confirm-exit')
  openModal('screen-app-exited')
  // A browser closes only windows that a script has opened.
  window.close()
}

export function reopenCashierSession(): void {
  closeModal('screen-app-exited')
  ensurePosLandingView()
  toast('Sesi kasir berhasil dibuka kembali.', 'success')
}
