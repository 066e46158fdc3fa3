import {
  CLOSING_STAMPS,
  type EmployeeRecord,
  type MemberRecord,
  normalizeEmployeeRecord,
  normalizeMemberRecord,
  normalizeProductRecord,
  normalizeTransactionRecord,
  type PlainRecord,
  type ProductRecord,
  parseRecordList,
  type TransactionRecord,
  toFiniteNumber,
  toTrimmedText,
} from '../../domain/index.js'
import { collections, type DocumentField, type ListRecord } from '../../store/disk/collections.js'
import { asAgreed, withoutAgreed } from '../../sync/members/member_merge.js'
import { listOf } from '../../sync/pending/unsent.js'
import { doubtPinSince } from '../../sync/pull/merge_rules.js'
import type { PulledRows } from '../../sync/pull/read_pages.js'
import { decodeProductTierFromCloud } from '../../sync/rows/product_tiers.js'
import { timeOf } from '../../sync/rows/row_context.js'
import type { Match } from '../../sync/stock/row_matching.js'

/* Each row is laid over the device's record: photos, promotions, pack data and PINs are in no row, and stay. */

type Pulled = Pick<PulledRows, 'rows' | 'truncated' | 'isMirror'>

/** Only all rows of the primary prove that a record is gone: the mirror may be weeks behind. */
export function areAllRows({ truncated, isMirror }: Pulled): boolean {
  return !truncated && !isMirror
}

/** An older row of the mirror would bring back an old price, spent points or a withdrawn right. */
function isBehind({ isMirror }: Pulled, row: PlainRecord, own: { updatedAt?: unknown }): boolean {
  return isMirror && timeOf(row.updated_at) <= timeOf(own.updatedAt)
}

export function restoreProducts(
  device: readonly ProductRecord[],
  matches: readonly Match[],
  pulled: Pulled,
  storeId: string,
): ProductRecord[] {
  const restored = matches.map(({ row, id, product }) => {
    if (product && isBehind(pulled, row, product)) return product
    const price = toFiniteNumber(row.price)
    const { wholesaleBarcode, ...tiers } = decodeProductTierFromCloud(row)
    return normalizeProductRecord({
      ...product,
      ...tiers,
      ...{ id, storeId, price, priceA: price, name: row.name, barcode: row.barcode, category: row.category },
      wholesaleBarcode: wholesaleBarcode || product?.wholesaleBarcode,
      costPrice: row.cost_price,
      // The mirror is never told of stock.
      stock: pulled.isMirror && product ? product.stock : row.stock,
      minStock: toFiniteNumber(row.min_stock) || 5,
      unit: row.unit || 'Bungkus',
      ...(row.image && !product?.image ? { image: row.image } : {}),
      isActive: row.is_active !== false,
      updatedAt: row.updated_at || new Date().toISOString(),
      synced: true,
    })
  })
  return withRest(restored, areAllRows(pulled) ? [] : device, ({ id }) => id)
}

export function restoreMembers(device: readonly MemberRecord[], pulled: Pulled, storeId: string): MemberRecord[] {
  const own = new Map(device.map((member) => [member.id, member]))
  const restored = pulled.rows.map((row) => {
    const member = normalizeMemberRecord(row, storeId)
    const known = own.get(member.id)
    if (known && isBehind(pulled, row, known)) return known
    const taken = { ...known, ...member, ...(known && { registeredAt: known.registeredAt }) }
    return pulled.isMirror ? withoutAgreed(taken) : asAgreed(taken)
  })
  return withRest(restored, areAllRows(pulled) ? [] : device, ({ id }) => id).filter(({ isActive }) => isActive)
}

export function restoreEmployees(device: readonly EmployeeRecord[], pulled: Pulled, storeId: string): EmployeeRecord[] {
  const restored = pulled.rows.map((row) => {
    const known = device.find(({ nik }) => nik === toTrimmedText(row.nik))
    if (known && isBehind(pulled, row, known)) return known
    // An empty column says nothing, and must not take a right away.
    const filled = Object.fromEntries(Object.entries(row).filter(([, value]) => value !== null))
    const employee = normalizeEmployeeRecord(filled, storeId, known && { defaultPermissions: known })
    return known ? doubtPinSince(known, { ...known, ...employee, pin: known.pin || employee.pin }) : employee
  })
  return withRest(restored, areAllRows(pulled) ? [] : device, ({ nik }) => nik)
}

/** A sale never changes, and the device's own copy knows more of it. Those before `since` weren't asked for. */
export function restoreSales(
  device: readonly TransactionRecord[],
  pulled: Pulled,
  scope: { storeId: string; slot: string; since: string },
): TransactionRecord[] {
  const own = new Map(device.map((sale) => [sale.id, sale]))
  const restored = pulled.rows.map((row) => own.get(toTrimmedText(row.id)) ?? saleOfRow(row, scope))
  const kept = areAllRows(pulled) ? device.filter(({ date }) => date < scope.since) : device
  return collections.transactions.merge(
    withRest(restored, kept, ({ id }) => id),
    [],
  )
}

function saleOfRow(row: PlainRecord, { storeId, slot }: { storeId: string; slot: string }): TransactionRecord {
  const filled = {
    ...row,
    items: parseRecordList(row.items),
    time: row.time || '12:00:00',
    cashier: row.cashier || 'Kasir',
    klerkId: row.klerk_id || CLOSING_STAMPS.OTHER_DEVICE,
    terminal_id: row.terminal_id || slot,
    created_at: row.created_at || new Date().toISOString(),
    synced: true,
  }
  return normalizeTransactionRecord(filled, storeId)
}

/**
 * Only what the device lacks: its own copy says whether a closing has still to count it. The row may not, so no closing
 * counts a restored one.
 */
export function restoreDocuments<Field extends DocumentField>(
  field: Field,
  rows: readonly PlainRecord[],
  storeId: string,
): ListRecord<Field>[] {
  const { normalize, merge } = collections[field]
  const device = listOf(field)
  const known = new Set(device.map(({ id }) => id))
  const restored = rows
    .filter(({ id }) => !known.has(toTrimmedText(id)))
    .map((row) => normalize({ ...row, klerkId: row.klerk_id || CLOSING_STAMPS.OTHER_DEVICE, synced: true }, storeId))
  return merge([...device], restored)
}

/** Each key once: a row that was added between two pages pushes another into the next one. */
function withRest<Item>(restored: readonly Item[], rest: readonly Item[], keyOf: (item: Item) => string): Item[] {
  const byKey = new Map(restored.map((item) => [keyOf(item), item]))
  return [...byKey.values(), ...rest.filter((item) => !byKey.has(keyOf(item)))]
}
