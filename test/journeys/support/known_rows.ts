/*
 * Turns the records that a test device starts with into rows the backend can hold, so that both
 * sides begin with the same knowledge. Each record passes the domain's normalizer first, and a
 * function for its table then maps the fields to column names. The columns that the tables have in
 * common come from one helper.
 */
import {
  type EmployeeRecord,
  type MemberRecord,
  NEVER_EDITED,
  normalizeEmployeeRecord,
  normalizeMemberRecord,
  normalizeProductRecord,
  type PlainRecord,
  type ProductRecord,
} from '../../../src/domain/index.js'
import type { Device } from '../../support/device.js'

/** The staff, members and synced products of a device as rows of the backend, by table. */
export function knownRows({ records }: Device): [table: string, rows: PlainRecord[]][] {
  // A store that is listed more than once has its rows joined, and one that is not listed gives an
  // empty table.
  const of = (name: string) => records.flatMap(([store, rows]) => (store === name ? rows : []))
  const products = of('products').map((row) => normalizeProductRecord(row))
  // A product that is not marked as synced is left out: the backend can't know it yet. Staff and
  // members are passed on without such a test.
  return [
    ['employees', of('employees').map((row) => employeeRow(normalizeEmployeeRecord(row)))],
    ['members', of('members').map((row) => memberRow(normalizeMemberRecord(row)))],
    ['products', products.filter(({ synced }) => synced).map(productRow)],
  ]
}

/**
 * Two permissions change more than their case: `canStockOpname` becomes `can_so`, and
 * `canViewFinancials` becomes `can_financials`.
 */
function employeeRow(employee: EmployeeRecord): PlainRecord {
  const { nik, name, role, shift, pin, status } = employee
  return {
    ...sharedColumns(employee),
    ...{ nik, name, role, shift, pin, status },
    can_void: employee.canVoid,
    can_retur: employee.canRetur,
    can_so: employee.canStockOpname,
    can_financials: employee.canViewFinancials,
    can_blind_klerk: employee.canBlindKlerk,
    can_stock_mutation: employee.canStockMutation,
    can_waste_stock: employee.canWasteStock,
    can_manage_products: employee.canManageProducts,
    can_manage_employees: employee.canManageEmployees,
    can_kasbon: employee.canKasbon,
  }
}

function memberRow(member: MemberRecord): PlainRecord {
  const { id, name, phone, points, totalSpend } = member
  return { ...sharedColumns(member), id, name, phone, points, total_spend: totalSpend }
}

/**
 * Only price A has a column of its own. All tiers, price A among them, travel as JSON behind a
 * fixed prefix in `description`.
 */
function productRow(product: ProductRecord): PlainRecord {
  const { id, barcode, name, category, unit, stock, priceA, priceB, minQtyB, priceC, minQtyC } = product
  const { autoSwitchTier, hasWholesale, wholesaleBarcode } = product
  const tiers = { priceA, priceB, minQtyB, priceC, minQtyC, unit, autoSwitchTier, hasWholesale, wholesaleBarcode }
  return {
    ...sharedColumns(product),
    ...{ id, barcode, name, category, unit, stock },
    cost_price: product.costPrice,
    price: priceA,
    min_stock: product.minStock,
    description: `__TIER_META__:${JSON.stringify(tiers)}`,
  }
}

function sharedColumns(record: EmployeeRecord | MemberRecord | ProductRecord): PlainRecord {
  const { storeId, isActive } = record
  // With `||` an empty time counts as never edited too. The same time serves as the time of
  // creation.
  const updatedAt = record.updatedAt || NEVER_EDITED
  return { store_id: storeId, is_active: isActive, created_at: updatedAt, updated_at: updatedAt }
}
