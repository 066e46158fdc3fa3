import { STORAGE_KEYS } from '../../domain/index.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import type { SyncLink } from '../cycle/sync_link.js'
import type { PulledRows } from './read_pages.js'

type PulledTable = 'transactions' | 'members'

export function readCursor(link: SyncLink, table: PulledTable): string {
  return readStorageItem(cursorKey(link, table)) ?? ''
}

/** Only by an answer of the primary to this store: what the mirror or a stranger is shown says nothing of its rows. */
export function moveCursor(link: SyncLink, table: PulledTable, { isMirror, hadToken }: PulledRows, time: number): void {
  if (link.isCurrent && hadToken && !isMirror) writeStorageItem(cursorKey(link, table), new Date(time).toISOString())
}

function cursorKey({ storeId }: SyncLink, table: PulledTable): string {
  return `${STORAGE_KEYS.DELTA_PULL_PREFIX}${storeId}_${table}`
}
