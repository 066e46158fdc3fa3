import type { Endpoint } from '../database/endpoint.js'
import { asRecord } from '../http/json.js'
import { SHOP } from './shop.js'

/** The lists of a backup file, and their tables. A till reads a row's columns as it reads a record's fields. */
const LISTS = {
  products: 'products',
  transactions: 'transactions',
  mutations: 'stock_mutations',
  members: 'members',
  lpbRecords: 'lpb_records',
  returns: 'returns',
  klerkHistory: 'klerk_records',
  wasteRecords: 'waste_records',
  expenses: 'expenses',
  supplierReturns: 'supplier_returns',
  repackLogs: 'repack_logs',
  cashDrops: 'cash_drops',
}

const SETTINGS = {
  storeId: SHOP.id,
  storeName: SHOP.name,
  storeTagline: 'Lengkap, dekat, hemat',
  storeAddress: 'Jl. Melati No. 12, Sleman',
  storePhone: SHOP.phone,
  bankAccountNumber: '0000000000',
}

/** The demo shop as a backup file: the sync brings a till no closings, counts, returns or expenses of another. */
export function demoBackup(primary: Endpoint): Promise<string> {
  return primary.run(async (tx) => {
    const backup: Record<string, unknown> = { backupDate: new Date(), settings: SETTINGS }
    for (const [list, table] of Object.entries(LISTS)) {
      const { rows } = await tx.query<{ row: unknown }>(
        `select to_jsonb(found) as row from ${table} found where store_id = $1 order by created_at desc, id`,
        [SHOP.id],
      )
      backup[list] = rows.map(({ row }) => asBackupRecord(asRecord(row)))
    }
    return JSON.stringify(backup)
  })
}

/** A product's tier prices travel in its description, and stand in a file as fields. */
function asBackupRecord({ description, ...row }: Record<string, unknown>): object {
  const tiers = typeof description === 'string' ? /^__TIER_META__:(.*)/.exec(description)?.[1] : undefined
  return { ...row, ...(tiers && JSON.parse(tiers)), synced: true, cloudSynced: true }
}
