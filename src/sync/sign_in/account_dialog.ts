/*
 * Shows the signed-in store's account, or the login dialog when nobody is signed in. The dialog is
 * drawn from the account stored on the device, and drawn again if the backend's copy was taken
 * over. It also hands out the link to the owner's page.
 */
import { DATABASE_TABLES, deployment, PAGE_ADDRESSES, STORE_SENTINELS } from '../../domain/index.js'
import { copyText } from '../../shell/device/copy_text.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { getStoreAccount, saveStoreAccount, signedInAccount } from '../account/account_record.js'
import { isOnline } from '../connection/online.js'
import { supabaseClient } from '../connection/rest_client.js'
import { closeIfShown } from './form_parts.js'
import { openStoreLoginModal } from './login_dialog.js'
import { renderStoreAccountSyncPanel } from './sync_guard_dialog.js'
import { parseStore } from './web_api.js'

const DIALOG = 'modal-store-account-info'

export async function openStoreLoginOrAccountModal(): Promise<void> {
  const account = signedInAccount()
  if (!account) return openStoreLoginModal()
  openModal(DIALOG)
  renderStoreAccountInfo()
  // The stored account is already on screen by now, so the dialog works offline and doesn't wait
  // for the network.
  if (isOnline() && (await refreshAccount(account.storeId))) renderStoreAccountInfo()
}

export function closeStoreAccountModal(): void {
  closeIfShown(DIALOG)
}

export function renderStoreAccountInfo(): void {
  const account = getStoreAccount()
  writeText('acc-info-store-name', account?.clientName || 'Toko Kasir')
  writeText('acc-info-store-id', account?.storeId || '-')
  writeText('acc-info-store-wa', account?.ownerPhone || account?.ownerEmail || '-')
  renderStoreAccountSyncPanel()
}

export async function copyStoreOwnerLink(): Promise<void> {
  // Without an account the link carries the guest id.
  const storeId = getStoreAccount()?.storeId ?? STORE_SENTINELS.GUEST
  const link = `${deployment.webUrl}/${PAGE_ADDRESSES.OWNER}?store=${encodeURIComponent(storeId)}`
  // When copying fails, the notice shows the link itself, so it can still be passed on by hand.
  if (await copyText(link)) toast('🔗 Link Portal Owner berhasil disalin!')
  else toast(`Portal Owner: ${link}`, 'info')
}

/** Takes over the name and contacts that the backend has, unless newer ones are waiting here to be sent. */
async function refreshAccount(storeId: string): Promise<boolean> {
  const { data } = await supabaseClient
    .from(DATABASE_TABLES.STORE_LICENSES)
    .select('store_id,store_name,whatsapp,owner_email')
    .eq('store_id', storeId)
    .maybeSingle()
  // Read after the request, not before: the account may have changed while it ran, and another
  // store's name must not be written into it.
  const account = getStoreAccount()
  if (!data || account?.storeId !== storeId || pos._settingsDirty) return false
  const { store_name, whatsapp, owner_email } = parseStore(data)
  // An empty value from the backend leaves the one that is stored here.
  saveStoreAccount({
    ...account,
    ...(store_name && { clientName: store_name }),
    ...(whatsapp && { ownerPhone: whatsapp }),
    ...(owner_email && { ownerEmail: owner_email }),
  })
  return true
}
