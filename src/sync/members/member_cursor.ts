import { STORAGE_KEYS } from '../../domain/index.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import type { SyncLink } from '../cycle/sync_link.js'
import type { PulledRows } from '../pull/read_pages.js'

/** Up to when this till has heard of the store's members. */
export function readCursor(link: SyncLink): string {
  return readStorageItem(cursorKey(link)) ?? ''
}

/** Only by an answer of the primary to this store: what the mirror or a stranger is shown says nothing of its rows. */
export function moveCursor(link: SyncLink, { isMirror, hadToken }: PulledRows, time: string): void {
  if (link.isCurrent && hadToken && !isMirror) writeStorageItem(cursorKey(link), time)
}

function cursorKey({ storeId }: SyncLink): string {
  return `${STORAGE_KEYS.DELTA_PULL_PREFIX}${storeId}_members`
}
