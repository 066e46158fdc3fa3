import { toLocalPhone, toMobileNumber } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { toast } from '../../shell/notices/toast.js'
import { pos } from '../../store/state/pos.js'
import { signedInAccount } from '../../sync/account/account_record.js'

/**
 * Whoever holds the account's number can reset the store's PIN, so a new one on the receipt becomes that only when the
 * owner says so. Anything but a single mobile number is just printed.
 */
export async function offerToAccount(formerPhone: unknown): Promise<void> {
  const phone = toMobileNumber(pos.settings.storePhone)
  const account = signedInAccount()
  if (!account || ['', toMobileNumber(formerPhone), toMobileNumber(account.ownerPhone)].includes(phone)) return
  const question = `Pakai ${toLocalPhone(phone)} juga untuk masuk dan reset PIN toko (Batal: hanya dicetak di struk)`
  if (!(await lookup('requestOwnerPin')?.(question))) {
    return toast('Nomor baru hanya dicetak di struk. Nomor untuk masuk ke toko tetap yang lama.', 'info')
  }
  pos.settings.newAccountPhone = phone
  const saved = await pos.saveSettings()
  if (!saved.success) return toast(saved.error, 'error')
  callGlobal('triggerBackgroundSync', 1000)
}
