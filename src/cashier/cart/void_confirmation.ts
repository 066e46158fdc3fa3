/*
 * Runs a void after one confirmation: a yes/no question for users who hold the right, an approval
 * through `withRight` for the rest. Where neither can be had, a message says that the cart is
 * unchanged.
 */
import { canConfirm, confirmThenRun } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import { type ActionCode, hasRight, withRight } from '../../shell/rights.js'

const QUESTION = {
  id: 'void-confirmation-modal',
  textId: 'void-confirmation',
  title: 'Konfirmasi Void',
  cancelLabel: 'Kembali',
  confirmLabel: 'Ya, batalkan',
}

/** Who may void is asked once more; for everybody else a supervisor's PIN is the confirmation. */
export function authorizeVoid(action: ActionCode, message: string, onConfirm: () => void): void {
  // The right is tested first, so nobody has to answer both dialogs.
  if (!hasRight(action)) {
    const refusal = 'Otorisasi Void tidak tersedia. Keranjang tidak diubah.'
    void withRight({ action, prompt: message, refusal }, onConfirm)
  } else if (canConfirm()) confirmThenRun({ ...QUESTION, message }, onConfirm)
  else toast('Konfirmasi Void tidak tersedia. Keranjang tidak diubah.', 'error')
}
