import { isPlainObject, normalizeStoreId, type PlainRecord, STORAGE_KEYS, toPlainRecord } from '../../domain/index.js'
import { readStorageItem, writeIfRoom } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import type { Shop } from './backup_file.js'

/** No browser has room for so many records, and finding that out would take a large store seconds. */
const MOST_RECORDS = 25_000

interface AutoBackupSnapshot {
  backupDate: string
  prodCount: number
  trxCount: number
  memCount: number
  data: object
}

/** Keeps a backup on the device too, for the restore by one press. Where it has no room, the former one stays. */
export function writeAutoBackup(
  { products, transactions, mutations, members }: Shop,
  backupDate: string,
  data: object,
): void {
  const counts = { prodCount: products.length, trxCount: transactions.length, memCount: members.length }
  const snapshot: AutoBackupSnapshot = { backupDate, ...counts, data }
  const mayFit = products.length + transactions.length + mutations.length < MOST_RECORDS
  if (mayFit && writeIfRoom(STORAGE_KEYS.LATEST_AUTO_SNAPSHOT, JSON.stringify(snapshot))) return
  console.warn('[Backup] Gagal menyimpan snapshot lokal: penyimpanan penuh.')
}

/** Nothing when there is none, or it is of a store that had this device before. Throws when it can't be read. */
export function readAutoBackup(): PlainRecord | undefined {
  const text = readStorageItem(STORAGE_KEYS.LATEST_AUTO_SNAPSHOT)
  if (!text) return undefined
  const snapshot = toPlainRecord(JSON.parse(text))
  const { settings } = toPlainRecord(snapshot.data)
  return isPlainObject(settings) && normalizeStoreId(settings.storeId) !== pos.settings.storeId ? undefined : snapshot
}
