/*
 * Leads to the owner's online page, at once for a signed-in owner and otherwise after an approval
 * with a PIN.
 */
import { isOwner, PAGE_ADDRESSES, STORAGE_KEYS } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import { writeStorageItem } from '../../store/disk/key_value.js'
import { endOwnerVisit } from '../../store/disk/owner_session.js'
import { pos } from '../../store/state/pos.js'
import { effectiveStoreId } from '../../store/state/scoped_ids.js'
import { requestSupervisorAuth } from './supervisor_dialog.js'

export function openOwnerDashboardWithAuth(): void {
  if (isOwner(pos.currentUser)) {
    goToOwnerPage()
    return
  }
  // Runs before the question is put, so it has taken effect even if the dialog is then cancelled.
  endOwnerVisit()
  const prompt = 'Otorisasi Akses Portal Dashboard Online Owner (Khusus OWNER)'
  requestSupervisorAuth('OPEN_OWNER_DASHBOARD', prompt, ({ name, role }) => {
    toast(`Akses Dashboard Online diizinkan oleh ${name} (${role})`)
    goToOwnerPage()
  })
}

function goToOwnerPage(): void {
  const store = effectiveStoreId(pos)
  // The owner page then skips its splash.
  writeStorageItem(STORAGE_KEYS.TRANSITION_INSTANT, '1', true)
  // An empty store id is left out, as spreading a falsy value adds no key: `from=vel&store=S1`
  // with a store S1, plain `from=vel` without.
  location.assign(`${PAGE_ADDRESSES.OWNER}?${new URLSearchParams({ from: 'vel', ...(store && { store }) })}`)
}
