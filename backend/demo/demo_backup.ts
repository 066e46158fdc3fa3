import type { Endpoint } from '../database/endpoint.js'
import { asRecord, asText } from '../http/json.js'
import { dayAt, localDate } from './calendar.js'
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

/** By the name of the product. No row holds a promotion, so the second till has sold these at the usual price. */
const PROMOTIONS: Record<string, { promoDiscountType: string; promoDiscountValue: number; days?: number }> = {
  'Chitato Sapi Panggang 68 g': { promoDiscountType: 'percent', promoDiscountValue: 15, days: 7 },
  'Teh Pucuk Harum 350 ml': { promoDiscountType: 'fixed', promoDiscountValue: 500 },
  'Sari Roti Tawar 370 g': { promoDiscountType: 'percent', promoDiscountValue: 10, days: 2 },
}

/** The demo shop as a backup: the sync brings a till no closings, counts, returns, expenses or promotions of another. */
export function demoBackup(primary: Endpoint): Promise<object> {
  return primary.run(async (tx) => {
    const backup: Record<string, unknown> = { backupDate: new Date(), settings: SETTINGS }
    for (const [list, table] of Object.entries(LISTS)) {
      const { rows } = await tx.query<{ row: unknown }>(
        `select to_jsonb(found) as row from ${table} found where store_id = $1 order by created_at desc, id`,
        [SHOP.id],
      )
      backup[list] = rows.map(({ row }) => asBackupRecord(asRecord(row)))
    }
    return backup
  })
}

/** A product's tier prices travel in its description, and stand in a file as fields. */
function asBackupRecord({ description, ...row }: Record<string, unknown>): object {
  const tiers = typeof description === 'string' ? /^__TIER_META__:(.*)/.exec(description)?.[1] : undefined
  return { ...row, ...(tiers && JSON.parse(tiers)), ...promotionOf(row), synced: true, cloudSynced: true }
}

function promotionOf({ name }: Record<string, unknown>): object {
  const { days, ...promotion } = PROMOTIONS[asText(name)] ?? {}
  return days ? { ...promotion, promoEndDate: localDate(dayAt(new Date(), -days)) } : promotion
}
