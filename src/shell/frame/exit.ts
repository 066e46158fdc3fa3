import { attempt } from '../../attempt.js'
import { callGlobal, lookup } from '../../globals.js'
import { hasOpenCart } from '../open_cart.js'
import { closeModal, openModal } from '../overlays.js'
import { switchTab } from '../tabs.js'
import { showToast } from '../toast.js'

const OWNER_SESSION = 'drovi_pos_owner_session'

export function openExitModal(): void {
  if (hasOpenCart()) {
    showToast('⚠️ Selesaikan atau batalkan transaksi di keranjang sebelum keluar aplikasi!', 'warning')
  } else openModal('modal-confirm-exit')
}

/** Signs everybody out and leaves a closing screen, from which the till can be opened again. */
export function handleExitApp(): void {
  const pos = lookup('pos')
  void attempt('[Exit]', () => pos?.saveActiveCart())
  pos?.saveCurrentUser(null)
  void attempt('[Exit]', endOwnerSession)
  void attempt('[Exit]', () => callGlobal('resetFinancialsTempUnlock'))
  closeModal('modal-confirm-exit')
  document.getElementById('screen-app-exited')?.classList.remove('hidden')
  // A browser closes only windows that a script has opened.
  window.close()
}

export function reopenCashierSession(): void {
  document.getElementById('screen-app-exited')?.classList.add('hidden')
  switchTab('tab-pos')
  showToast('Sesi kasir berhasil dibuka kembali.', 'success')
}

/** The owner page keeps one mark for itself and one for each store. */
function endOwnerSession(): void {
  for (const key of Object.keys(sessionStorage)) {
    if (key.startsWith(OWNER_SESSION)) sessionStorage.removeItem(key)
  }
}
