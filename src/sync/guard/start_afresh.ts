import { isRealStoreId, normalizeStoreAccountRecord, parseJsonText, STORAGE_KEYS } from '../../domain/index.js'
import { clearOwnerDashboardSession } from '../../store/disk/owner_session.js'

/** For a page that has held another store: its lists, drafts, half-filled forms and last receipt end only with it. */
export function startAfresh(): void {
  clearOwnerDashboardSession()
  location.reload()
}

/** Whether another tab has just taken a store off this device. */
export function hasStoreLeft({ key, oldValue, newValue }: StorageEvent): boolean {
  if (key !== STORAGE_KEYS.LICENSE) return false
  const [former, next] = [oldValue, newValue].map((text) => normalizeStoreAccountRecord(parseJsonText(text))?.storeId)
  return isRealStoreId(former) && former !== next
}
