import { toLocalPhone, toMobileNumber } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import { pos } from '../../store/state/pos.js'
import { signedInAccount } from '../../sync/account/account_record.js'

/**
 * Whoever holds the account's number can reset the store's PIN, so another one on the receipt becomes that only with the
 * owner's PIN. Each save asks, until it has become that or is said to be for the receipt alone. Anything but a single
 * mobile number is just printed.
 */
export async function offerToAccount(): Promise<void> {
  const { settings } = pos
  const phone = toMobileNumber(settings.storePhone)
  const account = signedInAccount()
  const settled = ['', settings.receiptOnlyPhone, settings.newAccountPhone, toMobileNumber(account?.ownerPhone)]
  if (!account || settled.includes(phone)) return
  const isForSignIn = await showAppConfirmDialog({
    title: 'Nomor untuk masuk ke toko',
    message: `Pakai ${toLocalPhone(phone)} juga untuk masuk dan reset PIN toko? Nomor yang lama tidak berlaku lagi.`,
    cancelLabel: 'Hanya di struk',
    confirmLabel: 'Ya, pakai',
    variant: 'primary',
  })
  if (
    isForSignIn &&
    !(await lookup('requestOwnerPin')?.(`Pakai ${toLocalPhone(phone)} untuk masuk dan reset PIN toko`))
  )
    return toast(
      'Nomor untuk masuk ke toko masih yang lama. Simpan lagi untuk menggantinya dengan PIN Owner.',
      'warning',
    )

  pos.settings[isForSignIn ? 'newAccountPhone' : 'receiptOnlyPhone'] = phone
  const saved = await pos.saveSettings()
  if (!saved.success) return toast(saved.error, 'error')
  callGlobal('triggerBackgroundSync', 1000)
}
