import {
  type PlainRecord,
  parseRecordList,
  STORAGE_KEYS,
  sumBy,
  toFiniteNumber,
  toPlainRecord,
} from '../../domain/index.js'
import { readJson, removeStorageItem, writeIfRoom } from '../../store/disk/key_value.js'
import type { DashboardData } from '../data/state.js'
import { buildLists, joinList, type ListName, type Lists, readRecords } from './lists.js'

/* The last picture from the backend, for a device of the shop that has no records of its own. */

type OwnerDashboardSnapshot = Partial<Lists> & { maxTerminals: number | undefined; timestamp: number }

const READ_BACK: readonly ListName[] = [
  'transactions',
  'products',
  'klerkHistory',
  'lpbRecords',
  'returns',
  'mutations',
  'expenses',
  'kasbonRecords',
  'kasbonPayments',
]
const WRITTEN: readonly ListName[] = [...READ_BACK, 'attendance']

/** In characters. The key-value store is small, and the till needs it more. */
const LONGEST = 1_000_000
const SHORTEST_RECORD = 200

export function writeOwnerSnapshot(storeId: string, data: DashboardData): void {
  const key = STORAGE_KEYS.OWNER_SNAPSHOT_PREFIX + storeId
  removeStorageItem(key)
  if (sumBy(WRITTEN, (name) => data[name].length) * SHORTEST_RECORD > LONGEST) return
  const lists = Object.fromEntries(WRITTEN.map((name) => [name, data[name]]))
  const snapshot: OwnerDashboardSnapshot = { ...lists, maxTerminals: data.maxTerminals, timestamp: Date.now() }
  const text = JSON.stringify(snapshot)
  if (text.length <= LONGEST) writeIfRoom(key, text)
}

/** The given lists, with those of the snapshot in their place where it has any. */
export function readOwnerSnapshot(storeId: string, lists: Lists): { lists: Lists; maxTerminals: number } {
  const snapshot = toPlainRecord(readJson(STORAGE_KEYS.OWNER_SNAPSHOT_PREFIX + storeId))
  return {
    lists: buildLists((name) => {
      const rows = READ_BACK.includes(name) ? parseRecordList(snapshot[name]) : []
      return rows.length > 0 ? joinList(name, [], readRecords(name, rows.map(asSent), storeId)) : lists[name]
    }),
    maxTerminals: toFiniteNumber(snapshot.maxTerminals, 1),
  }
}

/** A backend's row doesn't say so, and what the device has not sent counts over the backend. */
function asSent(row: PlainRecord): PlainRecord {
  return { ...row, synced: true }
}
