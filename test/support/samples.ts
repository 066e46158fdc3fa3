import {
  type EmployeeRecord,
  normalizeEmployeeRecord,
  normalizeMemberRecord,
  normalizeProductRecord,
  type ProductRecord,
} from '../../src/domain/index.js'
import type { ActiveShiftRecord } from '../../src/store/disk/session_records.js'

/* The people and goods of the test shop. They are frozen: a test changes a copy, `{ ...kopi, stock: 0 }`. */

export const STORE_ID = 'STR-UJI1'
export const STORE_NAME = 'Toko Uji'

const LONG_AGO = { createdAt: '2025-01-01T00:00:00.000Z', updatedAt: '2025-01-01T00:00:00.000Z' }

export const owner = employee({ nik: '1000', name: 'Budi', role: 'OWNER', pin: '246810' })
export const storeHead = employee({ nik: '1002', name: 'Dewi', role: 'KEPALA TOKO', pin: '2222' })
export const cashier = employee({ nik: '1001', name: 'Sari', role: 'KASIR', pin: '1111' })

export const kopi = product('KOPI', { name: 'Kopi A', barcode: '899001', costPrice: 3500, priceA: 5000, stock: 12 })
export const gula = product('GULA', { name: 'Gula B', barcode: '899002', costPrice: 13_000, priceA: 15_000, stock: 1 })
/** Cheaper from 5 pieces on, and again from 40. */
export const mie = product('MIE', {
  name: 'Mie C',
  barcode: '899003',
  costPrice: 2400,
  priceA: 3500,
  priceB: 3200,
  minQtyB: 5,
  priceC: 3000,
  minQtyC: 40,
  stock: 100,
})

export const member = Object.freeze(
  normalizeMemberRecord({ ...LONG_AGO, id: `MBR-${STORE_ID}-RINA`, name: 'Rina', phone: '081233334444' }, STORE_ID),
)

/** A product that the backend knows already. */
export function product(code: string, fields: Partial<ProductRecord> = {}): ProductRecord {
  const row = { ...LONG_AGO, id: `PRD-${STORE_ID}-${code}`, name: code, synced: true, ...fields }
  return Object.freeze(normalizeProductRecord(row, STORE_ID))
}

/** The first shift of the day, opened just now with a float of 100,000. */
export function shiftOf(user: EmployeeRecord, fields: Partial<ActiveShiftRecord> = {}): ActiveShiftRecord {
  return {
    status: 'OPEN',
    shift: '1',
    initialCash: 100_000,
    cashierNik: user.nik,
    cashierName: user.name,
    cashierRole: user.role,
    terminalSlot: 'K1',
    openedAt: new Date().toISOString(),
    ...fields,
  }
}

function employee(fields: Partial<EmployeeRecord>): EmployeeRecord {
  return Object.freeze(normalizeEmployeeRecord({ ...LONG_AGO, ...fields }, STORE_ID))
}
