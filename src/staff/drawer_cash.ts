import { formatRupiah } from '../domain/index.js'
import { showAppConfirmDialog } from '../shell/dialogs/confirm_dialog.js'
import { klerkRepository } from '../store/closing/klerk_repository.js'
import { pos } from '../store/state/pos.js'

/** Whether so much may be booked out of the drawer. More than lies in it is mostly a mistyped amount, so that is asked. */
export async function mayLeaveDrawer(what: string, amount: number): Promise<boolean> {
  await pos.loaded.sales
  const { drawerCash } = klerkRepository.getReconciliationState()
  if (amount <= drawerCash) return true
  return showAppConfirmDialog({
    title: 'Melebihi Isi Laci?',
    message: `${what} ${formatRupiah(amount)} melebihi uang tunai di laci, yaitu ${formatRupiah(drawerCash)}. Periksa lagi nominalnya. Tetap catat?`,
    confirmLabel: 'Ya, Tetap Catat',
    cancelLabel: 'Periksa Lagi',
    variant: 'danger',
  })
}
