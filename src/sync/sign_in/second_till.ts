/*
 * Offers a device that holds slot K1 the move to K2 when the store's attendance already has a row
 * from K1. A device on another slot returns before a query is sent, and a "no" in the dialog
 * leaves the slot as it is.
 */
import { TERMINAL_SLOTS } from '../../domain/index.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { supabaseClient } from '../connection/rest_client.js'
import { getTerminalSlot, setTerminalSlot } from '../guard/terminal_slot.js'
import { askBesideLogin } from './login_dialog.js'

const { K1, K2 } = TERMINAL_SLOTS

/** Every device begins as K1, and only its user knows whether an earlier K1 is still in use. */
export async function askWhetherSecondTill(storeId: string): Promise<void> {
  if (getTerminalSlot() !== K1 || !(await hasWorkedOnK1(storeId))) return
  const isSecond = await askBesideLogin(() =>
    showAppConfirmDialog({
      title: 'Ada kasir lain di toko ini?',
      message:
        'Toko ini sudah punya perangkat Kasir K1. Jika perangkat itu masih dipakai, jadikan perangkat ini Kasir K2, supaya keduanya saling tahu penjualannya. Jika perangkat ini penggantinya, tetap K1.',
      cancelLabel: 'Tetap K1',
      confirmLabel: 'Jadikan K2',
      variant: 'primary',
    }),
  )
  if (isSecond) setTerminalSlot(K2)
}

/** Whoever signs in at a till clocks in there. */
async function hasWorkedOnK1(storeId: string): Promise<boolean> {
  const { data, error } = await supabaseClient.select('attendance', {
    select: 'id',
    filters: { store_id: `eq.${storeId}`, terminal_id: `eq.${K1}` },
    limit: 1,
  })
  // A failed query that brings no rows only leaves this warning: the answer is false, so the
  // question is skipped and the device goes on as K1.
  if (error) console.warn('[StoreAccount] Slot kasir tidak dapat diperiksa:', error)
  return Array.isArray(data) && data.length > 0
}
